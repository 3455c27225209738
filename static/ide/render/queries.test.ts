import { expect, test } from 'vitest'
import { Drawable, type DrawableProperties } from './drawable'
import {
  clientSpaceToScratchBounds,
  drawableTouching,
  fencedPosition,
  isTouchingDrawables,
  pick,
} from './queries'
import { Rectangle } from './rectangle'
import type { RenderWebGL } from './renderer'
import { type Point, Skin, type SkinHost } from './skin'
import type { Texture } from './textures'

/** A picture of whole stage units, opaque where the function says so. */
class PixelSkin extends Skin {
  constructor(
    readonly size: Point,
    isOpaque: (column: number, row: number) => boolean = () => true,
  ) {
    super(1, {} as SkinHost)
    this.texelsPerUnit = 1
    const [width, height] = size
    const pixels = new Uint8ClampedArray(width * height * 4)
    // Row by row from the top: in a picture 100 wide, index 250 is column 50 of row 2. Opacity
    // sits in the fourth byte of a pixel, so the colours can stay 0.
    for (let index = 0; index < width * height; index++)
      if (isOpaque(index % width, Math.floor(index / width))) pixels[index * 4 + 3] = 255
    this.silhouette.setPixels(pixels, width, height)
    // With the centre in the middle, a picture 100 wide at x 0 runs from -50 to 50.
    this.setRotationCenter(width / 2, height / 2)
  }

  /**
   * `touchingBounds` gives up on a skin without a texture, so an empty object is enough to pass.
   */
  override getTexture(): Texture {
    return {} as Texture
  }
}

/** A 480 x 360 stage, shown at its own size, with drawables 1, 2 … */
function makeStage(...sprites: [Skin | undefined, DrawableProperties?][]): RenderWebGL {
  const drawables = sprites.map(([skin, properties = {}], index) => {
    const drawable = new Drawable(index + 1, 'sprite')
    drawable.skin = skin
    drawable.updateProperties(properties)
    return drawable
  })
  // Ids start at 1 and serve as indexes, hence the hole at 0.
  return {
    _allDrawables: [undefined, ...drawables],
    canvas: { clientWidth: 480, clientHeight: 360 },
    canvasScale: [1, 1],
    stageEdges: new Rectangle(-240, 240, -180, 180),
  } as unknown as RenderWebGL
}

/**
 * Rounding drops the tiny errors of a turn; adding 0 makes -0 into 0, which `toEqual` tells apart.
 */
const edges = ({ left, right, bottom, top }: Rectangle) =>
  [left, right, bottom, top].map(edge => Math.round(edge * 1e6) / 1e6 + 0)

// In the last case 100 x 80 becomes 200 x 40 around (10, 5): -90 to 110 and -15 to 25.
test.for<[name: string, DrawableProperties, number[]]>([
  ['as it is', {}, [-50, 50, -40, 40]],
  ['turned', { direction: 90 }, [-40, 40, -50, 50]],
  ['moved and mirrored', { position: [10, 5], scale: [-200, 50] }, [-90, 110, -15, 25]],
])('an opaque costume %s has just its own bounds', ([, properties, expected]) => {
  const drawable = makeStage([new PixelSkin([100, 80]), properties])._allDrawables[1]!
  drawable.updateHull()
  expect(edges(drawable.getFastBounds())).toEqual(expected)
})

