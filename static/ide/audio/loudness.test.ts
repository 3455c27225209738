import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { LoudnessMeter, percentOf, SoundLevel, tabletLoudness } from './loudness'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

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
    for (let count = 0; count < 16; count++) level.add(Float32Array.of(sample, -sample))
    return level.read()
  }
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
  vi.advanceTimersByTime(1000)
  expect(source.removeListeners).toHaveBeenCalledOnce()
  expect(meter.getLoudness()).toBe(-1)
  expect(tablet.emitter).toHaveBeenCalledTimes(2)
})
