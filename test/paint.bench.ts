/*
 * Times tasks of the paint editor in the page and reports each as a ratio to a bare counterpart,
 * with the limit for it. `bench` sends `measure` to the page, gets lists of durations back and
 * divides their medians. `measure` runs there without this module, so all it uses must be inside
 * it or global in the page. Its tasks share one board, so their order and the clearing between
 * them matter.
 */
import { closeSharedBrowser, sharedBrowser } from '#test/harness/browser'
import type { PaintPage } from './pages/paint'

declare const paint: PaintPage

/** Each task of the editor beside the least that could be done instead, in ms. */
function measure(): Record<string, { ours: number[]; bare: number[] }> {
  const { createCanvas, createRaster, getPaintingLayer, getRaster, paintOn, clearBoard, performSnapshot } =
    paint
  // `prepare` runs before each timing and is not counted. The two sides take turns, so that a page
  // that slows down or warms up affects both alike.
  const compare = (ours: () => unknown, bare: () => unknown, prepare = () => {}) => {
    const time = (run: () => unknown) => {
      prepare()
      const start = performance.now()
      run()
      return performance.now() - start
    }
    const times = { ours: [] as number[], bare: [] as number[] }
    for (let round = 0; round < 20; round++) {
      times.ours.push(time(ours))
      times.bare.push(time(bare))
    }
    return times
  }

  /** As many colours as a photo has. */
  const photo = createCanvas()
  const { width, height } = photo
  const context = photo.getContext('2d')!
  const noise = context.createImageData(width, height)
  for (let index = 0; index < noise.data.length; index++)
    noise.data[index] = index % 4 === 3 ? 255 : (index * 31) % 251
  context.putImageData(noise, 0, 0)
  const copyPixels = () => context.getImageData(0, 0, width, height)

  getRaster().drawImage(photo, [0, 0])
  const painted = compare(() => performSnapshot('BITMAP'), copyPixels)
  // Makes a new raster for each round, so no snapshot meets one that an earlier round has already
  // handled.
  const addPhoto = () => {
    clearBoard()
    getPaintingLayer().addChild(createRaster(photo))
  }
  const drawn = compare(() => performSnapshot('VECTOR'), copyPixels, addPhoto)
  clearBoard()

  const board = paintOn(getRaster())
  // Filling uses up the clear pixels, so the dots are laid out anew before each run of either
  // side.
  const dotted = () => {
    board.clearRect(0, 0, width, height)
    board.fillStyle = '#000'
    for (let dot = 0; dot < 3000; dot++) board.fillRect((dot * 389) % width, (dot * 211) % height, 3, 3)
  }
  const filling = compare(
    () => paint.floodFill(1, 700, '#ff0000', board, board),
    () => {
      const pixels = board.getImageData(0, 0, width, height)
      const { data } = pixels
      for (let index = 0; index < data.length; index += 4) {
        // Any alpha marks a dot. For the rest, red and alpha are enough, as a cleared pixel has 0
        // for green and blue.
        if (data[index + 3]) continue
        data[index] = 255
        data[index + 3] = 255
      }
      board.putImageData(pixels, 0, 0)
    },
    dotted,
  )

  const moves = Array.from({ length: 500 }, (_, index) => ({
    point: new paint.paper.Point(480 + 300 * Math.cos(index / 20), 360 + 300 * Math.sin(index / 23)),
    shiftKey: false,
  }))
  const settings = {
    fillColor: '#f00',
    strokeColor: null,
    strokeWidth: 4,
    brushSize: 10,
    eraserSize: 40,
    isFilled: true,
  }
  const brush = paint.bitBrushTool({ settings, onUpdateImage() {}, setSelectedItems() {} })
  const stroke = compare(
    () => {
      brush.down!(moves[0]!)
      for (const move of moves) brush.drag!(move)
      brush.up!(moves.at(-1)!)
    },
    () => {
      board.fillStyle = '#f00'
      const stamp = paint.brushStamp(board, 10)
      let { x, y } = moves[0]!.point
      for (const { point } of moves) {
        // As many marks as the longer way in whole pixels, and at least one: from 780, 360 to 779,
        // 373 it is 13. They all land on the start of the piece, as the cost lies in their number.
        const steps = Math.max(1, Math.abs(Math.trunc(point.x) - x), Math.abs(Math.trunc(point.y) - y))
        for (let step = 0; step < steps; step++) stamp(x, y)
        x = Math.trunc(point.x)
        y = Math.trunc(point.y)
      }
    },
  )

  clearBoard()
  // Unlike the brush above, this one takes a snapshot whenever the image is updated, so the undo
  // entry is part of the time.
  const studio = { settings, onUpdateImage: () => void performSnapshot('VECTOR'), setSelectedItems() {} }
  const vectorBrush = paint.brushTool(studio)
  const way = moves.slice(0, 30)
  const draw = () => {
    vectorBrush.down!(way[0]!)
    for (const move of way) vectorBrush.drag!(move)
    vectorBrush.up!(way.at(-1)!)
  }
  // Brings the layer to exactly `count` strokes before a timing, taking away the newest or drawing
  // more. The second loop ends only because a stroke adds a child to the layer. The snapshot
  // afterwards keeps these changes out of the one that is timed.
  const withStrokes = (count: number) => () => {
    const { children } = getPaintingLayer()
    while (children.length > count) children.at(-1)!.remove()
    while (children.length < count) draw()
    performSnapshot('VECTOR')
  }
  const step: Record<'ours' | 'bare', number[]> = { ours: [], bare: [] }
  for (let round = 0; round < 5; round++) {
    // Both sides of `compare` draw the same here, so one of its lists is enough. "bare" stands for
    // 20 strokes on the board and "ours" for 500, with 5 x 20 = 100 times each.
    step.bare.push(...compare(draw, draw, withStrokes(20)).ours)
    step.ours.push(...compare(draw, draw, withStrokes(500)).ours)
  }
  return { painted, drawn, filling, stroke, step }
}

/**
 * The keys must match those that `measure` returns: a missing one would spread to nothing and
 * leave its figure without name and limit.
 */
const rows: Record<string, { name: string; limit: number }> = {
  painted: {
    name: 'an undo entry with a photo on the painted board, against a copy of its pixels',
    limit: 3,
  },
  drawn: { name: 'an undo entry with a photo in a vector drawing, against a copy of its pixels', limit: 3 },
  filling: { name: 'filling a board with 3,000 dots on it, against a pass over its pixels', limit: 5 },
  stroke: { name: 'a brush stroke of 500 moves, against drawing its marks', limit: 3 },
  step: {
    name: 'a stroke and its undo entry with 500 strokes on the board, against one with 20',
    limit: 1.3,
  },
}

/**
 * Of 20 values it takes the eleventh smallest, so a few slow rounds do not shift the ratio as they
 * would a mean.
 */
const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1]!

export default async function bench(): Promise<{ name: string; ratio: number; limit: number }[]> {
  const browser = await sharedBrowser()
  const page = await browser.newPage()
  await page.goto('http://127.0.0.1/test/pages/paint.html', { waitUntil: 'load' })
  const times = await page.evaluate(measure)
  await closeSharedBrowser()
  return Object.entries(times).map(([key, { ours, bare }]) => ({
    ...rows[key]!,
    ratio: median(ours) / median(bare),
  }))
}
