import { setServerTime } from '#common/clock'
import { $Ajax } from '../api/ajax'

/** Takes the service's time over; without an answer the computer's own stays. */
export async function syncServerClock(): Promise<true | undefined> {
  try {
    const { timestamp } = (await $Ajax.GetServerUnix()).data
    if (!timestamp) return undefined
    setServerTime(timestamp * 1000)
    return true
  } catch {
    return undefined
  }
}
