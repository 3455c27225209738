import type { CpuTimes } from '#common/device-check/processor'
import { format } from '#common/time-text'
import { checkBrowser, isIpad, isMac, isWin } from '../../shell/browser'
import type { ResultRow } from './check-steps'

/** What a finished test has found. */
export interface DeviceCheckResult {
  result_info: ResultRow[]
  /** Milliseconds until the first bytes of the download came. */
  ping: number
}

/** How the student's computer is, as the teacher's side gets it all through the class. */
export interface AgoraDeviceReport {
  id: string
  result: ResultRow[]
  /** Processor time between two moments, in milliseconds of all cores. */
  cpu?: { used: number; total: number }
  /** In bytes; missing where nobody can tell. */
  mem?: { used: number; total: number }
  battery?: { status: boolean; rest: number }
  platform?: 1 | 2 | 3 | 4
  /** When the test has ended. */
  time: string
  /** Milliseconds until the first bytes of a download came. */
  ping: number
}

export function newDeviceReport(id: string, { result_info, ping }: DeviceCheckResult): AgoraDeviceReport {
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

interface BatteryNavigator {
  getBattery(): Promise<{ charging: boolean; level: number }>
}

const samplePause = 1000

/** Looks at processors, memory and battery; takes a second. Fails where one of them can't be read. */
export async function computerState(): Promise<Pick<AgoraDeviceReport, 'cpu' | 'mem' | 'battery'>> {
  const hardware = globalThis.tavomiDesktop?.capabilities.hardware
  const cores = async () => (await hardware?.processors())?.cores ?? []
  const before = await cores()
  const { charging, level } = await (navigator as unknown as BatteryNavigator).getBattery()
  const memory = await hardware?.memory()
  await new Promise(done => setTimeout(done, samplePause))
  return {
    cpu: cpuUse(before, await cores()),
    ...(memory && { mem: { used: memory.total - memory.free, total: memory.total } }),
    battery: { status: charging, rest: level * 100 },
  }
}

export function cpuUse(before: CpuTimes[], after: CpuTimes[]): { used: number; total: number } {
  const sum = (cores: CpuTimes[], names: (keyof CpuTimes)[]) =>
    cores.reduce((time, core) => names.reduce((more, name) => more + core[name], time), 0)
  const growth = (...names: (keyof CpuTimes)[]) => sum(after, names) - sum(before, names)
  const total = growth('user', 'nice', 'sys', 'idle', 'irq')
  return { used: total - growth('idle'), total }
}
