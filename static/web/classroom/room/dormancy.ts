import type { Reports } from '../connection/reports'
import type { Media } from '../media/media'

const step = 30
const patience = 1800

/** Notices a student in class who has gone away, and gives up the place in the room until the mouse moves again. */
export class Dormancy {
  /** The room has been left. */
  status = false
  /** Seconds without a move of the mouse or a playing film, in steps. */
  totalTime = 0
  private timer: ReturnType<typeof setInterval> | undefined
  private windows: Window[] = []

  constructor(
    readonly media: Pick<Media, 'events' | 'webrtc'>,
    readonly reports: Pick<Reports, 'notice'>,
  ) {}

  /** @param frame moves there count as those on the page itself */
  listen(frame: Window | null): void {
    this.windows = frame ? [window, frame] : [window]
    for (const own of this.windows) own.addEventListener('mousemove', this.moved)
  }

  startDormancyTime(): void {
    if (this.status) return
    clearInterval(this.timer)
    this.timer = setInterval(() => {
      this.totalTime += step
      if (this.totalTime >= patience) this.sleep()
    }, step * 1000)
  }

  clearTotalTime(): void {
    this.totalTime = 0
  }

  removeListener(): void {
    clearInterval(this.timer)
    for (const own of this.windows.splice(0)) own.removeEventListener('mousemove', this.moved)
  }

  private sleep(): void {
    clearInterval(this.timer)
    this.status = true
    void this.media.webrtc?.quit(true)
    // Nobody looks at the own picture, either.
    this.media.events.emit('cameraNeeded')
    void this.reports.notice({ title: '学生长时间无操作' })
  }

  private readonly moved = () => {
    if (!this.status) {
      this.clearTotalTime()
      return
    }
    // The time runs on: who stays still after this one move is soon held to be away again.
    this.status = false
    this.startDormancyTime()
    void this.media.webrtc?.init()
  }
}
