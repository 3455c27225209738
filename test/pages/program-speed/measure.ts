const fewestRounds = 25
/** Milliseconds. The page's engine needs some time until it has made a program as fast as it can. */
const shortest = 1000

/**
 * Both in turns, and the fastest round of each: that is the one that nothing else on the machine has held up. They must
 * do the same work.
 */
export function measure(run: () => void, byHand: () => unknown, isRight: () => boolean) {
  let [time, base] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY]
  const end = performance.now() + shortest
  for (let round = 0; round < fewestRounds || performance.now() < end; round++) {
    time = Math.min(time, timeOf(run))
    base = Math.min(base, timeOf(byHand))
  }
  if (!isRight()) throw new Error('The program and its baseline differ')
  return { ratio: time / base, time }
}

function timeOf(work: () => void): number {
  const start = performance.now()
  work()
  return performance.now() - start
}
