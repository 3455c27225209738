import { watch } from 'vue'
import { BeginNotice } from '../../class-window/begin-notice'
import type { Room } from './room'

/** The student comes in by a press, or at the latest when the lesson begins. */
export class LessonNotice extends BeginNotice {
  constructor(readonly room: Room) {
    super()
    const { film } = room.owners
    // The lesson's video must not play behind it.
    watch(
      () => film.isWatched,
      plays => {
        if (plays && !this.begin) this.isTold = false
      },
    )
  }

  override announce(begin: () => void): void {
    super.announce(() => {
      begin()
      this.room.restore()
      this.room.owners.chat.isOpen = true
    })
  }

  /** Countdown and teacher may both say so, and the teacher before the time. */
  lessonBegins(): void {
    if (this.isTold) this.enter()
    this.isTold = !this.room.owners.film.isWatched
  }
}
