const fewestRounds = 25
/** Milliseconds. The page's engine needs some time until it has made a program as fast as it can. */
const shortest = 800

/**
 * Both in turns, and the median of all turns: what else keeps the machine busy slows the two alike. They must do the
 * same work.
 */
export function measure(run: () => void, byHand: () => unknown, isRight: () => boolean) {
  const times: number[] = []
  const ratios: number[] = []
  const end = performance.now() + shortest
  while (times.length < fewestRounds || performance.now() < end) {
    const time = timeOf(run)
    times.push(time)
    ratios.push(time / timeOf(byHand))
  }
  if (!isRight()) throw new Error('The program and its baseline differ')
  return { ratio: median(ratios), time: median(times) }
}

function timeOf(work: () => void): number {
  const start = performance.now()
  work()
  return performance.now() - start
}

function median(numbers: number[]): number {
  return numbers.toSorted((one, other) => one - other)[Math.floor(numbers.length / 2)]!
}
