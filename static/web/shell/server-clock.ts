import { followServerTime, setServerTime } from '#common/clock'
import { $Ajax } from './server-api'

/** Sets the page's clock by the service's; without an answer it stays as it is. */
export async function syncServerClock(): Promise<true | undefined> {
  const reply = await $Ajax.GetServerUnix().catch(() => undefined)
  const seconds = reply?.data?.timestamp
  if (!seconds) return
  setServerTime(seconds * 1000)
  return true
}

/** Milliseconds that a page waits for the time before it goes by the computer's clock. */
const patience = 3000
let first: Promise<unknown> = Promise.resolve()

export function startServerClock(): void {
  first = Promise.race([syncServerClock(), new Promise(done => setTimeout(done, patience))])
  followServerTime(syncServerClock)
}

/** Resolves when the page's clock can judge lessons. */
export const clockIsSet = () => first
