import type { Option } from '#common/blocks/row'

const octaves = {
  C: [131, 147, 165, 175, 196, 220, 247],
  D: [262, 294, 330, 349, 392, 440, 494],
  E: [523, 587, 659, 698, 784, 880, 988],
}

/** The notes of three octaves, stored as their frequencies in hertz. */
export const notes: Option[] = Object.entries(octaves).flatMap(([octave, frequencies]) =>
  frequencies.map((hertz, step) => ({ text: `${octave}${step + 1}`, value: `${hertz}` })),
)
