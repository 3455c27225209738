/*
 * Collects the state of the student's computer and sends the changes over the class socket. In the
 * desktop application a timer reports every ten seconds, while joining and device checks send the
 * check's results. Both ways end in sendDeviceInfo, which compares with the last values sent,
 * numbers the message and remembers it. begin starts the timer and destroy stops it.
 */
import { now } from '#common/clock'
import { type DeviceReport, SocketEvent } from '#common/school/class-socket'
import type { ClassroomRtc } from '../../shell/media/classroom-rtc'
import type { ClassSocket, SubChannel } from '../connection/class-socket'
import type { DeviceData } from './device-sampler'
import type { KnownDevice } from './known-device'

/** What is told of. */
interface Devices {
  readonly deviceStatus: KnownDevice
  readonly deviceData: DeviceData
  readonly webrtc: Pick<ClassroomRtc, 'trtcModel'> | null
  readonly inClass: boolean
  tellDevices(): Promise<void>
}

const pause = 10_000

/** Keeps the teacher's side informed about the student's computer. */
export class DeviceSocket implements SubChannel {
  /**
   * What was last sent, and so the measure for what has changed. Starting from version -1, the
   * first message carries 0.
   */
  readonly deviceInfo: DeviceReport = {
    version: -1,
    batteryLevel: -1,
    checkDeviceFlag: true,
    charging: -1,
    rtcModel: 'none',
    deviceStatus: {
      mic: 0,
      camera: 0,
      ua: '未检测',
      network: '未检测',
      audio: 0,
      time: 0,
      autoCheckCamera: 0,
      autoCheckMic: 0,
      summaryLevel: 0,
      screenPlugIn: 0,
      uploadSpeed: '未检测',
      ping: '未检测',
    },
    memory: { total: 0, free: 0, app: 0 },
    cpu: { usage: [], app: 0 },
    trtc: { initFlag: true },
  }
  private timer: ReturnType<typeof setInterval> | undefined

  constructor(
    readonly devices: Devices,
    readonly socket: ClassSocket,
  ) {}

  /** As long as the page, also outside class. */
  begin(): void {
    // A failed report is dropped quietly, and the next tick tries again.
    if (globalThis.tavomiDesktop) this.timer = setInterval(() => void this.report().catch(() => {}), pause)
  }

  joinInit(): void {
    // Not awaited: the results known so far go out without waiting for it.
    void this.devices.tellDevices()
    this.updateCheckDevice()
  }

  destroy(): void {
    clearInterval(this.timer)
  }

  /** Tells what the last device check has found. */
  updateCheckDevice(): void {
    // A summary level of 0 or none does not overwrite the level told before.
    const known = this.deviceInfo.deviceStatus
    const { mic, camera, ua, network, audio, uploadSpeed, ping, summary_level, ...found } =
      this.devices.deviceStatus
    this.sendDeviceInfo({
      deviceStatus: {
        ...{ mic, camera, ua, network, audio, uploadSpeed, ping },
        time: now(),
        autoCheckCamera: found.auto_check_camera ? 1 : 0,
        autoCheckMic: found.auto_check_mic ? 1 : 0,
        summaryLevel: summary_level || known.summaryLevel,
        screenPlugIn: 1,
      },
    })
  }

  /** Sends what has changed, once the student is in the room. Records always count as changed. */
  sendDeviceInfo(fields: Partial<DeviceReport>): void {
    // Returns before anything is remembered, so values held back now still count as changed later.
    if (!this.socket.status) return
    // Compared by identity: a charging value of 1 after 1 is dropped, while a newly built memory
    // record passes with equal numbers.
    const changed = Object.entries(fields).filter(
      ([field, value]) => value !== this.deviceInfo[field as keyof DeviceReport],
    )
    if (!changed.length) return
    const message = { ...Object.fromEntries(changed), version: this.deviceInfo.version + 1 }
    // Remembered before the sending and without waiting for its result, so the next call already
    // builds on this version.
    Object.assign(this.deviceInfo, message)
    void this.socket.emit(SocketEvent.DEVICE_CHANGE, message, false)
  }

  private async report(): Promise<void> {
    const { deviceData, inClass, webrtc } = this.devices
    const { charging, memory, cpu } = deviceData
    const models = { web: 'webTrtc', electron: 'electronTrtc' } as const
    // The heap figures and the processor's model stay here; only part of the sample is sent.
    this.sendDeviceInfo({
      charging,
      rtcModel: webrtc ? models[webrtc.trtcModel] : 'none',
      memory: { total: memory.total, free: memory.free, app: memory.app },
      cpu: { usage: cpu.usage, app: cpu.app },
    })
    // Who creates alone may have turned it down.
    if (inClass) globalThis.tavomiDesktop?.send('set_full_volume')
    // Not every browser has this method; without it battery is undefined and no level is sent.
    const battery = await (navigator as { getBattery?(): Promise<{ level: number }> }).getBattery?.()
    // The level is a fraction, so 0.5 is sent as 50. A level of 0 sends nothing.
    if (battery?.level) this.sendDeviceInfo({ batteryLevel: Math.floor(battery.level * 100) })
  }
}
