/** What one processor has spent its time on, in milliseconds. */
export interface CpuTimes {
  user: number
  nice: number
  sys: number
  idle: number
  irq: number
}

/** What the processors have done up to a moment. Two readings make a use. */
export interface ProcessorReading {
  /** In milliseconds. */
  time: number
  cores: CpuTimes[]
  model: string
  /** Seconds that all processes of the application have taken. */
  appSeconds: number
}

export interface CpuInfo {
  /** Mean use of all processors, in percent. */
  cpu: number
  model: string
  /** The application's part of it. */
  percentCPUUsage: number
}

export const unknownCpu: CpuInfo = { cpu: 0, model: '', percentCPUUsage: 0 }

/** Use of each processor between two readings, in percent. */
export function coreUse(before: CpuTimes[], after: CpuTimes[]): number[] {
  return after.map((times, index) => {
    const spent = (name: keyof CpuTimes) => times[name] - (before[index]?.[name] ?? 0)
    const total = spent('user') + spent('nice') + spent('sys') + spent('idle') + spent('irq')
    return total ? Math.floor(100 * (1 - spent('idle') / total)) : 0
  })
}

export function cpuInfo(before: ProcessorReading, after: ProcessorReading): CpuInfo {
  const uses = coreUse(before.cores, after.cores)
  const available = ((after.time - before.time) / 1000) * uses.length
  return {
    cpu: Math.round(uses.reduce((sum, use) => sum + use, 0) / uses.length),
    model: after.model,
    percentCPUUsage: Math.round((100 * (after.appSeconds - before.appSeconds)) / available),
  }
}

/** 1: good, 2: high, 3: too high. */
export function cpuLevel(cpu: number): 1 | 2 | 3 {
  if (cpu < 60) return 1
  return cpu < 80 ? 2 : 3
}
