import { AgoraSocketEvents } from '#common/school/second-class'
import { format } from '#common/time-text'
import { checkBrowser, isIpad, isMac, isWin } from '../../shell/browser'
import type { Connection } from '../connection/connection'
import { noted } from '../connection/noted'
import type { ResultRow } from './check-steps'
import { computerState } from './computer-state'

const reportPause = 5000

/** What a finished test has found. */
export interface DeviceCheckResult {
  result_info: ResultRow[]
  /** Milliseconds until the first bytes of the download came. */
  ping: number
}

/** What the teacher's side gets all through the class, with the computer's present state. */
interface AgoraDeviceReport {
  id: string
  result: ResultRow[]
  platform?: 1 | 2 | 3 | 4
  /** When the test has ended. */
  time: string
  /** Milliseconds until the first bytes of a download came. */
  ping: number
}

function newDeviceReport(id: string, { result_info, ping }: DeviceCheckResult): AgoraDeviceReport {
  const time = format(new Date(), 'yyyy-MM-dd hh:mm:ss')
  const platform = checkUserPlatform()
  return { id, result: result_info, ...(platform && { platform }), time, ping }
}

function checkUserPlatform(): AgoraDeviceReport['platform'] {
  if (checkBrowser() !== 'tavoMi') return 2
  if (isWin()) return 1
  if (isMac()) return 3
  return isIpad() ? 4 : undefined
}

/** Keeps the teacher's side informed about the student's computer. Hands back what ends it. */
export function reportDevices({ me, socket }: Connection, result: DeviceCheckResult): () => void {
  const found = newDeviceReport(me.id, result)
  async function report(): Promise<void> {
    const data = JSON.stringify({ ...found, ...(await computerState()) })
    socket.tellNow(AgoraSocketEvents.STU_TEST_SCHEDULE, { sync: true, status: false, data })
  }
  const timer = setInterval(() => void noted('设备', report()), reportPause)
  return () => clearInterval(timer)
}
