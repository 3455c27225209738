import { type Course, StudyStatus } from '#common/school/lesson'
import { firstTasks } from '../homework/first-tasks'
import type { Task } from '../homework/records'
import { walkLesson } from './block-lessons/walk'
import { plainCourse } from './first-lessons'
import { withQuestions, withRobotTask } from './lesson-questions'
import { asPythonLesson, pythonHomework } from './python-lesson'
import type { Lesson, LessonTables } from './records'

export interface WalkInKind {
  /** A course of its own: nothing of an earlier lesson is left in its class. */
  course(id: number): Course
  tim_rtc_sdk?: boolean
  homework?: Omit<Task, 'id' | 'course'>
}

const [walkHome] = firstTasks()
const blocks = (id: number) =>
  withQuestions(plainCourse(id, walkLesson.title, { type: 10, classification: 101 }), walkLesson)

/** The lessons that can be had at once, by the names that people use for them. */
export const walkInKinds: Record<string, WalkInKind> = {
  blocks: { course: blocks, homework: walkHome },
  python: {
    course: id => asPythonLesson(plainCourse(id, '帮小猫走迷宫', { type: 12 })),
    homework: pythonHomework,
  },
  robot: {
    course: id => withRobotTask(plainCourse(id, '认识小飞', { type: 10, classification: 102 })),
  },
  second: { course: blocks, homework: walkHome, tim_rtc_sdk: true },
}

/** Books a lesson that begins soon, in the place of one that is still open. */
export function bookWalkIn(
  tables: LessonTables,
  student: number,
  { course, tim_rtc_sdk }: WalkInKind,
  now: number,
  startsIn: number,
): Lesson {
  const own = course(tables.nextId++)
  tables.courses.push(own)
  const isLeft = (lesson: Lesson) => lesson.student === student && lesson.walkIn && !lesson.finished
  tables.lessons = tables.lessons.filter(lesson => !isLeft(lesson))
  // After midnight it would not be today's.
  const lastSecond = new Date(now).setHours(23, 59, 59, 0)
  const lesson: Lesson = {
    id: tables.nextId++,
    student,
    series: tables.nextId++,
    course: own.id,
    start: Math.min(now + startsIn, lastSecond),
    status: StudyStatus.booked,
    walkIn: true,
    ...(tim_rtc_sdk && { tim_rtc_sdk }),
  }
  tables.lessons.push(lesson)
  return lesson
}
