import { cpuInfo } from '#common/device-check/processor'

const interval = 5000

/** Use of the processors over the next 5 s, in percent. */
export async function measureCpuUsage(): Promise<number> {
  const { processors } = globalThis.tavomiDesktop!.capabilities.hardware
  const before = await processors()
  await new Promise(done => setTimeout(done, interval))
  return cpuInfo(before, await processors()).cpu
}
