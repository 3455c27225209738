/** Stands for the project that is open, or being opened. */
let project = {}
let last: Promise<unknown> = Promise.resolve()

/** A picture that never comes must not hold up everything else. */
const patience = 10_000

export const openProject = (): object => project

/**
 * Runs what repeats changes of another IDE one after the other: a sprite's pictures may still be on their way when its
 * first blocks come.
 */
export function inTurn(run: () => Promise<void>): void {
  const wanted = project
  last = last.then(() => (wanted === project ? atMost(patience, run()) : undefined))
}

function atMost(milliseconds: number, running: Promise<void>): Promise<void> {
  return new Promise(end => {
    const timer = setTimeout(end, milliseconds)
    void running.finally(() => clearTimeout(timer)).then(end)
  })
}

/** What still waits belongs to the old project, what comes from now on to the one that is being opened. */
export function dropWaiting(opening: Promise<unknown>): void {
  project = {}
  last = opening.catch(() => {})
}
