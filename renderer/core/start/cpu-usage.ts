import type { CpuTimes } from '#main/capabilities/hardware'

const interval = 5000

/** Use of all processors between two readings, in percent. */
export function cpuUsage(before: CpuTimes[], after: CpuTimes[]): number {
  const uses = after.map((times, index) => {
    const spent = (name: keyof CpuTimes) => times[name] - before[index]![name]
    const total = spent('user') + spent('nice') + spent('sys') + spent('idle') + spent('irq')
    return Math.floor(100 * (1 - spent('idle') / total))
  })
  return Math.round(uses.reduce((sum, use) => sum + use, 0) / uses.length)
}

/** Use of the processors over the next 5 s. */
export async function measureCpuUsage(): Promise<number> {
  const { cpuTimes } = globalThis.tavomiDesktop!.capabilities.hardware
  const before = await cpuTimes()
  await new Promise(done => setTimeout(done, interval))
  return cpuUsage(before, await cpuTimes())
}
