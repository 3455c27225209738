import { type Course, type FunLesson, StudyStatus } from '#common/school/lesson'
import type { Student } from '#common/school/student'
import { coverAddress } from '../media/covers'
import { funLessons } from './fun-lessons'
import { type Lesson, type LessonTables, minute, type Series } from './records'
import { isGivenUp, settle, type Timetable, timetable } from './timetable'
import { bookWalkIn, type WalkInKind } from './walk-in'

export interface BookedLesson extends Partial<Omit<Lesson, 'student' | 'start'>> {
  /** Start, in milliseconds from the service's present time. */
  startsIn: number
  title?: string
  /** Overrides of the course record. */
  courseFields?: Partial<Course>
  /** Addresses of the pictures to look at after the lesson. */
  slides?: string[]
}

/** What tests do to the timetable. */
export interface LessonControl {
  tables: LessonTables
  /** Replaces the student's series and lessons by one bought series with these lessons, in this order. */
  set(student: number, lessons: BookedLesson[], series?: Partial<Series>): Lesson[]
  /** Books a lesson that begins soon and comes before the student's others. */
  walkIn(student: number, kind: WalkInKind): Lesson
  /** Milliseconds until it begins: time enough to sign in. */
  signingIn: number
  /** The student's lessons as they stand now. */
  of(student: number): Lesson[]
  /** @param offline of the lessons in a room of the school, which the other one leaves out */
  timetable(student: number, offline?: boolean): Timetable
  /** The recorded lessons that everybody may take. */
  funLessons: FunLesson[]
  /** The others in every class. */
  classmates: Student[]
  /** The teacher has ended the lesson that the student is in. */
  finish(student: number): void
  lesson(id: number): Lesson | undefined
  course(id: number): Course | undefined
}

export function lessonControl(tables: LessonTables, now: () => number, changed: () => void): LessonControl {
  const control: LessonControl = {
    tables,
    set(student, booked, series) {
      const id = tables.nextId++
      const lessons = booked.map(
        ({ startsIn, title, courseFields, slides = [], ...fields }, index): Lesson => {
          const course: Course = {
            id: tables.nextId++,
            title: title ?? `第${index + 1}课`,
            cover_url: coverAddress('course', index, courseFields?.title ?? title ?? ''),
            type: 10,
            classification: 101,
            videos: [],
            homeworks: [],
            questions: [],
            samples: [],
            ...courseFields,
          }
          tables.courses.push(course)
          tables.slides = { ...tables.slides, [course.id]: slides }
          return {
            id: tables.nextId++,
            student,
            series: id,
            course: course.id,
            start: now() + startsIn,
            status: StudyStatus.booked,
            ...fields,
          }
        },
      )
      tables.lessons = [...tables.lessons.filter(lesson => lesson.student !== student), ...lessons]
      for (const bought of tables.series) bought.owners = bought.owners.filter(owner => owner !== student)
      tables.series.push({
        id,
        title: '图形编程启蒙',
        subtitle: 'L1',
        start: Math.min(now(), ...lessons.map(({ start }) => start)),
        map: '',
        cover: '/lessons/pictures/series-1.svg',
        order: id,
        courses: lessons.map(({ course }) => course),
        owners: [student],
        ...series,
      })
      changed()
      return lessons
    },
    signingIn: 3 * minute,
    walkIn(student, kind) {
      const lesson = bookWalkIn(tables, student, kind, now(), control.signingIn)
      changed()
      return lesson
    },
    of(student) {
      tables.lessons = tables.lessons.filter(lesson => !isGivenUp(lesson, now()))
      const own = tables.lessons.filter(lesson => lesson.student === student)
      settle(own, now())
      return own
    },
    timetable: (student, offline = false) =>
      timetable(
        control.of(student).filter(lesson => Boolean(lesson.offline) === offline),
        now(),
      ),
    funLessons,
    classmates: [
      { id: 2001, nickname: '小雨' },
      { id: 2002, nickname: '豆豆' },
      { id: 2003, nickname: '乐乐' },
    ],
    finish(student) {
      const { current } = control.timetable(student)
      if (!current) return
      Object.assign(current, {
        attended: current.attended ?? now(),
        finished: now(),
        status: StudyStatus.normal,
      })
      changed()
    },
    lesson: id => tables.lessons.find(lesson => lesson.id === id),
    course: id => tables.courses.find(course => course.id === id),
  }
  return control
}
