import type { GpuDevice } from '#common/school/settings'
import { useSettingStore } from '../stores/setting'

/** Some graphics drivers take the application down when the screen is captured. */
const patience = 500

export function driverChanged(before: GpuDevice[], after: GpuDevice[]): boolean {
  const known = new Set(before.map(device => device.driverVersion))
  return after.some(({ driverVersion }) => driverVersion && !known.has(driverVersion))
}

/**
 * Tries once for each driver whether the screen can be captured. The setting says that it cannot while the try is
 * under way: if the application ends in it, this is what stays.
 */
export async function probeScreenCapture(): Promise<void> {
  const { hardware } = globalThis.tavomiDesktop?.capabilities ?? {}
  const devices = await hardware?.gpuDevices().catch(() => undefined)
  if (!hardware || !devices) return
  const setting = useSettingStore()
  const changed = driverChanged(setting.globalSetting.gpuDriverVersion, devices)
  setting.save({ gpuDriverVersion: devices })
  if (setting.globalSetting.getScreenAbnormal !== undefined && !changed) return
  setting.save({ getScreenAbnormal: true })
  const waited = new Promise(done => setTimeout(done, patience))
  await Promise.race([hardware.captureScreen().catch(() => waited), waited])
  setting.save({ getScreenAbnormal: false })
}
