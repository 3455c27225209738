// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { afterEach, expect, test, vi } from 'vitest'
import { useTilePlayback } from './use-tile-playback'

// React expects this flag wherever act is used, and warns without it.
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })
afterEach(() => void vi.useRealTimers())

// At 0 ms "meow" starts, at 500 ms "bark". The timer of "meow" runs out at 1000 ms and must leave
// "bark" alone, which ends at 1500 ms.
test('a sound ends after its length, but never another that was started since', async () => {
  vi.useFakeTimers()
  let playing: string | null = null
  const stopPlaySound = vi.fn(() => (playing = null))
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  // The list's state is a plain variable here, so the tiles learn of a change only when they are
  // drawn again.
  const draw = () =>
    act(async () =>
      root.render(
        ['meow', 'bark'].map(soundId => (
          <Sound key={soundId} soundId={soundId} playingSoundId={playing} {...{ playSound, stopPlaySound }} />
        )),
      ),
    )
  const playSound = ({ soundId }: { soundId?: string }) => (playing = soundId!)
  const press = async (soundId: string) => {
    await act(async () => document.getElementById(soundId)!.click())
    await draw()
  }
  const wait = (time: number) => act(async () => void vi.advanceTimersByTime(time))

  await draw()
  await press('meow')
  await wait(500)
  await press('bark')
  // This is 1400 ms after the start: the first timer has fired, the second has 100 ms to go.
  await wait(900)
  expect(playing).toBe('bark')
  await wait(100)
  expect(playing).toBe(null)
  await draw()
  await press('meow')
  expect(document.getElementById('meow')!.textContent).toBe('playing')
  await press('meow')
  // Once for the end of "bark" and once for this second press; the overtaken timer of "meow" added
  // no call.
  expect(stopPlaySound).toHaveBeenCalledTimes(2)
  expect(document.getElementById('meow')!.textContent).toBe('silent')
})

function Sound({
  soundId,
  ...list
}: { soundId: string } & Omit<Parameters<typeof useTilePlayback>[0], 'sound' | 'seconds'>) {
  const { handlePlayStop, soundPlaying } = useTilePlayback({ ...list, sound: { soundId }, seconds: '1.00' })
  return (
    <button type="button" id={soundId} onClick={handlePlayStop}>
      {soundPlaying ? 'playing' : 'silent'}
    </button>
  )
}
