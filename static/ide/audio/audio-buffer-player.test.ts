/*
 * Drives AudioBufferPlayer with a stubbed audio context and fake timers. The stubs stand in the
 * globals before a player is built, because the player looks up its context on construction.
 * Starts are kept in starts and source nodes in sources, both emptied before each test, so a test
 * can see what was asked for and end a sound by hand.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { AudioBufferPlayer } from './audio-buffer-player'

const rate = 8000
const starts: (number | undefined)[][] = []
let sources: { onended?: () => void }[] = []

beforeEach(() => {
  vi.useFakeTimers()
  // A frame is a fake timer of 16 ms, so advancing the clock also runs the reports.
  vi.stubGlobal('requestAnimationFrame', (report: () => void) => setTimeout(report, 16))
  starts.length = 0
  sources = []
  // One node serves for every gain; connect hands back its argument, as chained calls need.
  const node = { connect: (next: unknown) => next, disconnect() {}, gain: { setTargetAtTime() {} } }
  const context = {
    state: 'running',
    destination: {} as { context?: object },
    createGain: () => node,
    createBuffer: (_: number, length: number, sampleRate: number) => ({
      length,
      duration: length / sampleRate,
      copyToChannel() {},
    }),
  }
  // play finds its context through the node it plays into, so the destination must point back.
  context.destination.context = context
  vi.stubGlobal('audio_context', context)
  vi.stubGlobal(
    'AudioBufferSourceNode',
    class {
      onended?: () => void
      connect = node.connect
      constructor() {
        sources.push(this)
      }
      start(...when: number[]) {
        starts.push(when)
      }
      stop() {
        this.onended?.()
      }
    },
  )
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('a stretch is played, followed once a frame, and ends by itself', async () => {
  const player = new AudioBufferPlayer(new Float32Array(4 * rate), rate)
  const positions: number[] = []
  const onEnded = vi.fn()
  player.play(0.25, 0.75, position => positions.push(position), onEnded)
  // Of 4 seconds, 0.25 to 0.75 begins at second 1 and lasts 2.
  expect(starts).toEqual([[0, 1, 2]])
  vi.advanceTimersByTime(2500)
  expect([positions[0], positions.length > 100, Math.max(...positions) < 0.75]).toEqual([0.25, true, true])
  sources[0]!.onended!()
  await vi.waitFor(() => expect(onEnded).toHaveBeenCalledOnce())
})

test('a stopped stretch tells no more, also when another one follows', async () => {
  const player = new AudioBufferPlayer(new Float32Array(rate), rate)
  const [onUpdate, onEnded] = [vi.fn(), vi.fn()]
  player.play(0, 1, onUpdate, onEnded)
  player.stop()
  player.play(0, 0.5, () => {})
  vi.advanceTimersByTime(100)
  // Lets the ended promise of the stopped stretch reach its handler, which finds another stretch
  // playing and returns.
  await Promise.resolve()
  expect([onUpdate.mock.calls.length, onEnded.mock.calls.length]).toEqual([1, 0])
})

test('without an audio context each player says so once, and stays silent', () => {
  vi.stubGlobal('audio_context', undefined)
  const customAlert = vi.fn()
  vi.stubGlobal('customAlert', customAlert)
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const player = new AudioBufferPlayer(new Float32Array(1), rate)
  player.play(0, 1, () => {})
  player.stop()
  expect([player.buffer, customAlert.mock.calls]).toEqual([
    undefined,
    [['SharedAudioContext exception,请刷新重试']],
  ])
})
