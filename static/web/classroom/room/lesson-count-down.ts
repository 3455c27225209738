import { now, parseTime } from '#common/clock'
import { Emitter } from '#common/emitter'
import { isToCome } from '#common/school/class-time'
import { classKeys, wasInRoom } from '../../class-window/class-keys'
import { CountDown } from '../../class-window/count-down'
import type { Connection } from '../connection/connection'

/** Counts down to the lesson that the student waits for. */
export class LessonCountDown extends CountDown {
  readonly events = new Emitter<{ over: [] }>()
  /** The lesson has begun. */
  isOpenClass = false

  constructor(readonly connection: Connection) {
    super()
  }

  /** Begins anew, unless the lesson has begun or the page was only loaded anew in the middle of it. */
  follow(): void {
    const { connection } = this
    const start = () => parseTime(connection.lesson?.book_time ?? '')
    if (!connection.lesson || !isToCome(connection.lesson, now())) {
      this.stop()
      return
    }
    if (classKeys.filmPlace.read() && wasInRoom(connection.lessonRoom)) return
    // One that runs ends by itself, and says so.
    if (start() - now() >= 500) this.begin(start, () => this.events.emit('over'))
    this.isOpenClass = !this.left
  }

  /** The teacher has begun already. */
  cutShort(): void {
    this.isOpenClass = true
    if (!this.left) return
    this.stop()
    this.events.emit('over')
  }
}
