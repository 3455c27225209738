import { AgoraSocketEvents } from '#common/school/second-class'
import { Watched } from '../../class-window/watched'
import type { Connection } from '../connection/connection'
import type { Media } from '../media/media'
import { type DeviceCheckResult, reportDevices } from './device-report'

const announcePause = 800

/** The check of the student's devices, which begins the class. From then on the teacher's side hears of them. */
export class DeviceCheck extends Watched {
  /** It has been done once. */
  wasDone = false
  private endReports = () => {}
  private ended = () => {}

  constructor(
    readonly connection: Connection,
    readonly media: Media,
  ) {
    super()
  }

  get isOpen(): boolean {
    return this.media.inCheck
  }

  /** Resolves when the student has come through. */
  run(): Promise<void> {
    setTimeout(() => this.isOpen && this.tell(true), announcePause)
    return this.open()
  }

  /** The teacher wants it done again. The class server is told by the command. */
  again(): Promise<void> {
    this.endReports()
    return this.open()
  }

  /** Of those who wait for it, the last one goes on. */
  private open(): Promise<void> {
    this.media.inCheck = true
    return new Promise(done => (this.ended = done))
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
    this.ended()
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
