import { lastLesson } from '../../class-window/class-keys'
import { Watched } from '../../class-window/watched'
import type { VideoItem } from '../../shell/player/player-props'
import type { Steering } from '../steering/steering'

const guideKey = 'latelyVideoGuideId'
const fingerTime = 3000
/** So often it reminds a student who works on a task. */
const fingerPause = 300_000

/** The small picture by which the student looks at the lesson's film again. */
export class LookBack extends Watched {
  film: VideoItem | null = null
  /** It is explained. */
  isExplained = false
  /** A finger points at it. */
  isPointedAt = false
  private pointing: ReturnType<typeof setTimeout> | undefined
  private reminding: ReturnType<typeof setInterval> | undefined

  constructor(readonly steering: Steering) {
    super()
  }

  /** Once a lesson. */
  explain(): void {
    if (!this.film || this.steering.belongsToTable) return
    const lesson = lastLesson.read() ?? ''
    if (lesson === (localStorage.getItem(guideKey) ?? '')) return
    this.isExplained = true
    localStorage.setItem(guideKey, lesson)
  }

  remind(): void {
    this.endReminders()
    this.reminding = setInterval(() => this.point(), fingerPause)
  }

  endReminders(): void {
    clearInterval(this.reminding)
  }

  private point(): void {
    this.isPointedAt = true
    clearTimeout(this.pointing)
    this.pointing = setTimeout(() => (this.isPointedAt = false), fingerTime)
  }
}
