import paper from 'paper/dist/paper-core'
import { ART_BOARD_HEIGHT, ART_BOARD_WIDTH, boardCenter } from './board-view'

type LayerFlag =
  'isBackgroundGuideLayer' | 'isRasterLayer' | 'isPaintingLayer' | 'isAnchorGuideLayer' | 'isGuideLayer'

const findLayer = (flag: LayerFlag): paper.Layer | undefined =>
  paper.project.layers.find(layer => layer.data[flag])

function makeLayer(flag: LayerFlag): paper.Layer {
  const layer = new paper.Layer()
  layer.data[flag] = true
  return layer
}

/** The drawing: vector items, and whatever floats over a bitmap. */
export const getPaintingLayer = (): paper.Layer => findLayer('isPaintingLayer')!

/** The marks of the tools. */
export const getGuideLayer = (): paper.Layer => findLayer('isGuideLayer')!

/** Tools neither hit nor select it. */
function asGuide<Guide extends paper.Item>(item: Guide): Guide {
  item.guide = true
  item.locked = true
  return item
}

export function createCanvas(width = ART_BOARD_WIDTH, height = ART_BOARD_HEIGHT): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  // The bitmap tools and the undo steps read the pixels all the time.
  canvas.getContext('2d', { willReadFrequently: true })!.imageSmoothingEnabled = false
  return canvas
}

/** A picture with its centre on the board's. */
export function createRaster(canvas = createCanvas()): paper.Raster {
  const raster = new paper.Raster(canvas)
  raster.smoothing = 'off'
  raster.position = boardCenter()
  return raster
}

/** Copies that lie nowhere yet. */
export function copiesOf(items: paper.Item[]): paper.Item[] {
  const copies = items.map(item => item.clone({ insert: false }))
  // A copied picture does not keep its hard pixels.
  for (const picture of copies.flatMap(picturesIn)) picture.smoothing = 'off'
  return copies
}

const picturesIn = (item: paper.Item): paper.Raster[] =>
  [item, ...item.getItems({})].filter(picture => picture instanceof paper.Raster)

/** Of the drawing's items, nobody changes the pixels: a copy needs none of its own. */
export function shareCanvases(item: paper.Item, copy: paper.Item): void {
  const pictures = picturesIn(item)
  for (const [index, picture] of picturesIn(copy).entries())
    if (!picture.image) picture.canvas = pictures[index]!.canvas
}

/** What an item looks like, in pixels of the board. */
export function pictureOf(item: paper.Item): paper.Raster {
  const picture = item.rasterize({ resolution: 72, insert: false })
  picture.smoothing = 'off'
  return picture
}

/** The picture as large as the board that the bitmap tools paint on. */
export const getRaster = (): paper.Raster => findLayer('isRasterLayer')!.firstChild as paper.Raster

/** The pixels of a picture, to be painted on: the view shows them anew. */
export function paintOn(picture: paper.Raster): CanvasRenderingContext2D {
  // The library's types leave this method out.
  return (picture as unknown as { getContext(changes: true): CanvasRenderingContext2D }).getContext(true)
}

export function clearRaster(): void {
  const layer = findLayer('isRasterLayer')!
  layer.removeChildren()
  layer.addChild(asGuide(createRaster()))
}

const cell = 16

/** White and grey squares, which show through wherever nothing is painted. */
function makeCheckerboard(): paper.Item {
  const [width, height] = [ART_BOARD_WIDTH, ART_BOARD_HEIGHT]
  const white = new paper.Path.Rectangle({ point: [0, 0], size: [width, height], fillColor: '#fff' })
  // Where a grey column crosses a grey row, the even-odd rule leaves it white.
  const stripes: paper.Path[] = []
  for (let x = cell; x < width; x += 2 * cell)
    stripes.push(new paper.Path.Rectangle({ point: [x, 0], size: [cell, height] }))
  for (let y = cell; y < height; y += 2 * cell)
    stripes.push(new paper.Path.Rectangle({ point: [0, y], size: [width, cell] }))
  const grey = new paper.CompoundPath({ children: stripes, fillColor: '#E5E5E5', fillRule: 'evenodd' })
  return asGuide(new paper.Group([white, grey].map(asGuide)))
}

/** Marks the board's centre, around which the costume turns on the stage. */
function makeAnchorGuide(): paper.Item[] {
  const center = boardCenter()
  const arm = 28
  const style = { strokeColor: '#000', strokeWidth: 2 }
  return [
    new paper.Path.Line({ from: center.subtract([0, arm]), to: center.add([0, arm]), ...style }),
    new paper.Path.Line({ from: center.subtract([arm, 0]), to: center.add([arm, 0]), ...style }),
    new paper.Path.Circle({ center, radius: 10, ...style }),
  ].map(asGuide)
}

/** Builds the layers in the empty project, the lowest first. */
export function setupLayers(): void {
  // The undo steps share what stays as it is.
  paper.project.trackChanges = true
  const background = makeLayer('isBackgroundGuideLayer')
  background.addChild(makeCheckerboard())
  background.locked = true
  makeLayer('isRasterLayer')
  clearRaster()
  const painting = makeLayer('isPaintingLayer')
  const anchor = asGuide(makeLayer('isAnchorGuideLayer'))
  anchor.addChildren(makeAnchorGuide())
  makeLayer('isGuideLayer')
  painting.activate()
}

/** Runs with nothing but the painting layer in the project. */
export function withoutGuideLayers<Result>(run: () => Result): Result {
  const layers = [...paper.project.layers]
  const painting = getPaintingLayer()
  for (const layer of layers) if (layer !== painting) layer.remove()
  try {
    return run()
  } finally {
    for (const layer of layers) paper.project.addLayer(layer)
    painting.activate()
  }
}
