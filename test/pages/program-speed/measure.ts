const rounds = 25

/**
 * Both in turns, and the fastest quarter of each: what other programs on the machine take is no part of it. Both must
 * do the same work.
 */
export function measure(run: () => void, byHand: () => unknown, isRight: () => boolean) {
  const times: number[] = []
  const bases: number[] = []
  for (let round = 0; round < rounds; round++) {
    times.push(timeOf(run))
    bases.push(timeOf(byHand))
  }
  if (!isRight()) throw new Error('The program and its baseline differ')
  return { ratio: fast(times) / fast(bases), time: fast(times) }
}

function timeOf(work: () => void): number {
  const start = performance.now()
  work()
  return performance.now() - start
}

/** The slowest of the fastest quarter. */
function fast(times: number[]): number {
  return times.toSorted((one, other) => one - other)[Math.floor(times.length / 4)]!
}