test('bounds follow the opaque pixels, a bubble the topmost of them', () => {
  // A narrow head on a wide body, in the middle of an empty picture.
  const figure = new PixelSkin([100, 100], (column, row) =>
    row < 50 ? row >= 20 && column >= 60 && column < 70 : row < 80 && column >= 10 && column < 90,
  )
  const drawable = makeStage([figure])._allDrawables[1]!
  // Before the hull is known, the bounds are those of the whole picture, empty margins included.
  expect(edges(drawable.getFastBounds())).toEqual([-50, 50, -50, 50])
  drawable.updateHull()
  expect(edges(drawable.getFastBounds())).toEqual([-40, 40, -30, 30])
  const head = drawable.getBoundsForBubble()
  expect([head.top, head.bottom]).toEqual([30, 22])
  // The hull slants from the head's corner (10, 30) to the body's (-40, 0): 50 across in 30 down,
  // so 8 down gives 50 * 8 / 30.
  expect(head.left).toBeCloseTo(10 - (50 * 8) / 30)
  expect(head.right).toBeCloseTo(20 + (20 * 8) / 30)
})

test('sprites touch where both are opaque', () => {
  const comb = (offset: number) => new PixelSkin([100, 100], column => Math.floor(column / 10) % 2 === offset)
  const touching = (x: number, properties: DrawableProperties = {}) =>
    isTouchingDrawables(makeStage([comb(0), properties], [comb(1), { position: [x, 0] }]), 1, [1, 2])
  // The stripes fill each other's gaps exactly; one unit of shift makes them overlap.
  expect(touching(0)).toBe(false)
  expect(touching(1)).toBe(true)
  expect(touching(1, { visible: false })).toBe(false)
  // The boxes share just the edge at 50, which does not count as intersecting.
  expect(touching(100)).toBe(false)
})

test.for<[area: number[], expected: number[]]>([
  [
    [240, 180],
    [0, 0, 0, 0],
  ],
  [
    [0.5, 0.5],
    [-240, -240, 180, 180],
  ],
  [
    [240, 180, 10, 10],
    [-1, 1, -1, 1],
  ],
  [
    [240, 180, 2, 1],
    [-1, 0, 0, 0],
  ],
])('the page area %j covers the stage pixels %j', ([area, expected]) => {
  // A missing width or height stays undefined, so the default of 1 applies.
  const [x, y, width, height] = area as [number, number, number?, number?]
  expect(edges(clientSpaceToScratchBounds(makeStage(), x, y, width, height))).toEqual(expected)
})

test('a pick takes who is in front at most points', () => {
  const square = new PixelSkin([20, 20])
  const area = new Rectangle(-1, 1, -1, 1)
  const picked = (first: DrawableProperties, second: DrawableProperties) =>
    pick(makeStage([square, first], [square, second]), area, [1, 2])
  expect(picked({}, {})).toBe(2)
  expect(picked({}, { visible: false })).toBe(1)
  expect(picked({}, { ghost: 100 })).toBe(1)
  // The front one covers 3 and then 6 of the 9 points.
  expect(picked({}, { position: [11, 0] })).toBe(1)
  expect(picked({}, { position: [10, 0] })).toBe(2)
  // Visible drawables that miss the area give -1; with none eligible the answer is `false`.
  expect(picked({ position: [90, 0] }, { position: [90, 0] })).toBe(-1)
  expect(picked({ visible: false }, { visible: false })).toBe(false)
  // Left column for one, right column for the other, nothing between them.
  expect(picked({ position: [-10, 0] }, { position: [11, 0] })).toBe(1)
  expect(drawableTouching(makeStage([square]), 1, area)).toBe(true)
  expect(drawableTouching(makeStage([square]), 7, area)).toBe(false)
})

// At size 100 the inset is 15, so x stops at 240 - 15 + 50 = 275. At size 10 it shrinks to half
// the size, 5, and x stops at 240 - 5 + 5 = 240.
test.for<[size: number, wanted: Point, expected: Point]>([
  [100, [100, -50], [100, -50]],
  [100, [1000, 0], [275, 0]],
  [100, [-1000, 1000], [-275, 215]],
  [10, [1000, -1000], [240, -180]],
])('a sprite of %i stays in reach when it wants to %j', ([size, wanted, expected]) => {
  expect(fencedPosition(makeStage([new PixelSkin([size, size])]), 1, ...wanted)).toEqual(expected)
})
