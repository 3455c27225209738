const time = 2000

/** Counts clicks, and acts on the fifth within two seconds of the first. */
export function fiveClicks(act: () => void): () => void {
  let count = 0
  let first = 0
  return () => {
    if (Date.now() - first > time) {
      count = 1
      first = Date.now()
    } else if (count === 4) {
      count = 0
      act()
    } else count++
  }
}
