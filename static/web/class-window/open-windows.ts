/** The windows and tabs of the class client that are open side by side: each holds a lock with its name. */

const lockOf = (id: string) => `window ${id}`
/** Milliseconds within which the page before a reload has let go of the name. */
const letGoTime = 3000

let own: Promise<string> | undefined
let letGo = () => {}

/** Name of this window, which is the same after a reload. */
export function thisWindow(): Promise<string> {
  own ??= claimName()
  return own
}

/** What this window has kept under its name is from now on that of a closed one. */
export function takeNewName(): void {
  sessionStorage.removeItem('windowId')
  letGo()
  own = undefined
}

async function claimName(): Promise<string> {
  const last = sessionStorage.getItem('windowId')
  // The copy of a tab begins with the name of the one that it comes from.
  if (last && (await claim(last))) return last
  const id = crypto.randomUUID()
  sessionStorage.setItem('windowId', id)
  await claim(id)
  return id
}

/** Answers whether no other window has the name. It is held until the page goes. */
async function claim(id: string): Promise<boolean> {
  return new Promise(done => {
    const hold = () => {
      done(true)
      return new Promise<void>(end => (letGo = end))
    }
    const signal = AbortSignal.timeout(letGoTime)
    // Without locks nobody can tell.
    if (!navigator.locks) done(true)
    else navigator.locks.request(lockOf(id), { signal }, hold).catch(() => done(false))
  })
}

/** Answers whether a window is open. */
export async function findOpenWindows(): Promise<(id: string) => boolean> {
  const id = await thisWindow()
  const { held = [] } = (await navigator.locks?.query().catch(() => undefined)) ?? {}
  const names = new Set([lockOf(id), ...held.map(({ name }) => name)])
  return id => names.has(lockOf(id))
}

/** Runs what only one window may do at a time; nothing where another one does it already. */
export async function onlyHere(what: string, run: () => Promise<void>): Promise<void> {
  if (!navigator.locks) return run()
  await navigator.locks.request(what, { ifAvailable: true }, lock => (lock ? run() : undefined))
}
