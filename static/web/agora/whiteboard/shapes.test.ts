/*
 * Checks the geometry that makes board shapes from a drag or from pen points. One table drags
 * across a 60 by 40 box in four directions and tests ellipse, rectangle and arrow for each. Two
 * more tests pin the exact barbs of a level arrow and the point count from which curves come.
 */
import { expect, test } from 'vitest'
import type { Point } from '#common/school/slide-board'
import { nextCurve, shapes } from './shapes'

const at = (x: number, y: number): Point => ({ x, y })
/**
 * Adding 0 turns -0 into 0, which toEqual tells apart.
 */
const rounded = (record: object) =>
  Object.fromEntries(Object.entries(record).map(([key, value]) => [key, Math.round(value * 10) / 10 + 0]))

test.each([
  ['right and down', at(100, 100), at(160, 140), [130, 120], [100, 100]],
  ['left and down', at(100, 100), at(40, 140), [70, 120], [40, 100]],
  ['right and up', at(100, 100), at(160, 60), [130, 80], [100, 60]],
  ['left and up', at(100, 100), at(40, 60), [70, 80], [40, 60]],
])('a drag to the %s', (_, from, to, middle, corner) => {
  const [width, height] = [60, 40]
  const ellipse = { left: middle[0], top: middle[1], h_radius: width, v_radius: height }
  expect(shapes.mergeRound(from, to, 5)).toMatchObject(ellipse)
  expect(shapes.mergeRect(from, to, 5)).toEqual({ left: corner[0], top: corner[1], w: width, h: height })
  const { x, y, x1, y1, x2, y2, x3, y3 } = shapes.mergeArrow(from, to, 5)
  expect([x, y, x3, y3]).toEqual([to.x, to.y, from.x, from.y])
  for (const [bx, by] of [
    [x1, y1],
    [x2, y2],
  ] as const) {
    expect(Math.hypot(bx - x, by - y)).toBeCloseTo(15)
    // Half a right angle from the shaft, behind the tip.
    const cosine = ((bx - x) * (from.x - x) + (by - y) * (from.y - y)) / (15 * Math.hypot(width, height))
    // The shaft's angle is floored to whole degrees, so a barb may be off by almost one: in the
    // first row -146.3 becomes -147, and the barbs stand at 44.3 and 45.7.
    expect(Math.acos(cosine) * (180 / Math.PI)).toBeGreaterThan(43.9)
    expect(Math.acos(cosine) * (180 / Math.PI)).toBeLessThan(46.1)
  }
})

test('an arrow to the right has its first barb above the shaft', () => {
  // Back along the shaft is 180 degrees; the first barb, 30 long at 225, ends 21.2 to the left and
  // 21.2 up, as y grows downwards.
  expect(rounded(shapes.mergeArrow(at(0, 50), at(100, 50), 10))).toEqual({
    ...{ x: 100, y: 50, x3: 0, y3: 50 },
    ...{ x1: 78.8, y1: 28.8, x2: 78.8, y2: 71.2 },
  })
})

test('the pen draws from its fourth point on, each time halfway to the newest', () => {
  const points = [at(0, 0), at(10, 0), at(20, 0)]
  expect(nextCurve(points, points[0]!)).toBeUndefined()
  points.push(at(30, 10))
  expect(nextCurve(points, points[0]!)).toEqual({
    begin_point: at(0, 0),
    controlPoint: at(20, 0),
    endPoint: at(25, 5),
  })
})
