import { now, parseTime } from '#common/clock'
import { classIsOpen, isToCome } from '#common/school/class-time'
import type { Course, StudySchedule } from '#common/school/lesson'
import { looksForCancelled, tellOfCancelled } from '../../class-window/cancelled-lesson'
import { leaveUnasked } from '../../class-window/ide-frame'
import { saveBeforeLeaving } from '../../class-window/save-before-leaving'
import { arrives, saveRest } from '../../class-window/sent-work'
import { redirectByCourseType } from '../../shell/course-redirect'
import { near } from '../../shell/enters-class'
import { $Ajax } from '../../shell/server-api'
import { answerTo } from '../../shell/services/message-box'
import type { Connection } from '../connection/connection'
import type { Exam } from '../exam/exam'
import type { Work } from '../workspace/work'
import type { LessonCountDown } from './lesson-count-down'
import type { Room } from './room'

const pause = 60_000
const title = '上课提醒'

/** Of a lesson that has been moved, the student is told again. */
const keyOf = ({ id, book_time }: StudySchedule) => `${id} ${book_time}`

/** What it needs of the room. */
interface Waiting extends Pick<Room, 'countDown' | 'lastScene' | 'endClass'> {
  readonly owners: {
    readonly connection: Connection
    readonly exam: Pick<Exam, 'mayGo'>
    readonly work: Pick<Work, 'ide' | 'keep' | 'save'>
  }
}

/** Follows the timetable, and tells a student who works outside class of the next lesson and leads there. */
export class Timetable {
  private timer: ReturnType<typeof setInterval> | undefined
  private listening: (() => void)[] = []
  /** The lesson that the student has been told of, an hour and two minutes before it. */
  private toldEarly = ''
  private toldLast = ''
  /** The question that stands there now, and the lesson that it is about. */
  private asked: { key: string; question: AbortController } | undefined
  /** An answer is being carried out. */
  private leaves = false
  /** As the service has last told it. */
  private lesson: StudySchedule | null = null
  /** What the page shows belongs to this class, also after it. */
  private attended = false
  private readonly isCancelled = looksForCancelled()

  constructor(readonly room: Waiting) {}

  private get connection(): Connection {
    return this.room.owners.connection
  }

  private get countDown(): LessonCountDown {
    return this.room.countDown
  }

  follow(checkNow = false, remindNow = false): void {
    this.attended ||= this.connection.inClass
    this.lesson = this.connection.lesson
    if (remindNow && this.lesson) {
      const { course } = this.lesson
      const key = keyOf(this.lesson)
      this.toldEarly = key
      const question = { title, msg: '您即将上课，是否进入教室' }
      void this.ask(
        key,
        { ...question, confirmButtonText: '进入课堂', cancelButtonText: '取消' },
        (answer, sending) => {
          if (answer === 'confirm') return this.enter(course, sending)
        },
      )
    }
    if (checkNow) void this.checkClass()
    this.stop()
    this.timer = setInterval(() => void this.checkClass(), pause)
    const begins = this.countDown.events.on('over', () => {
      // Once it has begun, the class tells by itself.
      if (this.connection.inClass) return
      if (!this.asked) this.toldLast = ''
      // A computer that has slept notices late: the lesson may be over.
      const isLate = this.lesson && now() - parseTime(this.lesson.book_time) > pause
      if (isLate) void this.checkClass()
      else this.remind()
    })
    const opened = globalThis.tavomiDesktop?.on('open_window', () => void this.openedAgain())
    this.listening = opened ? [begins, opened] : [begins]
  }

  stop(): void {
    clearInterval(this.timer)
    for (const end of this.listening.splice(0)) end()
  }

  /** The student has asked for the window elsewhere, perhaps by "上课": what was answered before counts no more. */
  private async openedAgain(): Promise<void> {
    if (!this.asked) this.toldEarly = this.toldLast = ''
    await this.checkClass(true)
    // Without an answer of the service, too.
    this.remind()
  }

  /** Until a class in a room of the school is over, its page is there for nothing else. */
  private get isInRoom(): boolean {
    return this.connection.isOffline && (this.connection.inClass || !this.attended)
  }

  /** The student is in a class that has begun. */
  private get hasBegun(): boolean {
    return this.connection.inClass && !this.countDown.left
  }

