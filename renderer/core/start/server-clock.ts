import { now, setServerTime } from '#common/clock'
import { $Ajax } from '../api/ajax'

/** Milliseconds for the answer: the portal's start waits for it. */
const patience = 5000

/** Goes on with what an earlier window of this run has learned; false when there was none. */
export function recallServerClock(): boolean {
  const offset = globalThis.tavomiDesktop?.getGlobal('clockOffset')
  if (offset === undefined) return false
  // The computer's clock may have been set since.
  setServerTime(Date.now() + offset, false)
  return true
}

/** Takes the service's time over; without an answer the page's stays as it is. */
export async function syncServerClock(): Promise<true | undefined> {
  try {
    const { timestamp } = (await $Ajax.GetServerUnix(patience)).data
    if (!timestamp) return undefined
    setServerTime(timestamp * 1000)
    globalThis.tavomiDesktop?.setGlobal('clockOffset', now() - Date.now())
    return true
  } catch {
    return undefined
  }
}
