/** Runs one call after the other, whatever becomes of them. */
export function inTurn(): <Result>(run: () => Promise<Result>) => Promise<Result> {
  let last: Promise<unknown> = Promise.resolve()
  return run => {
    const running = last.then(run)
    last = running.catch(() => {})
    return running
  }
}
