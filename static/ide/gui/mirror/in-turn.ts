/** Stands for the project that is open, or being opened. */
let project = {}
let last: Promise<unknown> = Promise.resolve()

/** A picture that never comes must not hold up everything else. The asset store gives up after a minute of silence. */
const patience = 65_000

export const openProject = (): object => project

/**
 * Runs what repeats changes of another IDE one after the other: a sprite's pictures may still be on their way when its
 * first blocks come.
 */
export function inTurn(run: () => Promise<void>): void {
  const wanted = project
  const late = () => new Promise(end => setTimeout(end, patience))
  last = last.then(() => (wanted === project ? Promise.race([run(), late()]) : undefined))
}

/** What still waits belongs to the old project, what comes from now on to the one that is being opened. */
export function dropWaiting(opening: Promise<unknown>): void {
  project = {}
  last = opening.catch(() => {})
}