  /**
   * A lesson may have been booked, moved or cancelled since.
   * @param isAskedFor the student wants to go to class, perhaps to another one
   */
  async checkClass(isAskedFor = false): Promise<void> {
    // The timetable knows nothing of it.
    if (this.isInRoom) return this.remind()
    const { connection } = this
    // Once it has begun, the class tells by itself, unless nobody has ended it.
    if (this.hasBegun) {
      if (isAskedFor || !isToCome(connection.lesson!, now())) await this.lookForAnother()
      return
    }
    const reply = await $Ajax.GetClassInfo({ params: {} }).catch(() => undefined)
    const lesson = reply?.study_schedule
    if (!lesson) this.isCancelled(undefined, connection.lesson?.id)
    if (!lesson || this.hasBegun) return
    this.lesson = lesson.id ? (lesson as StudySchedule) : null
    if (!this.attended) connection.take(reply)
    else if (this.connection.inClass) {
      if (this.isCancelled(lesson, connection.lesson?.id)) return this.lessonCancelled()
      connection.followLesson(lesson)
    }
    if (!this.attended || this.connection.inClass) this.countDown.follow()
    this.remind()
  }

  /** The class goes on, whatever the timetable says about it: it may have begun early, or run late. */
  private async lookForAnother(): Promise<void> {
    const reply = await $Ajax.GetClassInfo({ params: {} }).catch(() => undefined)
    const lesson = reply?.study_schedule
    if (!lesson?.id || lesson.id === this.connection.lesson?.id || !this.hasBegun) return
    this.lesson = lesson as StudySchedule
    this.remind()
  }

  /** The page goes on as if it had never been in this class; the open work stays open. */
  private async lessonCancelled(): Promise<void> {
    this.attended = false
    await this.room.endClass()
    this.countDown.stop()
    tellOfCancelled()
  }

  private remind(): void {
    const { lesson, connection } = this
    const key = lesson && classIsOpen(lesson, now()) ? keyOf(lesson) : ''
    // That lesson has been moved, cancelled or left, or it is over.
    if (this.asked && this.asked.key !== key) {
      this.asked.question.abort()
      this.asked = undefined
    }
    if (this.asked || this.leaves || !lesson || !key) return
    if (connection.inClass && (!this.hasBegun || lesson.id === connection.lesson?.id)) return
    const { book_time, course } = lesson
    // The stars of the last lesson are still being counted. The next look comes within a minute.
    if (this.room.lastScene !== 'closed' && parseTime(book_time) - now() >= near) return
    const question = { title, msg: `您即将上《${course.title}》，是否进入教室`, closeVisible: true }
    if (parseTime(book_time) - now() < near) {
      if (this.toldLast === key) return
      this.toldEarly = this.toldLast = key
      const texts = { confirmButtonText: '直接上课', cancelButtonText: '保存工程进入教室' }
      void this.ask(key, { ...question, ...texts }, (answer, sending) => {
        if (answer === 'confirm') return this.enter(course, sending)
        if (answer === 'cancel') return this.saveProject(course, sending)
      })
    } else if (this.toldEarly !== key) {
      this.toldEarly = key
      const texts = { confirmButtonText: '立即进入教室', cancelButtonText: '我知道了，稍后进入' }
      void this.ask(key, { ...question, ...texts }, (answer, sending) => {
        if (answer === 'confirm') return this.saveProject(course, sending)
      })
    }
  }

  /** One question at a time: whoever has not answered yet need not read the same twice. */
  private async ask(
    key: string,
    question: Parameters<typeof answerTo>[0],
    /** Also gets what was on its way when the question came. */
    act: (
      answer: Awaited<ReturnType<typeof answerTo>>,
      sending: Promise<unknown> | undefined,
    ) => Promise<void> | undefined,
  ): Promise<void> {
    const own = { key, question: new AbortController() }
    this.asked = own
    const sending = this.room.owners.work.ide?.sending
    const answer = await answerTo({ ...question, signal: own.question.signal })
    if (this.asked === own) this.asked = undefined
    const acting = act(answer, sending)
    if (!acting) return
    this.leaves = true
    await acting.finally(() => (this.leaves = false))
  }

  private async enter(course: Course, sending?: Promise<unknown>): Promise<void> {
    const { exam, work } = this.room.owners
    // The page of a class in a room of the school is only loaded anew.
    if (!this.isInRoom && !(await exam.mayGo(true))) return
    if (work.ide) await arrives(sending, work.ide)
    // What Python is just sending arrives before.
    const keep = async () => (await saveBeforeLeaving(() => work.keep(), { isLast: true })) !== undefined
    if (!(await (work.ide?.makeRoom() ?? keep()))) return
    leaveUnasked()
    // Only the page's own address names such a class.
    if (this.isInRoom) location.reload()
    else redirectByCourseType(course)
  }

  /** Saves the open work and goes to the class. */
  async saveProject(course: Course, sending?: Promise<unknown>): Promise<void> {
    const { work } = this.room.owners
    const save = () => saveRest(sending, work.ide ?? {}, () => work.save())
    const saved = await saveBeforeLeaving(save, { isShown: work.ide?.coversSaving })
    if (saved !== undefined) await this.enter(course)
  }
}
