import { expect, test } from 'vitest'
import { loudnessOf } from './loudness'
import { sounds } from './sounds'
import { loudness, rate, synthesize } from './synth'

test('every sound of the catalogue is as loud as the others, and none is cut', () => {
  // What the measure is defined by: a full tone of a thousand swings a second.
  const tone = Float32Array.from({ length: 2 * rate }, (_, index) =>
    Math.sin((2 * Math.PI * 997 * index) / rate),
  )
  expect(loudnessOf(tone, rate)).toBeCloseTo(-3.01, 1)
  for (const [title, notes] of Object.values(sounds).flatMap(Object.entries)) {
    const samples = synthesize(notes)
    expect(Math.abs(loudnessOf(samples, rate) - loudness), title).toBeLessThan(0.5)
    expect(
      samples.every(sample => Math.abs(sample) < 0.96),
      title,
    ).toBe(true)
  }
})
