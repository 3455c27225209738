// @vitest-environment jsdom
import paper from 'paper/dist/paper-core'
import { beforeEach, expect, test } from 'vitest'
import { getPaintingLayer, setupLayers } from './board-layers'
import * as board from './board-view'
import { readCostume, vectorImage } from './costume-on-board'
import { stubCanvas } from './test-kit/canvas'
import { performSnapshot, restore } from './undo'

beforeEach(() => {
  stubCanvas()
  // The box leaves room for 900 by 538 pixels, so the height decides: the ratio is 720 / 538,
  // about 1.338, and the canvas 717.33 by 538.
  open([960, 720], [905, 618])
})

/**
 * The order matters. The canvas sizes exist only after initView, and resetZoom needs the view that
 * setup makes. At the new zoom that view would begin at x = -121.33, since its centre is still
 * that of the small canvas; the clamping in resetZoom moves it to 0.
 */
function open([width, height]: [number, number], [boxWidth, boxHeight]: [number, number]) {
  board.initView(width, height, boxWidth, boxHeight)
  paper.setup(new paper.Size(board.CANVAS_WIDTH, board.CANVAS_HEIGHT))
  board.resetZoom()
  setupLayers()
}

// Height decides in the first and third case, width in the second: 1280 / 900 = 1.4222, and 720 /
// 1.4222 = 506.25. The fourth box leaves exactly 960 by 720. In the fifth the ratio stops at 1, so
// a small board isn't enlarged.
test.each([
  [
    [960, 720],
    [905, 618],
    [717.333, 538, 1.33829],
  ],
  [
    [1280, 720],
    [905, 618],
    [900, 506.25, 1.422222],
  ],
  [
    [700, 1000],
    [905, 618],
    [376.6, 538, 1.858736],
  ],
  [
    [960, 720],
    [965, 800],
    [960, 720, 1],
  ],
  [
    [960, 720],
    [2000, 2000],
    [960, 720, 1],
  ],
] as const)('a board of %j in a box of %j', ([width, height], [boxWidth, boxHeight], fitted) => {
  board.initView(width, height, boxWidth, boxHeight)
  // Taken apart only now, because these exports change with initView; copies made earlier would
  // hold the sizes from beforeEach.
  const { CANVAS_WIDTH, CANVAS_HEIGHT, CANVAS_RATIO } = board
  ;[CANVAS_WIDTH, CANVAS_HEIGHT, CANVAS_RATIO].forEach((value, index) => {
    expect(value).toBeCloseTo(fitted[index]!, 3)
  })
})

test('the view never leaves the board', () => {
  const { view } = paper
  const whole = { left: 0, top: 0, right: 960, bottom: 720 }
  const edges = () => {
    const { left, top, right, bottom } = view.bounds
    return { left, top, right, bottom }
  }
  const expectEdges = (wanted: Partial<typeof whole>) => {
    for (const [edge, value] of Object.entries(wanted))
      expect(edges()[edge as keyof typeof whole], edge).toBeCloseTo(value, 6)
  }
  expectEdges(whole)
  // The zoom is already the smallest, 1 / CANVAS_RATIO, so zooming out changes nothing.
  board.zoomOnFixedPoint(-0.1, new paper.Point(100, 100))
  expectEdges(whole)

  // This point is far enough inside: the enlarged view reaches from about x = 120 to 695, so no
  // clamping moves the point off its pixel.
  const point = new paper.Point(300, 200)
  const pixel = view.projectToView(point)
  board.zoomOnFixedPoint(0.5, point)
  expect(view.projectToView(point).getDistance(pixel)).toBeCloseTo(0, 6)
  expect(view.zoom).toBeCloseTo(538 / 720 + 0.5, 6)

  // Far more than the board's size, so that clamping alone decides where the view ends.
  board.pan(-5000, 5000)
  expectEdges({ left: 0, bottom: 720 })
  board.pan(5000, -5000)
  expectEdges({ right: 960, top: 0 })
  board.zoomOnFixedPoint(-5, new paper.Point(960, 0))
  expectEdges(whole)
})

