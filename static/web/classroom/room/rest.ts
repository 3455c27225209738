import { now } from '#common/clock'
import { CountDown } from '../../class-window/count-down'
import endSound from '../../class-window/sounds/recess-end.mp3'
import type { RoomOwners } from './room'

/** A rest in the lesson. */
export class Rest extends CountDown {
  /** The teacher has begun or ended one since the page stands. */
  isTold = false

  constructor(readonly owners: Pick<RoomOwners, 'connection' | 'media'>) {
    super()
  }

  /** @param end its moment by the school's clock; it may have passed */
  until(end: number): void {
    if (end <= now()) return
    this.isTold = true
    this.begin(
      () => end,
      () => this.announceEnd(),
    )
  }

  /** The teacher goes on. */
  end(): void {
    this.isTold = true
    if (!this.left) return
    this.stop()
    this.announceEnd()
  }

  private announceEnd(): void {
    const { connection, media } = this.owners
    if (connection.inClass) void media.voices.announce(endSound)
  }
}
