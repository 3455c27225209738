/** So many milliseconds another window has to write its text. One that hangs keeps nobody out. */
const limit = 5000

interface HeldFolder {
  /** No other window writes there any more. */
  readonly isFree: Promise<void>
  letGo(): void
}

/**
 * All windows of the application share the project's folder: the editor that comes last has it alone.
 * @param makeWay another one has come: writes what has been typed, and nothing after it
 */
export function holdFolder(makeWay: () => Promise<void>): HeldFolder {
  let isHeld = false
  let end = () => {}
  const held = new Promise<void>(done => (end = done))
  const hold = () => {
    isHeld = true
    return held
  }
  navigator.locks
    .request('pythonProject', { steal: true }, hold)
    .catch(() => (isHeld ? makeWay() : undefined))
    .finally(end)
  const isFree = new Promise<void>(done => {
    const enter = () => {
      done()
      return held
    }
    navigator.locks.request('pythonText', { signal: AbortSignal.timeout(limit) }, enter).catch(() => done())
  })
  return {
    isFree,
    letGo() {
      isHeld = false
      end()
    },
  }
}