const svg = (attributes: string, content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" ${attributes}>${content}</svg>`
const square = (x: number, y: number, width: number, height: number) =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" fill="red"/>`

// With the centre (30, 20), the square's corner (10, 10) lies 20 and 10 before it, and so at 480 -
// 20 = 460 and 360 - 10 = 350. The way the view box is written must not change that.
test.each([
  ['spaces', 'viewBox="10 10 100 60" width="100" height="60"', [30, 20], [460, 350]],
  ['commas', 'viewBox="10,10,100,60" width="100" height="60"', [30, 20], [460, 350]],
  ['both', 'viewBox=" 10, 10 100 60" width="100" height="60"', [30, 20], [460, 350]],
  ['no view box', 'width="110" height="70"', [30, 20], [460, 350]],
  ['no centre', 'viewBox="10 10 100 60" width="100" height="60"', undefined, [380, 300]],
] as const)('a vector costume stands around its centre: %s', async (_, attributes, center, corner) => {
  const put = await readCostume({
    image: svg(attributes, `<g>${square(10, 10, 100, 60)}${square(50, 50, 5, 5)}</g>`),
    imageFormat: 'svg',
    rotationCenterX: center?.[0],
    rotationCenterY: center?.[1],
  })
  put()
  const { children } = getPaintingLayer()
  // The group around the squares is gone: both lie directly on the layer, in the file's order.
  expect(children.map(item => item.className)).toEqual(['Path', 'Path'])
  const { x, y, width, height } = children[0]!.bounds
  expect([x, y, width, height]).toEqual([...corner, 100, 60])
})

test('what was drawn comes back in its place, and in its own items', async () => {
  const layer = getPaintingLayer()
  const circle = new paper.Path.Circle({
    center: [400, 300],
    radius: 50,
    strokeColor: 'black',
    strokeWidth: 7,
  })
  const group = new paper.Group([circle, circle.clone()])
  const items = () => layer.children.map(({ className, strokeBounds }) => `${className} ${strokeBounds}`)
  for (const drawn of [[group], [group, circle.clone()]]) {
    layer.removeChildren()
    layer.addChildren(drawn)
    const before = items()
    // Several rounds, since a small shift or an additional group would add up. The circles begin
    // at (350, 250) without their stroke, so the centre is stored as (130, 110), while the
    // exported area starts at (346, 246) to hold the stroke.
    for (let round = 0; round < 3; round++) {
      const { image, ...center } = vectorImage()
      layer.removeChildren()
      const put = await readCostume({ image, imageFormat: 'svg', ...center })
      put()
    }
    expect(items()).toEqual(before)
  }
  // Exporting works without the guide layers; afterwards they must be back in their old order,
  // listed from the bottom up.
  expect(paper.project.layers.map(({ data }) => Object.keys(data)[0])).toEqual([
    'isBackgroundGuideLayer',
    'isRasterLayer',
    'isPaintingLayer',
    'isAnchorGuideLayer',
    'isGuideLayer',
  ])
})

test('an entry keeps the drawing as it was', () => {
  const layer = getPaintingLayer()
  const path = new paper.Path.Circle({ center: [400, 300], radius: 50, fillColor: 'black' })
  const entry = performSnapshot('VECTOR')
  path.translate([10, 10])
  // The second round shows that restoring doesn't give away the entry's own items: removing what
  // the first put on the layer leaves the entry whole.
  for (let round = 0; round < 2; round++) {
    restore(entry)
    expect(layer.children.map(({ position: { x, y } }) => [x, y])).toEqual([[400, 300]])
    layer.firstChild.remove()
  }
})

/**
 * Places in the layer built below; the plain circle at 0 is never the one edited.
 */
const [group, hole, text] = [1, 2, 3]
const child = (items: paper.Item[], index: number) => items[index]!.firstChild as paper.Path
// Unlike test.each, test.for hands over a case as one array, which the callback takes apart.
test.for<[string, changed: number, (items: paper.Item[]) => unknown]>([
  ['moved', group, items => items[group]!.translate([5, 5])],
  ['selected', text, items => (items[text]!.selected = true)],
  ['moved in its group', group, items => child(items, group).rotate(20)],
  ['coloured in its group', group, items => (child(items, group).fillColor!.red = 0.5)],
  ['dragged by a point', group, items => (child(items, group).firstSegment.point.x += 3)],
  ['bent', hole, items => (child(items, hole).lastSegment.handleIn = new paper.Point(9, 1))],
  ['without a point', hole, items => child(items, hole).firstSegment.remove()],
  ['without a part', hole, items => child(items, hole).remove()],
  ['typed into', text, items => ((items[text] as paper.PointText).content = '你们好')],
])('entries share all but what is %s', ([, changed, edit]) => {
  const layer = getPaintingLayer()
  const circle = (x: number) =>
    new paper.Path.Circle({ center: [x, 300], radius: 50, fillColor: 'red', insert: false })
  layer.addChildren([
    circle(100),
    new paper.Group([circle(200), circle(300)]),
    new paper.CompoundPath({ children: [circle(400), circle(430)], fillColor: 'blue' }),
    new paper.PointText({ point: [500, 300], content: '你好' }),
  ])
  const before = performSnapshot('VECTOR')
  edit(layer.children)
  // Given the entry before, a snapshot can take over its copies of unchanged items.
  const after = performSnapshot('VECTOR', before)
  const json = (items: paper.Item[]) => items.map(item => item.exportJSON())
  expect(json(after.items)).toEqual(json(layer.children))
  // Compares identity, not content: for 'bent' the result must be true, true, false, true.
  const isShared = after.items.map((copy, index) => copy === before.items[index])
  expect(isShared).toEqual([0, 1, 2, 3].map(index => index !== changed))

  // Going back and forth shows that shared copies don't carry an edit from one entry into the
  // other.
  restore(before)
  expect(json(layer.children)).toEqual(json(before.items))
  restore(after)
  expect(json(layer.children)).toEqual(json(after.items))
  expect(performSnapshot('VECTOR').items).toEqual(after.items)
})

test('a costume can be read by every program, whatever was pasted into its texts', () => {
  // A vertical tab is not allowed in XML, so the export drops it and the two characters meet.
  getPaintingLayer().addChild(new paper.PointText({ point: [480, 360], content: '你\u000b好' }))
  expect(vectorImage().image).toContain('你好')
})
