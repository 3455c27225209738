/*
 * Notes down the computer's hardware and the application's processes with the tracker. Both are
 * read through the desktop bridge; without it reportComputer leaves only a record of the entry,
 * and reportAppProcess nothing. With it, reportComputer gathers its readings side by side, turns
 * them into texts, and sends the process list last.
 */
import { coreUse } from '#common/device-check/processor'
import { $tracker } from '../../shell/services/tracker'
import { TrackerEvent } from '../../shell/vocabulary/tracker-event'
import { DeviceSampler } from '../media/device-sampler'

/** Notes down which processes the application has. */
export async function reportAppProcess(): Promise<void> {
  const list = await globalThis.tavomiDesktop?.capabilities.hardware.processes().catch(() => undefined)
  if (!list) return
  const record = { event_id: TrackerEvent.APP_PROCESS_LIST, message: 'app进程列表', code: 0 }
  $tracker.info({ ...record, payload: { list: JSON.stringify(list) } })
}

const chargingTexts = { 0: '未知', 1: '充电中', 2: '未充电' }

/** Notes down what the computer is, once the IDE has loaded. */
export async function reportComputer(): Promise<void> {
  const { hardware } = globalThis.tavomiDesktop?.capabilities ?? {}
  if (!hardware) {
    $tracker.info({ event_id: 'start_join_id', message: '进入教学系统', code: 0 })
    return
  }
  // The readings come back in the order of the calls. If one of them fails, the whole report
  // rejects, and neither the hardware nor the processes are noted.
  const [{ kernel, arch, speed }, processors, graphics, devices, { charging, memory }] = await Promise.all([
    hardware.model(),
    hardware.processors(),
    hardware.graphics(),
    hardware.gpuDevices(),
    new DeviceSampler().sample(),
  ])
  const payload = {
    ...graphics,
    total_mem: memorySize(memory.total),
    free_mem: memorySize(memory.free),
    kernel,
    arch,
    core: processors.cores.length,
    cpu_speed: `${speed}MHz`,
    cpu_model: processors.model,
    // Since the computer's start.
    cpu_average_use: JSON.stringify(coreUse([], processors.cores).map(use => `${use}%`)),
    charging: chargingTexts[charging],
    gpu_device: JSON.stringify(devices),
  }
  $tracker.info({ event_id: 'device_info', message: '电脑硬件配置', code: 0, payload })
  await reportAppProcess()
}

const units = ['G', 'M', 'KB'] as const

/** A number of bytes in the largest unit that it exceeds. */
export function memorySize(bytes: number): string {
  // 1536 exceeds only the last limit, 1024, so place is 2 and the text is 1.50KB. Exactly 1024
  // exceeds none and stays 1024B.
  const place = units.findIndex((_, index) => bytes > 1024 ** (3 - index))
  return place < 0 ? `${bytes}B` : `${(bytes / 1024 ** (3 - place)).toFixed(2)}${units[place]}`
}
