// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { $msgBox } from '../feedback/msg-box'
import { getMediaAccess, missingAccess } from './media-access'
import { driverChanged } from './screen-capture'
import { browserZoom, zoomFactor } from './zoom'

vi.mock('../platform', async original => ({
  ...(await original<typeof import('../platform')>()),
  isMac: true,
}))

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

test.for([
  ['without a camera', ['audioinput'], ''],
  ['whose camera is refused', ['audioinput', 'videoinput'], '您的没有开启(摄像头)权限'],
] as const)('a Mac %s says "%s"', async ([, kinds, text]) => {
  const alert = vi.spyOn($msgBox, 'alert').mockResolvedValue(undefined as never)
  const getUserMedia = async ({ video }: MediaStreamConstraints) => {
    if (video) throw new DOMException('', 'NotAllowedError')
    return { getTracks: () => [] }
  }
  const enumerateDevices = async () => kinds.map(kind => ({ kind, deviceId: '', groupId: '', label: '' }))
  vi.stubGlobal('navigator', { mediaDevices: { enumerateDevices, getUserMedia } })
  await getMediaAccess()
  expect(alert.mock.calls.map(([{ msg }]) => msg).join()).toBe(text)
  vi.unstubAllGlobals()
  alert.mockRestore()
})
