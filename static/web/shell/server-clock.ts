import { setServerTime } from '#common/clock'
import { $Ajax } from './server-api'

/** Sets the page's clock by the service's; without an answer it stays that of the computer. */
export async function syncServerClock(): Promise<true | undefined> {
  const reply = await $Ajax.GetServerUnix().catch(() => undefined)
  const seconds = reply?.data?.timestamp
  if (!seconds) return
  setServerTime(seconds * 1000)
  return true
}
