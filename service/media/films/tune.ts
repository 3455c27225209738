/*
 * Turns a table of eight bars into notes, the notes into samples and these into a WAV file. The
 * bars share the length of the film evenly, so a longer film plays the same tune more slowly.
 */
import { encodeWav } from '#common/wav'
import { type Note, rate, synthesize } from '../../materials/synth'
import { filmLength } from './film'

const instruments = {
  box: { tones: [1, 0, 0.33, 0, 0.2], rings: true },
  chime: { tones: [1, 0.1, 0.4, 0, 0.15, 0.1], rings: true },
  flute: { tones: [1, 0.15, 0.05], rise: 0.04, rings: true },
} satisfies Record<string, Partial<Note>>

export type Instrument = keyof typeof instruments

/** Semitones above the middle C, eight to a bar; null is a rest. */
const bars: readonly [bass: number, ...melody: (number | null)[]][] = [
  [-12, 12, null, 7, 12, 16, null, 12, null],
  [-15, 9, null, 12, 16, 14, 12, 9, null],
  [-19, 9, null, 5, 9, 12, null, 9, null],
  [-17, 7, 11, 14, null, 11, null, 7, null],
  [-12, 12, null, 7, 12, 16, null, 19, null],
  [-15, 16, null, 12, 9, 12, null, 14, null],
  [-19, 17, 16, 14, 12, 14, 11, 7, 11],
  [-12, 12, null, 16, null, 12, null, null, null],
]

/**
 * Twelve semitones double the pitch: 0 gives 261.6, 12 gives 523.2 and -12 gives 130.8.
 */
const pitch = (semitones: number) => 261.6 * 2 ** (semitones / 12)

/** Soft music for a whole film, since the teacher speaks meanwhile: a WAV file. */
export function tune(plays: Instrument, higher = 0): Uint8Array {
  const bar = filmLength / bars.length
  // The bass sounds twice a bar, the second time 7 semitones higher. A melody note lasts two of
  // the eight beats and so reaches into the next one.
  const notes = bars.flatMap(([bass, ...melody], index): Note[] => [
    ...[0, 0.5].map(part => ({
      at: (index + part) * bar,
      length: bar / 2,
      pitch: pitch(bass + higher + (part ? 7 : 0)),
      tones: [1, 0.3],
      volume: 0.7,
      rings: true,
    })),
    ...melody.flatMap((step, beat): Note[] =>
      step === null
        ? []
        : [
            {
              at: (index + beat / 8) * bar,
              length: bar / 4,
              pitch: pitch(step + higher),
              ...instruments[plays],
            },
          ],
    ),
  ])
  const samples = synthesize(notes).map(sample => sample * 0.3)
  // Whatever still rings after the end of the film is cut off.
  return encodeWav(samples.slice(0, filmLength * rate), rate)
}
