import { $Ajax } from '../../shell/server-api'
import { logInClass } from '../../shell/services/tracker'
import type { Reports } from '../connection/reports'

const pause = 60_000
const slow = 2000
const slower = 1000

/** Whether the teacher should hear of a way to the school that takes so many milliseconds. 0: no ping before. */
export function isUnstable(last: number, current: number): boolean {
  return current > slow || (last > 0 && current - last > slower)
}

/** Measures the way to the school every minute. Hands back what ends it. */
export function startPing(known: { ping: number | string }, reports: Reports): () => void {
  let last = 0
  async function ping(): Promise<void> {
    const start = performance.now()
    const answered = await $Ajax.PingWebsite().then(
      () => true,
      () => false,
    )
    if (!answered) return
    const current = Math.round(performance.now() - start)
    known.ping = current
    if (isUnstable(last, current)) {
      void reports.notice({ title: `学生网络不稳定（ping[${current}ms]）` })
      logInClass('network_ping', 'ping官网', { payload: { last_ping: last, current_ping: current } })
    }
    last = current
  }
  void ping()
  const timer = setInterval(ping, pause)
  return () => clearInterval(timer)
}
