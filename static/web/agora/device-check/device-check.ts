import { Emitter } from '#common/emitter'
import { AgoraSocketEvents } from '#common/school/second-class'
import { Watched } from '../../class-window/watched'
import type { Connection } from '../connection/connection'
import type { Media } from '../media/media'
import { type DeviceCheckResult, reportDevices } from './device-report'

const announcePause = 800

/** The check of the student's devices, which begins the class. From then on the teacher's side hears of them. */
export class DeviceCheck extends Watched {
  readonly events = new Emitter<{ again: []; done: [] }>()
  /** It has been done once. */
  wasDone = false
  private endReports = () => {}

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
    this.endReports()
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
    this.endReports()
    this.endReports = reportDevices(this.connection, result)
    this.events.emit('done')
  }

  private tell(status: boolean): void {
    this.connection.socket.tell(AgoraSocketEvents.STU_TEST_SCHEDULE, { status })
  }

  /** The class is over. */
  end(): void {
    this.endReports()
    this.media.inCheck = false
  }
}
