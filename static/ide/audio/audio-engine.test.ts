/*
 * Checks that silence asked for before the output exists is remembered, and sets the gain when
 * first use makes it.
 */
import { expect, test } from 'vitest'
import { AudioEngine } from './audio-engine'

test('a page is silent also when its first sound comes later', () => {
  const context = { createGain: () => ({ gain: { value: 1 }, connect() {} }) }
  const engine = new AudioEngine(() => context as never, {} as never)
  engine.silence(true)
  expect(engine.output.gain.value).toBe(0)
  engine.silence(false)
  expect(engine.output.gain.value).toBe(1)
})
