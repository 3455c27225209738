/** A filter's weights for the present sample and the two before it, and for what it gave for those two. */
type Filter = readonly [now: number, one: number, two: number, given: number, givenBefore: number]

/** How the ear weighs sounds (ITU-R BS.1770): what is high counts more, the lowest hardly at all. */
function earFilters(rate: number): Filter[] {
  const shelf = (() => {
    const k = Math.tan((Math.PI * 1681.97) / rate)
    const [high, middle, q] = [1.58486, 1.25872, 0.70718]
    const all = 1 + k / q + k * k
    return [
      (high + (middle * k) / q + k * k) / all,
      (2 * (k * k - high)) / all,
      (high - (middle * k) / q + k * k) / all,
      (2 * (k * k - 1)) / all,
      (1 - k / q + k * k) / all,
    ] as const
  })()
  const k = Math.tan((Math.PI * 38.1355) / rate)
  const q = 0.50033
  const all = 1 + k / q + k * k
  return [shelf, [1, -2, 1, (2 * (k * k - 1)) / all, (1 - k / q + k * k) / all]]
}

function filtered(samples: Float32Array, [now, one, two, given, givenBefore]: Filter): Float32Array {
  const result = new Float32Array(samples.length)
  for (let at = 0; at < samples.length; at++)
    result[at] =
      now * samples[at]! +
      one * (samples[at - 1] ?? 0) +
      two * (samples[at - 2] ?? 0) -
      given * (result[at - 1] ?? 0) -
      givenBefore * (result[at - 2] ?? 0)
  return result
}

/** Seconds over which the ear adds up what it hears. */
const moment = 0.4

/** How loud a sound is in decibels below full scale, without its pauses and what rings out. */
export function loudnessOf(samples: Float32Array, rate: number): number {
  const heard = earFilters(rate).reduce(filtered, samples)
  const length = Math.round(moment * rate)
  const powers: number[] = []
  for (let from = 0; from === 0 || from + length <= heard.length; from += length / 4) {
    const part = heard.subarray(from, from + length)
    powers.push(part.reduce((sum, sample) => sum + sample * sample, 0) / length)
  }
  const mean = (list: number[]) => list.reduce((sum, power) => sum + power, 0) / list.length
  const floor = mean(powers) / 10
  return 10 * Math.log10(mean(powers.filter(power => power >= floor))) - 0.691
}
