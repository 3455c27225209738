import { now } from '#common/clock'
import { RoomChangeType, type StudentStatusRecord } from '#common/school/class-socket'
import { Watched } from '../../class-window/watched'
import { RaiseHandState, StudentStatusKey } from '../../shell/vocabulary/classroom'
import type { Steering } from '../steering/steering'

/** The student wants to say something. */
export class RaisedHand extends Watched {
  state: number = RaiseHandState.disconnect
  /** The teacher wants no hands. */
  isForbidden = false
  /** So long it has been up. */
  seconds = 0
  /** Moment at which it went up, in seconds since 1970 by the service's clock. */
  raisedAt = 0
  private counting: ReturnType<typeof setInterval> | undefined

  constructor(readonly steering: Steering) {
    super()
    steering.events.on('record', record => this.take(record.studentStatus!))
  }

  get isUp(): boolean {
    return this.state === RaiseHandState.start
  }

  /** Teacher and student talk. */
  get talks(): boolean {
    return this.state === RaiseHandState.connected
  }

  private take({ raiseHandStatus, raiseHandTime, prohibitRaiseHandStatus }: StudentStatusRecord): void {
    const { isUp } = this
    this.state = raiseHandStatus ?? this.state
    this.isForbidden = prohibitRaiseHandStatus ?? this.isForbidden
    if (!isUp) this.raisedAt = now() / 1000
    if (this.isUp) this.raisedAt = raiseHandTime || this.raisedAt
    this.count()
  }

  /** It goes up at once, and down again when the server has not seen it. */
  async raise(): Promise<void> {
    this.state = RaiseHandState.start
    try {
      await this.steering.tell(RoomChangeType.RSC, StudentStatusKey.raiseHandStatus, this.state)
    } catch (failure) {
      if (this.isUp) this.state = RaiseHandState.disconnect
      throw failure
    }
    this.raisedAt = now() / 1000
    this.count()
  }

  private count(): void {
    this.end()
    if (!this.isUp) return
    const count = () => (this.seconds = Math.max(0, Math.round(now() / 1000 - this.raisedAt)))
    count()
    this.counting = setInterval(count, 1000)
  }

  end(): void {
    clearInterval(this.counting)
  }
}
