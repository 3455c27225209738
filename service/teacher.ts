import type { Question } from '#common/school/lesson'
import type { Service } from './core/service'
import { lastPythonTask, leftToDo } from './lesson-tasks'
import type { LessonControl } from './lessons/control'
import { type Lesson, minute } from './lessons/records'
import { teacher } from './lessons/teacher-profile'
import { recordOf } from './messaging/conversations'

export const account = `t-${teacher.id}`
export const greeting = '你好，我是小鹿老师[微笑] 有问题就在这里告诉我哦！'
/** Kinds of rewards: for a task, and for the whole lesson. */
export const forTask = 3
export const forLesson = 6

const pauses = {
  /** Long enough to look like somebody who has read it. */
  reading: 3000,
  /** Until the class goes on after a practice or a question that only the teacher can end. */
  practising: 30_000,
  /** The longest time from the end of the lesson's video to the end of the lesson: the student finishes what is left. */
  finishing: 300_000,
  /** For the student to say how the lesson was. */
  answering: 60_000,
}
export type Pauses = typeof pauses

/** @param pace 2: the teacher waits half as long */
export function pausesAt(pace: number): Pauses {
  return Object.fromEntries(Object.entries(pauses).map(([name, time]) => [name, time / pace])) as Pauses
}

const lengthText = (milliseconds: number) =>
  milliseconds < 2 * minute
    ? ` ${Math.round(milliseconds / 1000)} 秒`
    : ` ${Math.floor(milliseconds / minute)} 分钟`

export const pause = (milliseconds: number) => new Promise(done => setTimeout(done, milliseconds))

/** The lessons that students have entered. One that takes long ends by itself, and the next one is the current then. */
export function enteredLessons(lessons: LessonControl) {
  const entered = new Map<number, number>()
  const of = (student: number) => lessons.lesson(entered.get(student) ?? 0)
  return {
    of,
    /** @param isHere tells a lesson by its room: a page that comes again may still be in the one before */
    enter(student: number, isHere: (lesson: Lesson) => boolean): Lesson | undefined {
      const { current } = lessons.timetable(student)
      if (current && isHere(current)) entered.set(student, current.id)
      return of(student)
    },
    /** Waits, and tells whether the lesson is still on: another one may have been booked in its place. */
    async isOnAfter(milliseconds: number, { id, student }: Lesson): Promise<boolean> {
      await pause(milliseconds)
      return of(student)?.id === id
    },
    finish({ id, student }: Lesson): void {
      if (lessons.timetable(student).current?.id === id) lessons.finish(student)
    },
  }
}

/** Somebody to teach when no test does: greets, begins the lesson at its time, shows its video and leads on. */
export function startTeacher(
  { control, origin }: Service,
  { reading, practising, finishing, answering } = pauses,
): void {
  const { grantStars, lessons, liveClass, messaging } = control.areas
  const greeted = new Set<number>()

  const command = (student: number, record: object) =>
    messaging.command(account, `u-${student}`, { ...record, sequenceNumber: control.now() })

  const entered = enteredLessons(lessons)

  liveClass.onJoin = (student, room) => {
    const current = entered.enter(student, ({ course }) => course === room)
    // A page that is loaded anew joins again.
    if (!current || current.tim_rtc_sdk || greeted.has(current.id)) return
    greeted.add(current.id)
    messaging.write(account, `u-${student}`, greeting)
    const left = Math.max(0, current.start - control.now())
    if (left) setTimeout(() => command(student, { type: 'CLASS_BEGIN' }), left)
    const video = lessons.course(current.course)?.videos?.find(({ type }) => type === 'MAIN')
    if (!video) return
    const cover_url = video.cover_url && origin + video.cover_url
    setTimeout(() => command(student, { ...video, cover_url, type: 'VIDEO' }), left + reading)
  }

  /** What the teacher ends, when the student has had time for it. */
  const wayOn: Partial<Record<NonNullable<Question['type']>, object>> = {
    DONGSHOU: { type: 'CONTINUE_CLASS', status: true },
    ZHUGUAN: { type: 'CONTINUE_CLASS', status: true },
  }
  const ending = new Set<number>()
  /** First what Python lessons give to do, then the questions about the lesson, the stars and the goodbye. */
  async function endLesson(student: number): Promise<void> {
    const lesson = entered.of(student)
    if (!lesson || ending.has(lesson.id)) return
    ending.add(lesson.id)
    const task = lastPythonTask(control.areas, lesson)
    if (task) {
      await pause(reading)
      command(student, { type: 'SAMPLES', workType: 'afterHomeWork', id: task.id, name: task.name })
    }
    const left = leftToDo(control.areas, lesson)
    messaging.write(
      account,
      `u-${student}`,
      left
        ? `视频看完啦！还有${lengthText(finishing)}：${left}。`
        : `今天的任务都完成啦！再过${lengthText(practising)}就下课。`,
    )
    for (let waited = 0; waited < finishing; waited += reading) {
      if (!leftToDo(control.areas, lesson)) {
        await pause(practising)
        break
      }
      await pause(reading)
    }
    if (!(await entered.isOnAfter(0, lesson))) return
    command(student, { type: 'QUESTION_NAIRE' })
    if (!(await entered.isOnAfter(answering, lesson))) return
    grantStars(student, lesson.course, forLesson)
    if (!(await entered.isOnAfter(reading, lesson))) return
    entered.finish(lesson)
    command(student, { type: 'CLASS_OVER' })
  }

  const asked = new Map<number, number>()
  const patience = new Map<number, ReturnType<typeof setTimeout>>()
  liveClass.onVideo = (student, { questionId, end }) => {
    if (end) void endLesson(student)
    if (!questionId || asked.get(student) === questionId) return
    asked.set(student, questionId)
    const course = lessons.course(entered.of(student)?.course ?? 0)
    const question = course?.questions?.find(({ id }) => id === questionId)
    // The page shows nothing of it.
    if (question?.type === 'ZHUGUAN' && question.content?.question)
      messaging.write(account, `u-${student}`, question.content.question)
    const record = wayOn[question?.type ?? '']
    if (record)
      patience.set(
        student,
        setTimeout(() => command(student, record), practising),
      )
  }

  liveClass.onHand = (student, lower) =>
    setTimeout(() => {
      messaging.write(account, `u-${student}`, '我看到你举手啦！想说什么，就在这里告诉我吧。')
      lower()
    }, reading)

  const seen = new Set<string>()
  messaging.onMessage(({ from, to, elements }) => {
    if (to !== account || recordOf(elements[0]).type !== 'HOMEWORK') return
    const { workType, project_url } = recordOf(elements[0]) as { workType?: string; project_url?: string }
    const student = Number(from.slice(2))
    const lesson = entered.of(student)
    // A page that hears nothing on a poor line sends the same work again.
    if (!lesson || (project_url && seen.has(project_url))) return
    if (project_url) seen.add(project_url)
    clearTimeout(patience.get(student))
    setTimeout(() => {
      // A homework has its stars from the mark. That comes later: the page saves the work once more when it passes.
      const value = workType === 'afterHomeWork' ? 0 : grantStars(student, lesson.course, forTask)
      command(student, { type: 'CHECK_WORK', value, workType })
    }, reading)
  })
}
