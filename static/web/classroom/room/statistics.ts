/*
 * Samples the computer at a heartbeat, logs the reading and, in class, adds what the student is
 * doing and whether calls or a device check run. The reading goes into `media.deviceData`, from
 * where the log and the overload watch take it. Outside a class the report ends after the system
 * state. What has to be compared with an earlier heartbeat is kept in the instance: the last
 * status told, the last warning and the graphics process.
 */
import { onEvent } from '#common/click-events'
import { $tracker, logInClass } from '../../shell/services/tracker'
import { TrackerEvent, TrackerTag } from '../../shell/vocabulary/tracker-event'
import { DeviceSampler } from '../media/device-sampler'
import { OverloadWatch } from './efficient-mode'
import type { RoomOwners } from './room'

/**
 * Compared with `performance.now()`, so in milliseconds: five minutes between two warnings.
 */
const warnPause = 300_000
const busy = 80

/** Notes down how computer and student are doing in class, and tells the class server what runs. */
export class Statistics {
  /** What else ran at the last report. */
  private told = ''
  private gpuProcess: number | undefined
  /**
   * Lets the first busy reading warn even on a page that is younger than the pause.
   */
  private warnedAt = -Infinity
  private readonly sampler = new DeviceSampler()
  private readonly overload = new OverloadWatch()

  constructor(
    readonly owners: Pick<RoomOwners, 'connection' | 'media' | 'deviceCheck' | 'questions' | 'film'>,
  ) {}

  /** The records of one heartbeat. */
  async reportLogs(): Promise<void> {
    const { connection, deviceCheck, media } = this.owners
    // Has to come first, as the record below sends the reading that this call stores.
    await this.getDevice()
    $tracker.info({
      event_id: TrackerEvent.SYSTEM_STATE,
      message: '系统状态',
      code: 0,
      payload: media.deviceData,
    })
    if (!connection.inClass) return
    logInClass(TrackerEvent.CLASS_DATA, '上课信息', { payload: this.classData() })
    const check_device_flag = deviceCheck.kind === 'whole'
    const rtc_init_flag = media.webrtc?.initFlag ?? false
    const otherStatus = { check_device_flag, rtc_init_flag }
    const status = JSON.stringify(otherStatus)
    // An idle status is told once: the first false/false differs from the empty `told`, the next
    // is dropped. While either flag is true, each heartbeat in class reports again.
    if (!rtc_init_flag && !check_device_flag && status === this.told) return
    this.told = status
    const record = { event_id: TrackerEvent.OTHER_STATUS, message: '其它运行状态', code: 0 }
    const tags = [TrackerTag.classRecord]
    $tracker.info({ ...record, tags, payload: otherStatus }, rtc_init_flag)
    media.reports.sendDeviceInfo({
      trtc: { initFlag: rtc_init_flag },
      checkDeviceFlag: check_device_flag,
    })
  }

  async getDevice(): Promise<void> {
    const { media } = this.owners
    media.deviceData = await this.sampler.sample()
    const { usage } = media.deviceData.cpu
    this.overload.look(usage, media.webrtc?.trtcModel === 'web')
    // One value above the limit is enough: 20 and 85 warn, 80 alone does not.
    if (usage.some(use => use > busy) && performance.now() - this.warnedAt > warnPause) {
      this.warnedAt = performance.now()
      onEvent('CPU_USED_80', 'cpu使用率')
    }
    await this.lookForLostGraphics()
  }

  /** What the student is doing in class. */
  private classData(): object {
    const { film, questions, connection } = this.owners
    const { timer } = questions
    const { videoInfo } = connection.socket
    return {
      video_name: film.video?.name || '无视频',
      video_current_time: Math.round(film.place.currentTime ?? 0),
      question_idx: timer?.index ?? 0,
      question_type: timer?.question.type || '无答题',
      paused: videoInfo.pause !== false,
      courseware: videoInfo.courseware ?? {},
    }
  }

  /** Pages outlive the graphics process; only the number of its successor tells. */
  private async lookForLostGraphics(): Promise<void> {
    const list = await globalThis.tavomiDesktop?.capabilities.hardware.processes().catch(() => undefined)
    const pid = list?.find(({ type }) => type === 'GPU')?.pid
    // A reading without a graphics process keeps the old number. After 410, nothing and 522, the
    // crash is still noticed, and told once.
    if (pid === undefined) return
    if (this.gpuProcess !== undefined && this.gpuProcess !== pid)
      $tracker.fatal({ event_id: TrackerEvent.GPU_PROCESS_CRASHED, message: 'gpu挂了', code: 1 })
    this.gpuProcess = pid
  }
}
