import { now, parseTime } from '#common/clock'
import { classIsOpen } from '#common/school/class-time'
import type { Course, StudySchedule } from '#common/school/lesson'
import { saveWork } from '../../class-window/save-work'
import { redirectByCourseType } from '../../shell/course-redirect'
import { near } from '../../shell/enters-class'
import { $Ajax } from '../../shell/server-api'
import { $EventBus } from '../../shell/services/event-bus'
import { answerTo } from '../../shell/services/message-box'
import { useScratchStore } from '../../shell/stores/scratch'
import { classCountDown } from './count-downs'
import type { ScratchController } from './scratch-controller'

const pause = 60_000
const title = '上课提醒'

/** Of a lesson that has been moved, the student is told again. */
const keyOf = ({ id, book_time }: StudySchedule) => `${id} ${book_time}`

/** Follows the timetable, and tells a student who works outside class of the next lesson and leads there. */
export class SystemTip {
  private timer: ReturnType<typeof setInterval> | undefined
  private stopListening = () => {}
  /** The lesson that the student has been told of, an hour and two minutes before it. */
  private toldEarly = ''
  private toldLast = ''
  private asking = false
  /** As the service has last told it. */
  private lesson: StudySchedule | null = null
  /** What the page shows belongs to this class, also after it. */
  private attended = false

  constructor(readonly scratchController: ScratchController) {}

  pollingCheckClass(checkNow = false, remindNow = false): void {
    this.attended ||= this.scratchController.inClass
    this.lesson = useScratchStore().study_schedule
    if (remindNow && this.lesson) {
      const { course } = this.lesson
      this.toldEarly = keyOf(this.lesson)
      const question = { title, msg: '您即将上课，是否进入教室' }
      void this.ask({ ...question, confirmButtonText: '进入课堂', cancelButtonText: '取消' }, answer => {
        if (answer === 'confirm') return this.enter(course)
      })
    }
    if (checkNow) void this.checkClass()
    this.stop()
    this.timer = setInterval(() => void this.checkClass(), pause)
    this.stopListening = $EventBus.on('lessonBegins', () => {
      if (!this.asking) this.toldLast = ''
      this.remind()
    })
  }

  stop(): void {
    clearInterval(this.timer)
    this.stopListening()
  }

  /** A lesson may have been booked, moved or cancelled since. */
  async checkClass(): Promise<void> {
    const scratch = useScratchStore()
    // Once it has begun, the class tells by itself.
    if (this.scratchController.inClass && scratch.openClassCountDown <= 0) return
    const reply = await $Ajax.GetClassInfo({ params: {} }).catch(() => undefined)
    if (!reply) return
    const lesson = reply.study_schedule
    this.lesson = lesson.id ? (lesson as StudySchedule) : null
    if (!this.attended) scratch.setCurrentClass(reply)
    else if (this.scratchController.inClass) scratch.followLesson(lesson)
    if (!this.attended || this.scratchController.inClass) classCountDown()
    this.remind()
  }

  private remind(): void {
    const { lesson, scratchController } = this
    if (this.asking || scratchController.inClass || !lesson || !classIsOpen(lesson, now())) return
    const { book_time, course } = lesson
    const key = keyOf(lesson)
    const question = { title, msg: `您即将上《${course.title}》，是否进入教室`, closeVisible: true }
    if (parseTime(book_time) - now() < near) {
      if (this.toldLast === key) return
      this.toldEarly = this.toldLast = key
      const texts = { confirmButtonText: '直接上课', cancelButtonText: '保存工程进入教室' }
      void this.ask({ ...question, ...texts }, answer => {
        if (answer === 'confirm') return this.enter(course)
        if (answer === 'cancel') return this.saveProject(course)
      })
    } else if (this.toldEarly !== key) {
      this.toldEarly = key
      const texts = { confirmButtonText: '立即进入教室', cancelButtonText: '我知道了，稍后进入' }
      void this.ask({ ...question, ...texts }, answer => {
        if (answer === 'confirm') return this.saveProject(course)
      })
    }
  }

  /** One question at a time: whoever has not answered yet need not read the same twice. */
  private async ask(
    question: Parameters<typeof answerTo>[0],
    act: (answer: Awaited<ReturnType<typeof answerTo>>) => Promise<void> | undefined,
  ): Promise<void> {
    this.asking = true
    const answer = await answerTo(question)
    this.asking = false
    await act(answer)
  }

  /** The open work stays on this computer. */
  private async enter(course: Course): Promise<void> {
    await this.scratchController.ideGui?.saveLocalProject().catch(() => {})
    redirectByCourseType(course)
  }

  /** Saves the open work and goes to the class. */
  async saveProject(course: Course): Promise<void> {
    const { ideGui } = this.scratchController
    const saved = await saveWork(() => this.scratchController.saveProject(), ideGui?.coversSaving)
    if (saved !== undefined) await this.enter(course)
  }
}
