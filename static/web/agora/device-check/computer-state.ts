import type { CpuTimes } from '#common/device-check/processor'

/** How the student's computer is doing. */
export interface ComputerState {
  /** Processor time between two moments, in milliseconds of all cores. */
  cpu: { used: number; total: number }
  /** In bytes; missing where nobody can tell. */
  mem?: { used: number; total: number }
  battery: { status: boolean; rest: number }
}

interface BatteryNavigator {
  getBattery(): Promise<{ charging: boolean; level: number }>
}

const samplePause = 1000

/** Looks at processors, memory and battery; takes a second. Fails where one of them can't be read. */
export async function computerState(): Promise<ComputerState> {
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
