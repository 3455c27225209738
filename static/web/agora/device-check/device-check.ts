import { Emitter } from '#common/emitter'
import { AgoraSocketEvents } from '#common/school/second-class'
import { Watched } from '../../class-window/watched'
import type { Connection } from '../connection/connection'
import { noted } from '../connection/noted'
import type { Media } from '../media/media'
import {
  type AgoraDeviceReport,
  computerState,
  type DeviceCheckResult,
  newDeviceReport,
} from './device-report'

const announcePause = 800
const reportPause = 5000

/** The check of the student's devices, which begins the class, and what the teacher's side learns of them from then on. */
export class DeviceCheck extends Watched {
  readonly events = new Emitter<{ again: []; done: [] }>()
  /** It has been done once. */
  wasDone = false
  private found: AgoraDeviceReport | undefined
  private reporting: ReturnType<typeof setInterval> | undefined

  constructor(
    readonly connection: Connection,
    readonly media: Media,
  ) {
    super()
  }

  get isOpen(): boolean {
    return this.media.inCheck
  }

  /** The first notice of the class leads into it. */
  run(): void {
    if (this.wasDone || this.isOpen) return
    this.media.inCheck = true
    setTimeout(() => this.isOpen && this.tell(true), announcePause)
  }

  /** The teacher wants it done again. The class server is told by the command. */
  again(): void {
    clearInterval(this.reporting)
    this.media.inCheck = true
    this.events.emit('again')
  }

  finish(result: DeviceCheckResult): void {
    // The card takes a moment to go.
    if (!this.isOpen) return
    this.media.inCheck = false
    this.wasDone = true
    this.media.own.play()
    this.tell(false)
    this.found = newDeviceReport(this.connection.me.id, result)
    clearInterval(this.reporting)
    this.reporting = setInterval(() => void noted('设备', this.report()), reportPause)
    this.events.emit('done')
  }

  private tell(status: boolean): void {
    this.connection.socket.tell(AgoraSocketEvents.STU_TEST_SCHEDULE, { status })
  }

  private async report(): Promise<void> {
    const data = Object.assign(this.found!, await computerState())
    const report = { sync: true, status: false, data: JSON.stringify(data) }
    this.connection.socket.tellNow(AgoraSocketEvents.STU_TEST_SCHEDULE, report)
  }

  /** The class is over. */
  end(): void {
    clearInterval(this.reporting)
    this.media.inCheck = false
  }
}
