import { cpus } from 'node:os'
import { captureScreen } from '#platform/shell/capture-screen'
import type { PageContext } from '#platform/shell/page-context'
import { pageOrigin } from '#platform/shell/page-server'

/** What one processor has spent its time on, in milliseconds. */
export interface CpuTimes {
  user: number
  nice: number
  sys: number
  idle: number
  irq: number
}

/** Figures about the student's computer. */
export function hardware({ engine }: PageContext) {
  return {
    async cpuTimes(): Promise<CpuTimes[]> {
      return cpus().map(cpu => cpu.times)
    },
    async gpuDevices(): Promise<{ deviceString: string; driverVersion: string }[]> {
      const control = await (await engine()).control()
      const { gpu } = await control.send('SystemInfo.getInfo')
      return gpu.devices.map(({ deviceString, driverVersion }) => ({ deviceString, driverVersion }))
    },
    /** One try; a graphics driver may take the application down in it. */
    async captureScreen(): Promise<void> {
      await captureScreen(await engine(), `${pageOrigin}/renderer/capture-screen.html`)
    },
  }
}
