import { percentOf } from './loudness'

/** Samples that one level of a recording stands for: 40 to 50 levels a second. */
export const levelSize = 1024

/** How loud each part of a sound is, from 0 to 1. */
export function computeChunkedRMS(samples: Float32Array, size = levelSize): number[] {
  const levels: number[] = []
  for (let at = 0; at < samples.length; at += size) levels.push(levelOf(samples.subarray(at, at + size)))
  return levels
}

function levelOf(samples: Float32Array): number {
  let sum = 0
  for (const sample of samples) sum += sample * sample
  return percentOf(Math.sqrt(sum / samples.length)) / 100
}

/** What lies between two fractions of a sound. */
export function trimmed(samples: Float32Array, start: number, end: number): Float32Array<ArrayBuffer> {
  return new Float32Array(
    samples.subarray(Math.floor(start * samples.length), Math.floor(end * samples.length)),
  )
}

/** Levels below this are the room's. */
const silence = 0.1
/** Levels kept around what is heard, so that no word loses its beginning. */
const margin = 4

/** Where in a recording something begins and ends to be heard, as fractions. All of it when nothing is. */
export function heardPart(levels: readonly number[]): { trimStart: number; trimEnd: number } {
  const first = levels.findIndex(level => level > silence)
  if (first < 0) return { trimStart: 0, trimEnd: 1 }
  const last = levels.findLastIndex(level => level > silence)
  return {
    trimStart: Math.max(0, first - margin) / levels.length,
    trimEnd: Math.min(levels.length, last + 1 + margin) / levels.length,
  }
}
