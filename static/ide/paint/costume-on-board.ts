import paper from 'paper/dist/paper-core'
import { getHitBounds } from './bitmap/painted-area'
import { clearRaster, createCanvas, createRaster, getPaintingLayer, getRaster, paintOn } from './board-layers'
import { ART_BOARD_HEIGHT, ART_BOARD_WIDTH, boardCenter } from './board-view'
import { exportDrawing, seenArea, writeSvg } from './export-svg'
import { readSvg } from './import-svg'
import { loadImage } from './load-image'
import { select } from './selection'

/**
 * A picture as the project keeps it: the data address of a bitmap, or the text of an SVG. That one is clean, and says in
 * plain numbers how large it is.
 */
export interface StoredPicture {
  image: string
  imageFormat: string
}

export interface StoredCostume extends StoredPicture {
  rotationCenterX?: number
  rotationCenterY?: number
  /** A backdrop. */
  isStage?: boolean
}

export const isVector = ({ imageFormat }: StoredPicture): boolean => imageFormat === 'svg'

/** Empties the board. */
export function clearBoard(): void {
  getPaintingLayer().removeChildren()
  clearRaster()
}

/**
 * Reads a costume and answers what puts it on the empty board, around its rotation centre: by then another one may be
 * wanted. Fails when it is no picture.
 */
export async function readCostume(costume: StoredCostume): Promise<() => void> {
  const { image, rotationCenterX: x, rotationCenterY: y } = costume
  const center = x === undefined || y === undefined ? undefined : new paper.Point(x, y)
  if (isVector(costume)) {
    const items = await readSvg(image, center)
    return () => getPaintingLayer().addChildren(items)
  }
  const picture = await loadImage(image)
  const { width, height } = picture
  // The stage scales the bitmap of a backdrop until it covers everything.
  const scale = costume.isStage ? Math.max(ART_BOARD_WIDTH / width, ART_BOARD_HEIGHT / height) : 1
  const corner = boardCenter().subtract((center ?? new paper.Point(width / 2, height / 2)).multiply(scale))
  return () => {
    const context = paintOn(getRaster())
    context.save()
    context.imageSmoothingEnabled = scale !== 1
    context.imageSmoothingQuality = 'high'
    context.drawImage(picture, corner.x, corner.y, scale * width, scale * height)
    context.restore()
  }
}

/** Reads a picture from the library; what it answers puts it on top of the drawing and selects it. */
export async function readMaterial(material: StoredPicture): Promise<() => void> {
  const put = (items: paper.Item[]) => {
    getPaintingLayer().addChildren(items)
    select(items)
  }
  if (isVector(material)) {
    const items = await readSvg(material.image)
    return () => put(items)
  }
  const picture = await loadImage(material.image)
  const canvas = createCanvas(picture.width, picture.height)
  canvas.getContext('2d')!.drawImage(picture, 0, 0)
  // It lies on the board as soon as it is made.
  return () => put([createRaster(canvas)])
}

/** What the project gets: the point that lies on the board's centre is the rotation centre. */
export interface CostumeImage<Picture> {
  image: Picture
  rotationCenterX: number
  rotationCenterY: number
}

/** The drawing as the text of an SVG that ends where the drawing does. */
export function vectorImage(): CostumeImage<string> {
  const { x, y } = getPaintingLayer().bounds
  const svg = exportDrawing(seenArea(), new paper.Point(x, y))
  return {
    image: writeSvg(svg),
    rotationCenterX: ART_BOARD_WIDTH / 2 - x,
    rotationCenterY: ART_BOARD_HEIGHT / 2 - y,
  }
}

/**
 * The painted pixels, cut to what is seen of them. A backdrop is always as large as the stage, and a picture without
 * any painted pixel has one transparent one in the middle.
 */
export function bitmapImage(isStage: boolean, board = getRaster()): CostumeImage<ImageData> {
  const pixels = board.getImageData()
  const center = boardCenter()
  const painted = getHitBounds(pixels)
  const area = isStage
    ? { x: 0, y: 0, width: pixels.width, height: pixels.height }
    : painted.width
      ? painted
      : { x: center.x, y: center.y, width: 1, height: 1 }
  const isWhole = area.width === pixels.width && area.height === pixels.height
  return {
    image: isWhole ? pixels : board.getImageData(new paper.Rectangle(area)),
    rotationCenterX: center.x - area.x,
    rotationCenterY: center.y - area.y,
  }
}
