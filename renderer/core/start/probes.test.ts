// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { missingAccess } from './media-access'
import { driverChanged } from './screen-capture'
import { browserZoom, zoomFactor } from './zoom'

test.for([
  [1000, 700, 0.7716],
  [1400, 900, 1],
  [1296, 859, 1],
  [648, 859, 0.5],
])('a window of %i x %i shrinks the page to %f', ([width, height, factor]) => {
  expect(zoomFactor(width!, height!)).toBeCloseTo(factor!, 4)
})

test.for([
  [1280, 1280, 1],
  [1296, 1280, 1],
  [1296, 640, 2],
  [1280, 1163, 1.1],
  [1366, 1024, 1, 'a panel of the browser beside the page'],
] as const)('a window of %i with a page of %i: enlarged %f times', ([outer, inner, zoom]) => {
  expect(browserZoom(outer, inner)).toBe(zoom)
})

const device = (driverVersion: string) => ({ deviceString: 'Card', driverVersion })

test.for([
  [[], ['30.1'], true],
  [['30.1'], ['30.1'], false],
  [['30.1'], ['30.2'], true],
  [['30.1'], [''], false],
  [['30.1', '7'], ['7'], false],
] as const)('drivers %j, now %j: changed %s', ([before, after, changed]) => {
  expect(driverChanged(before.map(device), after.map(device))).toBe(changed)
})

test.for([
  [true, true, ''],
  [false, true, '您的没有开启(摄像头)权限'],
  [false, false, '您的没有开启(摄像头)(麦克风)权限'],
] as const)('camera %s, microphone %s: "%s"', ([camera, mic, text]) => {
  expect(missingAccess({ camera, mic })).toBe(text)
})
