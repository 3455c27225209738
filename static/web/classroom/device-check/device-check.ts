import { clientText } from '#common/browser-info'
import { now } from '#common/clock'
import { listDevices } from '#common/device-check/devices'
import { lastLesson, lessonKey } from '../../class-window/class-keys'
import { Watched } from '../../class-window/watched'
import { $Ajax } from '../../shell/server-api'
import { $tracker } from '../../shell/services/tracker'
import { useSettingStore } from '../../shell/stores/setting'
import { TrackerEvent } from '../../shell/vocabulary/tracker-event'
import { WebConfig } from '../../shell/web-config'
import type { Connection } from '../connection/connection'
import type { Media } from '../media/media'
import { captureExtension } from '../media/screenshot'
import {
  type CheckDeviceStatus,
  deviceCheckResult,
  deviceInfo,
  dueCheck,
  firstKey,
  newRecord,
  probeComputer,
  type Verdict,
} from './check-record'

const note = (message: string) => $tracker.info({ event_id: TrackerEvent.CHECK_DEVICE, code: 0, message })

/** Looks at microphone, camera, speaker and network before the class, as far as it is due. */
export class DeviceCheck extends Watched {
  /** What the student goes through; nothing while none runs. */
  kind: 'whole' | 'network' | undefined
  private forced = false
  private running: Promise<void> | undefined
  private repeating: Promise<void> | undefined
  private ended = () => {}

  constructor(
    readonly connection: Connection,
    readonly media: Media,
  ) {
    super()
  }

  get isOpen(): boolean {
    return this.kind !== undefined
  }

  /**
   * Resolves when it has ended; at once when none is due, or the student goes through one already. Never fails.
   * @param force a whole check in any case
   */
  async run(force = false): Promise<void> {
    if (this.isOpen) return
    this.forced ||= force
    this.running ??= this.start()
    await this.running
  }

  /** The teacher wants it done again, and may say so twice. */
  again(): Promise<void> {
    this.repeating ??= this.repeat().finally(() => (this.repeating = undefined))
    return this.repeating
  }

  private async repeat(): Promise<void> {
    await this.run(true)
    // It may have had the camera.
    await this.media.webrtc?.init(true)
  }

  private async start(): Promise<void> {
    const due = await this.due()
    if (due) {
      if (due === 'whole') note('开始设备检测')
      this.kind = due
      await new Promise<void>(done => (this.ended = done))
    }
    this.forced = false
    this.running = undefined
  }

  private async due(): Promise<'whole' | 'network' | undefined> {
    const { label } = useSettingStore().globalSetting.chooseAudioDeviceInfo ?? {}
    const { devices: microphones } = await listDevices('audioinput')
    const found = await this.media.autoCheckDevice()
    // The class may be over by now.
    if (!this.connection.inClass) return
    const { lesson } = this.connection
    const isStillThere = microphones.some(device => device.label && device.label === label)
    return dueCheck({
      force: this.forced,
      first: localStorage.getItem(firstKey) === null,
      sameLesson: lesson !== null && lessonKey(lesson) === lastLesson.read(),
      ready: this.media.deviceStatus.summary_level === 1 && found && isStillThere,
    })
  }

  async finish(record: CheckDeviceStatus, { level, text }: Verdict): Promise<void> {
    this.kind = undefined
    localStorage.setItem(firstKey, '1')
    record.summary_level = level
    note('设备检测完成')
    const { connection, media } = this
    const info = await this.keep(record, record, text)
    const report = deviceCheckResult(info, {
      ua: record.ua,
      roomId: connection.roomId,
      screenPlugIn: WebConfig.isDesktopClient || captureExtension() ? 1 : 3,
    })
    $Ajax.ReportDeviceStatus(report).catch(() => {})
    media.reports.updateCheckDevice()
    media.events.emit('cameraFree')
    this.end()
  }

  /** Only the network was due. */
  async finishNetwork(network: number, uploadSpeed: number): Promise<void> {
    this.kind = undefined
    const found = { network, uploadSpeed, ua: clientText(), ...(await probeComputer()) }
    const cpuModel = this.media.deviceData.cpu.model
    await this.keep(found, { ...newRecord(), ...found, cpuModel }, '本次为自动网络检测')
    this.end()
  }

  /** On this page, and with the service. Nobody waits for that: the class goes on. */
  private async keep(found: Partial<CheckDeviceStatus>, record: CheckDeviceStatus, summary: string) {
    const { connection, media } = this
    Object.assign(media.deviceStatus, found, { time: now() })
    await media.autoCheckDevice()
    const device_info = deviceInfo(media.deviceStatus, record, summary)
    const { id = null, course_id } = connection.lesson ?? {}
    const user_device_info = { study_schedule_id: id, course_id, device_info }
    $Ajax.UserDeviceInfos({ user_device_info }).catch(console.warn)
    return device_info
  }

  /** The student has come through, or nobody needs the devices any more. */
  end(): void {
    this.kind = undefined
    this.ended()
  }
}
