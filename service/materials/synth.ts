import { loudnessOf } from './loudness'

/** Samples a second of the catalogue's sounds. */
export const rate = 22_050

/** A tone or a noise. Times are in seconds, frequencies in hertz. */
export interface Note {
  at?: number
  length: number
  /** The pitch, or where it slides from and to. Without one it is noise. */
  pitch?: number | readonly [from: number, to: number]
  /** How much of each multiple of the pitch there is, from the first on. */
  tones?: readonly number[]
  /** Swings of the pitch a second, and how far they go. */
  wobble?: readonly [speed: number, depth: number]
  /** Noise only, from 0 (rushing) to almost 1 (rumbling). */
  dull?: number
  volume?: number
  /** Until it is loud. */
  rise?: number
  /** It rings out as a bell does, instead of being held. */
  rings?: boolean
}

/** Decibels below full scale that every sound of the catalogue has for the ear. */
export const loudness = -17

/** Rounds off what is louder than this, so that nothing is cut at full scale. */
const roundedFrom = 0.6

function held(sample: number): number {
  const above = Math.abs(sample) - roundedFrom
  if (above <= 0) return sample
  const room = 0.95 - roundedFrom
  return Math.sign(sample) * (roundedFrom + room * Math.tanh(above / room))
}

/** As loud as all others. What is rounded off takes some of that away again, so it needs a few turns. */
function evenedOut(samples: Float32Array<ArrayBuffer>): Float32Array<ArrayBuffer> {
  let gain = 1
  let even = samples
  for (let turn = 0; turn < 6; turn++) {
    gain *= 10 ** ((loudness - loudnessOf(even, rate)) / 20)
    even = samples.map(sample => held(gain * sample))
  }
  return even
}

/** Plays notes, which may sound together. */
export function synthesize(notes: readonly Note[]): Float32Array<ArrayBuffer> {
  const end = Math.max(...notes.map(({ at = 0, length }) => at + length))
  const samples = new Float32Array(Math.ceil(end * rate))
  for (const note of notes) addNote(samples, note)
  return evenedOut(samples)
}

function addNote(samples: Float32Array, note: Note): void {
  const { at = 0, length, pitch, tones = [1], wobble = [0, 0], dull = 0, volume = 1 } = note
  const [from, to] = typeof pitch === 'number' ? [pitch, pitch] : (pitch ?? [0, 0])
  const first = Math.round(at * rate)
  const count = Math.min(Math.round(length * rate), samples.length - first)
  const noise = noiseFrom(first)
  let phase = 0
  let rushing = 0
  for (let index = 0; index < count; index++) {
    const time = index / rate
    let sample: number
    if (pitch === undefined) {
      rushing = dull * rushing + (1 - dull) * noise()
      sample = rushing / Math.sqrt(1 - dull)
    } else {
      const swing = 1 + wobble[1] * Math.sin(2 * Math.PI * wobble[0] * time)
      phase += (2 * Math.PI * from * (to / from) ** (time / length) * swing) / rate
      sample = tones.reduce((sum, part, multiple) => sum + part * Math.sin((multiple + 1) * phase), 0)
    }
    samples[first + index]! += volume * envelope(note, time) * sample
  }
}

function envelope({ length, rise = 0.01, rings }: Note, time: number): number {
  const beginning = Math.min(1, time / rise)
  // Every note ends softly, or it would crack.
  const ending = Math.min(1, (length - time) / 0.03)
  return beginning * ending * (rings ? Math.exp((-5 * time) / length) : 1)
}

/** The same numbers from -1 to 1 at every start, so that a sound always is the same file. */
function noiseFrom(seed: number): () => number {
  let state = seed + 1
  return () => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0
    return state / 2 ** 31 - 1
  }
}
