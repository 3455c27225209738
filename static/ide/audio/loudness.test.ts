/*
 * Checks the way from samples or power to the percentage a program reads, and when listening
 * begins and ends. Fake timers stand for the seconds between questions. The tablet's event source
 * and the microphone are stubs whose sound the tests supply, so each reading can be worked out
 * beforehand.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openMicrophone } from '#common/microphone'
import { LoudnessMeter, microphoneLoudness, percentOf, SoundLevel, tabletLoudness } from './loudness'

vi.mock(import('#common/microphone'), () => ({ openMicrophone: vi.fn() }))

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

// Half power gives 100 * sqrt(0.815), rounded to 90; full power would give 128 and is capped.
test.for([
  [1, 100],
  [0.5, 90],
  [0.1, 40],
  [0, 0],
] as const)('a power of %d is %d', ([power, percent]) => expect(percentOf(power)).toBe(percent))

test('the level falls slowly, and counts the latest blocks only', () => {
  const level = new SoundLevel()
  expect(level.read()).toBe(-1)
  const hear = (sample: number) => {
    // Sixteen blocks push out all earlier ones, so each reading is of this sample alone.
    for (let count = 0; count < 16; count++) level.add(Float32Array.of(sample, -sample))
    return level.read()
  }
  // The drop to 0.1 is held at 0.6 * 0.5 = 0.3, which reads as 70 instead of 13; a rise counts at
  // once.
  expect([hear(0.5), hear(0.1), hear(0.5)]).toEqual([90, 70, 90])
})

test('the tablet listens while a program asks, and ten seconds more', () => {
  let hear = (_: number[]) => {}
  const source = {
    addListener: vi.fn((_event: 'power', listener: typeof hear) => {
      hear = listener
    }),
    removeListeners: vi.fn(),
  }
  const tablet = { AudioCapture: {}, emitter: vi.fn(() => source) }
  const meter = new LoudnessMeter(tabletLoudness(tablet))
  expect(tablet.emitter).not.toHaveBeenCalled()
  expect(meter.getLoudness()).toBe(-1)
  expect(tablet.emitter).toHaveBeenCalledExactlyOnceWith(tablet.AudioCapture)
  vi.advanceTimersByTime(9000)
  hear([0.1])
  expect(meter.getLoudness()).toBe(40)
  vi.advanceTimersByTime(9000)
  expect(source.removeListeners).not.toHaveBeenCalled()
  // The question at second 9 began the ten seconds anew, so the source closes at second 19.
  vi.advanceTimersByTime(1000)
  expect(source.removeListeners).toHaveBeenCalledOnce()
  // Asking again opens a new source, which has heard nothing yet.
  expect(meter.getLoudness()).toBe(-1)
  expect(tablet.emitter).toHaveBeenCalledTimes(2)
})

test('a program hears the microphone that is plugged in while it asks, and after it was pulled out', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const plugged: object[] = []
  const track = Object.assign(new EventTarget(), { stop() {} })
  const stream = { getTracks: () => [track] }
  const open = async () => {
    if (!plugged.length) throw new Error('none')
    return stream
  }
  const mediaDevices = { getUserMedia: open, enumerateDevices: async () => plugged }
  vi.stubGlobal('navigator', { mediaDevices })
  vi.stubGlobal('MediaDevices', { prototype: mediaDevices })
  vi.mocked(openMicrophone).mockImplementation(async hear => {
    await open()
    hear(Float32Array.of(0.1))
    return { stream: stream as unknown as MediaStream, sampleRate: 48_000, close() {} }
  })
  const tell = vi.fn()
  const meter = new LoudnessMeter(microphoneLoudness(() => undefined, tell))
  // Asks every second, so the meter's patience never runs out, and lets pending promises settle in
  // between.
  const after = async (seconds: number) => {
    for (; seconds > 0; seconds--) {
      meter.getLoudness()
      await vi.advanceTimersByTimeAsync(1000)
    }
    return meter.getLoudness()
  }
  expect(await after(5)).toBe(-1)
  plugged.push({ kind: 'audioinput', label: 'headset' })
  expect(await after(10)).toBe(40)
  // The microphone is dropped before anything is awaited, so the very next reading is already -1.
  track.dispatchEvent(new Event('ended'))
  expect(meter.getLoudness()).toBe(-1)
  expect(await after(2)).toBe(40)
  // The failure stays noted and every reading would tell it, but only the first gets through.
  expect(tell).toHaveBeenCalledExactlyOnceWith('当前作品需要麦克风权限，请检查麦克风权限')
})
