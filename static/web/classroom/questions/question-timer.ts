import { now } from '#common/clock'
import type { CourseSample, Question } from '#common/school/lesson'
import { Watched } from '../../class-window/watched'
import { QuestionType } from '../../shell/vocabulary/classroom'
import { usesCamera } from '../media/uses-camera'

const step = 100

/** The time that is left for a question, and the project for it. */
export class QuestionTimer extends Watched {
  readonly nowTime = now()
  /** Seconds left, in tenths; 0 without a limit. */
  countDown = 0
  /** Answered when the time is up: never without a limit, nor after `clearTimer`. */
  readonly countDownOver: Promise<void>
  private end = () => {}
  private timer: ReturnType<typeof setInterval> | undefined

  /**
   * @param sample the project that the student works on
   * @param index place among the pauses of the lesson's video, from 1; 0: at none
   * @param prevPauseTime second of the lesson's video at which it was asked
   */
  constructor(
    readonly question: Question,
    readonly sample: CourseSample | null,
    readonly index: number,
    public prevPauseTime?: number,
  ) {
    super()
    this.countDownOver = new Promise(done => (this.end = done))
  }

  begin(): void {
    this.countDown = Math.max(0, this.question.time_limit ?? 0)
    this.startTimer()
  }

  /** So long the student has had it. */
  get seconds(): number {
    return (now() - this.nowTime) / 1000
  }

  /** The student programs. */
  get isTask(): boolean {
    return this.question.type === QuestionType.freeStyle
  }

  /** The student needs the camera for the program. */
  get useCamera(): boolean {
    return usesCamera(this.sample?.name)
  }

  /** Counts down, also after a rest. */
  startTimer(): void {
    this.clearTimer()
    if (!this.countDown) return
    // By the clock: a hidden page counts too seldom.
    const end = now() + this.countDown * 1000
    this.timer = setInterval(() => {
      this.countDown = Math.max(0, Math.round((end - now()) / step) / 10)
      if (this.countDown > 0) return
      this.clearTimer()
      this.end()
    }, step)
  }

  /** What is left stays left. */
  clearTimer(): void {
    clearInterval(this.timer)
  }
}
