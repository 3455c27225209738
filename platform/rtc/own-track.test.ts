/*
 * Gives OwnTrack an opener whose promises are settled by hand, so the test decides in which order
 * the devices open.
 */
import { expect, test, vi } from 'vitest'
import { OwnTrack } from './own-track'

test('of two devices the one that was chosen last is sent, also when the other opens after it', async () => {
  const trackOf = (label: string) => Object.assign(new EventTarget(), { kind: 'video', label, stop: vi.fn() })
  const opened = new Map<string, (track: ReturnType<typeof trackOf>) => void>()
  const open = (id: unknown) =>
    new Promise(done => opened.set((id as { exact: string }).exact, done as never)) as Promise<never>
  const camera = new OwnTrack(trackOf('built in') as never, open)
  const choices = ['slow', 'quick'].map(id => camera.setDevice(id))
  const slow = trackOf('slow')
  opened.get('quick')!(trackOf('quick'))
  await choices[1]
  // 'quick' was choice 2 and has been taken. 'slow' arrives now as choice 1, and as 1 is less than
  // 2 it is stopped.
  opened.get('slow')!(slow)
  await choices[0]
  expect(camera.getTrackLabel()).toBe('quick')
  expect(slow.stop).toHaveBeenCalledOnce()
})
