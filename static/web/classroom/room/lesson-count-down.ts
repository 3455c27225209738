import { now, parseTime } from '#common/clock'
import { Emitter } from '#common/emitter'
import { isToCome } from '#common/school/class-time'
import { classKeys, wasInRoom } from '../../class-window/class-keys'
import { CountDown } from '../../class-window/count-down'
import { useLiveClassStore } from '../../shell/stores/live-class'

/** Counts down to the lesson that the student waits for. */
export class LessonCountDown extends CountDown {
  readonly events = new Emitter<{ over: [] }>()

  /** Begins anew, unless the lesson has begun or the page was only loaded anew in the middle of it. */
  follow(): void {
    const liveClass = useLiveClassStore()
    const start = () => parseTime(liveClass.lesson?.book_time ?? '')
    if (!liveClass.lesson || !isToCome(liveClass.lesson, now())) {
      this.stop()
      return
    }
    if (classKeys.videoInfo.read() && wasInRoom(liveClass.classData.room_id)) return
    // One that runs ends by itself, and says so.
    if (start() - now() >= 500) this.begin(start, () => this.events.emit('over'))
    liveClass.isOpenClass = !this.left
  }

  /** The teacher has begun already. */
  cutShort(): void {
    useLiveClassStore().isOpenClass = true
    if (!this.left) return
    this.stop()
    this.events.emit('over')
  }
}
