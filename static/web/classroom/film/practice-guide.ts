import { Watched } from '../../class-window/watched'
import type { Chat } from '../chat/chat'

/** The student knows it. */
const key = 'practiceGuide'
/** The chat slides in. */
const pause = 500

/** Explains a practice to a student who meets the first one. */
export class PracticeGuide extends Watched {
  step: 0 | 1 | undefined
  private timer: ReturnType<typeof setTimeout> | undefined

  constructor(readonly chat: Chat) {
    super()
  }

  begin(): void {
    if (localStorage.getItem(key) === null) this.step = 0
  }

  next(): void {
    clearTimeout(this.timer)
    if (this.step) {
      localStorage.setItem(key, '1')
      this.end()
      return
    }
    this.chat.isOpen = true
    this.timer = setTimeout(() => (this.step = 1), pause)
  }

  /** The practice is over. */
  end(): void {
    clearTimeout(this.timer)
    this.step = undefined
  }
}
