// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { captureScreen } from './capture'
import { getTRTCShareInstance } from './desktop-room'

// Replaces captureScreen alone; the rest of the module stays real.
vi.mock(import('./capture'), async original => ({ ...(await original()), captureScreen: vi.fn() }))

test('a screen that is asked for twice is captured once', async () => {
  const tracks = [0, 1].map(() => Object.assign(new EventTarget(), { stop: vi.fn() }))
  for (const track of tracks) vi.mocked(captureScreen).mockResolvedValueOnce(track as never)
  const room = getTRTCShareInstance()
  const share = () => room.startScreenCapture(null, 'big', {} as never)
  await share()
  await share()
  // The second call stops the track of the first, which gives the counts 1 and 0; the stop that
  // follows must then reach the second track.
  expect(tracks.map(({ stop }) => stop.mock.calls.length)).toEqual([1, 0])
  room.stopScreenCapture()
  expect(tracks[1]!.stop).toHaveBeenCalledOnce()
})
