// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest'
import type { TrackRtcLibrary } from '#platform/rtc/track-library'
import { Connection } from '../connection/connection'
import { Steering } from '../steering/steering'
import { Media } from './media'
import { RtcMediaClient } from './rtc-media-client'

/**
 * Checks which camera is in use after one is plugged in, pulled out or chosen. A fake library
 * lists what is plugged, and a fake track records each switch in a variable that also makes up its
 * label.
 */
let media: Media
let plugged: string[]
let used: string

beforeEach(async () => {
  media = new Media(new Connection(), new Steering())
  plugged = ['a', 'b', 'c']
  used = 'b'
  const library = {
    createClient: () => ({}),
    getDevices: async () =>
      plugged.map(name => ({ kind: 'videoinput', deviceId: name, label: `camera ${name}` })),
  } as unknown as TrackRtcLibrary
  media.client = new RtcMediaClient(library, '', '', '')
  media.own.camera = {
    getTrackLabel: () => `camera ${used}`,
    setDevice: async (id: string) => void (used = id),
  } as never
  await media.devices.read()
})

test.each([
  ['a new one', 'd', 'camera d', 'ACTIVE', 'd'],
  ['a new one without a name', 'd', '', 'ACTIVE', 'b'],
  ['the one in use goes', 'b', 'camera b', 'INACTIVE', 'a'],
  ['another one goes', 'c', 'camera c', 'INACTIVE', 'b'],
] as const)('cameras: %s', async (_name, deviceId, label, state, then) => {
  // The list shrinks before the change is told, because the handler reads it anew and takes the
  // first device left.
  if (state === 'INACTIVE') plugged = plugged.filter(name => name !== deviceId)
  await media.devices.plugged('camera', { device: { deviceId, label }, state })
  expect(used).toBe(then)
})

// Place 0 counts as chosen from the start, so picking it switches nothing and b stays. Place 9 has
// no device.
test.each([
  [0, 'b'],
  [2, 'c'],
  [9, 'b'],
])('the student chooses place %s', async (now, then) => {
  await media.devices.choose('camera', now)
  expect(used).toBe(then)
})
