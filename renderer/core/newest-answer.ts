/**
 * For what is asked again and again. Each question gets a function that tells whether its answer still counts: on a bad
 * line an older one may come after a newer one.
 */
export function newestAnswer(): () => () => boolean {
  let asked = 0
  let taken = 0
  return () => {
    const own = ++asked
    return () => {
      if (own < taken) return false
      taken = own
      return true
    }
  }
}
