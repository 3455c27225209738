import paper from 'paper/dist/paper-core'
import { getPaintingLayer, setupLayers } from '#ide/paint/board-layers'
import { clearBoard, readCostume, vectorImage } from '#ide/paint/costume-on-board'
import { pictureOfView } from '#ide/paint/picture-of-view'
import { framedSvg } from '#ide/render/svg'
import { SvgPicture } from '#ide/render/svg-picture'
import { svgFiles } from './svg-files'

paper.setup(document.querySelector('canvas')!)
setupLayers()

const dataOf = (canvas: HTMLCanvasElement) => canvas.getContext('2d')!.getImageData(0, 0, 960, 720).data

/** How many pixels are painted in one of two pictures, and how many of them are not the same. */
function difference(one: Uint8ClampedArray, other: Uint8ClampedArray) {
  let [painted, different] = [0, 0]
  const parts = [0, 1, 2]
  for (let at = 0; at < one.length; at += 4) {
    if (parts.some(part => Math.min(one[at + part]!, other[at + part]!) < 192)) painted++
    if (parts.some(part => Math.abs(one[at + part]! - other[at + part]!) > 64)) different++
  }
  return { painted, different }
}

/** The stage's picture of a costume around its centre, in the middle of a white board. */
async function shown(svg: string, scale: number, center?: readonly [number, number]) {
  const picture = new SvgPicture(svg)
  const [left, top] = picture.viewOffset
  const [x, y] = center ?? [picture.size[0] / 2 + left, picture.size[1] / 2 + top]
  const canvas = document.createElement('canvas')
  canvas.width = 960
  canvas.height = 720
  const context = canvas.getContext('2d', { willReadFrequently: true })!
  context.fillStyle = '#fff'
  context.fillRect(0, 0, 960, 720)
  await picture.load()
  if (!picture.isEmpty)
    context.drawImage(picture.draw(scale), 480 - scale * (x - left), 360 - scale * (y - top))
  return { center: [x, y] as const, data: dataOf(canvas) }
}

/** Opens a picture as a costume, writes it again, and answers how many of the painted pixels look different. */
async function compare(svg: string) {
  const before = await shown(svg, 2)
  clearBoard()
  const [rotationCenterX, rotationCenterY] = before.center
  const put = await readCostume({
    image: framedSvg(svg),
    imageFormat: 'svg',
    rotationCenterX,
    rotationCenterY,
  })
  put()
  const written = vectorImage()
  const after = await shown(written.image, 2, [written.rotationCenterX, written.rotationCenterY])
  return difference(before.data, after.data)
}

/** Writes a text on the board, and answers how many of its pixels look different on the stage. */
async function typed(content: string) {
  clearBoard()
  const style = { fontFamily: 'sans-serif', fontSize: 40, fillColor: '#3a3f5c' }
  getPaintingLayer().addChild(new paper.PointText({ point: [300, 300], content, ...style }))
  const board = pictureOfView()
  const written = vectorImage()
  const center = [written.rotationCenterX, written.rotationCenterY] as const
  const stage = await shown(written.image, 1, center)
  const put = await readCostume({ imageFormat: 'svg', ...written })
  clearBoard()
  put()
  const again = (getPaintingLayer().firstChild as paper.PointText).content
  return { ...difference(dataOf(board), stage.data), again }
}

const vectors = {
  typed,
  svgFiles,
  compare,
}
export type VectorsPage = typeof vectors
Object.assign(globalThis, { vectors })
