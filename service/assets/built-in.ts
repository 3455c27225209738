import { encodeWav } from '#common/wav'

/** Stands for a costume that has no picture yet. */
export const blankCostume =
  '<svg version="1.1" xmlns="http://www.w3.org/2000/svg" width="2" height="2" viewBox="-1 -1 2 2"></svg>'

const rate = 44_100
const length = 1032

/** A soft tap of 23 ms, which stands for a sound that has no recording yet. */
export function shortSound(): Uint8Array {
  const wave = (index: number) => Math.sin((2 * Math.PI * 660 * index) / rate)
  const samples = Float32Array.from({ length }, (_, index) => 0.37 * wave(index) * (1 - index / length) ** 3)
  return encodeWav(samples, rate)
}
