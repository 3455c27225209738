import { beforeEach, expect, test } from 'vitest'
import type { TrackRtcLibrary } from '#platform/rtc/track-library'
import { type AgoraClass, newAgoraClass } from '../agora-class'
import { fetchAllAvailableDevices, hotPlugging, switchDevices } from './devices'
import { RtcMediaClient } from './rtc-media-client'

let agora: AgoraClass
let plugged: string[]
let used: string

beforeEach(async () => {
  agora = newAgoraClass()
  plugged = ['a', 'b', 'c']
  used = 'b'
  const library = {
    createClient: () => ({}),
    getDevices: async () =>
      plugged.map(name => ({ kind: 'videoinput', deviceId: name, label: `camera ${name}` })),
  } as unknown as TrackRtcLibrary
  agora.TRTC.client = new RtcMediaClient(library, '', '', '')
  agora.me.video_track = {
    getTrackLabel: () => `camera ${used}`,
    setDevice: async (id: string) => void (used = id),
  } as never
  await fetchAllAvailableDevices(agora)
})

test.each([
  ['a new one', 'd', 'camera d', 'ACTIVE', 'd'],
  ['a new one without a name', 'd', '', 'ACTIVE', 'b'],
  ['the one in use goes', 'b', 'camera b', 'INACTIVE', 'a'],
  ['another one goes', 'c', 'camera c', 'INACTIVE', 'b'],
] as const)('cameras: %s', async (_name, deviceId, label, state, then) => {
  if (state === 'INACTIVE') plugged = plugged.filter(name => name !== deviceId)
  await hotPlugging(agora, 'camera', { device: { deviceId, label }, state })
  expect(used).toBe(then)
})

test.each([
  [0, 'b'],
  [2, 'c'],
  [9, 'b'],
])('the student chooses place %s', async (now, then) => {
  await switchDevices(agora, { isMic: false, prev: 1, now })
  expect(used).toBe(then)
})
