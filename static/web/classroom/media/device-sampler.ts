import { coreUse, cpuInfo, type ProcessorReading } from '#common/device-check/processor'
import { getChargingState } from '../../shell/charging-state'

/** How the student's computer is doing. Memory in bytes, uses in percent. */
export interface DeviceData {
  /** 1 while the battery charges, 2 while it does not, 0 when the computer tells nothing. */
  charging: 0 | 1 | 2
  cpu: { usage: number[]; app: number; model: string }
  memory: {
    total: number
    free: number
    /** The page's own part. */
    app: number
    heap_total: number
    heap_used: number
    external: number
  }
}

export const unknownDevice: DeviceData = {
  charging: 0,
  cpu: { usage: [], app: 0, model: '' },
  memory: { total: 0, free: 0, app: 0, heap_total: 0, heap_used: 0, external: 0 },
}

interface PageMemory {
  memory?: { totalJSHeapSize: number; usedJSHeapSize: number }
}

/** Looks at the computer again and again; the processors' use is that since the last look. */
export class DeviceSampler {
  private last: ProcessorReading | undefined

  /** Tells little at the first look, and nothing outside the application. */
  async sample(): Promise<DeviceData> {
    const charging = await getChargingState()
    const { hardware } = globalThis.tavomiDesktop?.capabilities ?? {}
    if (!hardware) return { ...unknownDevice, charging }
    try {
      const [reading, { total, free }] = await Promise.all([hardware.processors(), hardware.memory()])
      const last = this.last
      this.last = reading
      const { totalJSHeapSize: heap_total = 0, usedJSHeapSize: heap_used = 0 } =
        (performance as PageMemory).memory ?? {}
      return {
        charging,
        cpu: last
          ? {
              usage: coreUse(last.cores, reading.cores),
              app: cpuInfo(last, reading).percentCPUUsage,
              model: reading.model,
            }
          : { ...unknownDevice.cpu, model: reading.model },
        memory: { total, free, app: heap_used, heap_total, heap_used, external: 0 },
      }
    } catch {
      return { ...unknownDevice, charging }
    }
  }
}
