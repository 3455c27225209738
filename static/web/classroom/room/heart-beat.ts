import { now } from '#common/clock'
import { $Ajax } from '../../shell/server-api'

const firstPause = 5
/** Seconds; a service that wants to hear more often than this wants to hear no more. */
const shortest = 4

interface BeatAnswer {
  /** Seconds until the next beat. */
  interval: number
  version: number
}

/** Tells the service that the class window is there, as often as the service wants. Hands back what ends it. */
export function startHeartBeat(
  connection: { readonly knownRoom: number | null },
  reportLogs: () => Promise<void>,
): () => void {
  let timer: ReturnType<typeof setTimeout>
  let ended = false

  async function beat(version: number, seconds: number): Promise<void> {
    void reportLogs()
    const roomId = connection.knownRoom
    const answer = await $Ajax.SendHeartBeat({ version, roomId, timeStamp: now() }).catch(() => undefined)
    // Some networks answer in the service's place with an empty record.
    if (!answer?.data) next(Math.max(0, version), seconds)
    else {
      const { interval, version: known } = answer.data as BeatAnswer
      if (interval >= shortest) next(known, interval)
    }
  }
  function next(version: number, seconds: number): void {
    if (!ended) timer = setTimeout(() => beat(version, seconds), seconds * 1000)
  }
  next(-1, firstPause)
  return () => {
    ended = true
    clearTimeout(timer)
  }
}
