import type { Question } from '#common/school/lesson'
import type { Service } from './core/service'
import { teacher } from './lessons/teacher'
import { timetable } from './lessons/timetable'
import { recordOf } from './messaging/conversations'

const account = `t-${teacher.id}`
/** Long enough to look like somebody who has read it. */
const reading = 3000
/** Until the class goes on after a practice or a question that only the teacher can end. */
const practising = 30_000
/** From the end of the lesson's video to the end of the lesson. */
const finishing = 300_000
/** For the student to say how the lesson was. */
const answering = 60_000
/** Kind of the reward for the whole lesson. */
const forLesson = 6

const pause = (milliseconds: number) => new Promise(done => setTimeout(done, milliseconds))

/** Somebody to teach when no test does: greets, begins the lesson at its time, shows its video and leads on. */
export function startTeacher({ control, origin }: Service): void {
  const { grantStars, homework, lessons, liveClass, messaging } = control.areas
  const greeted = new Set<number>()

  const command = (student: number, record: object) =>
    messaging.command(account, `u-${student}`, { ...record, sequenceNumber: control.now() })

  const lessonOf = (student: number) =>
    timetable(
      lessons.tables.lessons.filter(lesson => lesson.student === student),
      control.now(),
    ).current

  liveClass.onJoin = student => {
    const current = lessonOf(student)
    // A page that is loaded anew joins again.
    if (!current || greeted.has(current.id)) return
    greeted.add(current.id)
    messaging.write(account, `u-${student}`, '你好，我是小鹿老师[微笑] 有问题就在这里告诉我哦！')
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
  /**
   * The class ends when the student has had time to finish and publish the work: first the questions about the lesson,
   * then the stars, then the goodbye.
   */
  const ending = new Set<number>()
  async function endLesson(student: number): Promise<void> {
    const lesson = lessonOf(student)
    if (!lesson || ending.has(lesson.id)) return
    ending.add(lesson.id)
    await pause(finishing)
    command(student, { type: 'QUESTION_NAIRE' })
    await pause(answering)
    grantStars(student, lesson.course, forLesson)
    await pause(reading)
    lessons.finish(student)
    command(student, { type: 'CLASS_OVER' })
  }

  const asked = new Map<number, number>()
  const patience = new Map<number, ReturnType<typeof setTimeout>>()
  const finished = new Set<number>()
  liveClass.onVideo = (student, { questionId, end }) => {
    if (end) void endLesson(student)
    const course = lessons.course(lessonOf(student)?.course ?? 0)
    if (end && course?.python_sample_pythons && !finished.has(student)) {
      finished.add(student)
      const task = homework.tables.tasks.find(candidate => candidate.course === course.id)
      const record = { type: 'SAMPLES', workType: 'afterHomeWork', id: task?.id, name: task?.name }
      if (task) setTimeout(() => command(student, record), reading)
    }
    if (!questionId || asked.get(student) === questionId) return
    asked.set(student, questionId)
    const record = wayOn[course?.questions?.find(({ id }) => id === questionId)?.type ?? '']
    if (record)
      patience.set(
        student,
        setTimeout(() => command(student, record), practising),
      )
  }

  messaging.onMessage = ({ from, to, elements }) => {
    if (to !== account || recordOf(elements[0]).type !== 'HOMEWORK') return
    const { workType } = recordOf(elements[0]) as { workType?: string }
    const student = Number(from.slice(2))
    clearTimeout(patience.get(student))
    setTimeout(() => command(student, { type: 'CHECK_WORK', value: 3, workType }), reading)
  }
}
