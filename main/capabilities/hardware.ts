import { arch, cpus, totalmem, type } from 'node:os'
import type { ProcessorReading } from '#common/device-check/processor'
import type { PageContext } from '#platform/shell/page-context'
import { pageOrigin } from '#platform/shell/page-server'
import { captureScreen } from '#platform/shell/try-screen-capture'
import { freeMemory } from '../free-memory'

/** Figures about the student's computer. */
export function hardware({ engine }: PageContext) {
  const control = async () => (await engine()).control
  return {
    async processors(): Promise<ProcessorReading> {
      const { processInfo } = await (await control()).send('SystemInfo.getProcessInfo')
      const own = process.cpuUsage()
      const cores = cpus()
      return {
        time: performance.now(),
        cores: cores.map(({ times }) => times),
        model: cores[0]?.model.trim() ?? '',
        // The browser's processes, and this one.
        appSeconds: processInfo.reduce(
          (sum, { cpuTime }) => sum + cpuTime,
          (own.user + own.system) / 1_000_000,
        ),
      }
    },
    /** In bytes. */
    async memory(): Promise<{ total: number; free: number }> {
      return { total: totalmem(), free: await freeMemory(process.platform) }
    },
    /** What the computer is, for the log. */
    async model(): Promise<{ kernel: string; arch: string; speed: number }> {
      return { kernel: type(), arch: arch(), speed: cpus()[0]?.speed ?? 0 }
    },
    /** Every process of the browser that shows our pages. A lost one comes back under another id. */
    async processes(): Promise<{ pid: number; type: string }[]> {
      const { processInfo } = await (await control()).send('SystemInfo.getProcessInfo')
      return processInfo.map(({ id, type }) => ({ pid: id, type }))
    },
    /** What the graphics can do, such as "webgl" with "enabled". */
    async graphics(): Promise<Record<string, string>> {
      const { gpu } = await (await control()).send('SystemInfo.getInfo')
      return { ...gpu.featureStatus }
    },
    async gpuDevices(): Promise<{ deviceString: string; driverVersion: string }[]> {
      const { gpu } = await (await control()).send('SystemInfo.getInfo')
      return gpu.devices.map(({ deviceString, driverVersion }) => ({ deviceString, driverVersion }))
    },
    /** One try; a graphics driver may take the application down in it. */
    async captureScreen(): Promise<void> {
      await captureScreen(await engine(), `${pageOrigin}/renderer/capture-screen.html`)
    },
  }
}
