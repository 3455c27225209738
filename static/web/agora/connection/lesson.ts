import type {
  CourseSample,
  LessonVideo,
  PausePoint,
  Question,
  StudySchedule,
  Teacher,
} from '#common/school/lesson'
import type { ClassStudent, ClassTeacher } from '#common/school/second-class'
import type { Student } from '#common/school/student'
import { format } from '#common/time-text'

/** The lesson as this page reads it. */
export interface Lesson {
  /** Number in the timetable. */
  id: number
  classId: number | string
  courseId: number
  /** An empty text for a course of another kind. */
  kind: 'scratch' | 'rovik' | 'python' | 'thirdParty' | ''
  title: string
  videos: LessonVideo[]
  questions: Question[]
  samples: CourseSample[]
}

export const noLesson: Lesson = {
  id: 0,
  classId: '',
  courseId: 0,
  kind: '',
  title: '',
  videos: [],
  questions: [],
  samples: [],
}

/** Courses by type and classification, as this classroom counts them. */
const courseKinds: Record<string, Lesson['kind']> = {
  '10 101': 'scratch',
  '10 102': 'rovik',
  '12': 'python',
  '13': 'thirdParty',
}

export function lessonOf(schedule: StudySchedule): Lesson {
  const { id, type, classification, title, videos, questions, samples } = schedule.course
  return {
    id: schedule.id,
    classId: schedule.class_id ?? '',
    courseId: id,
    kind: courseKinds[type === 10 ? `${type} ${classification}` : String(type)] ?? '',
    title,
    videos: videos ?? [],
    questions: questions ?? [],
    samples: samples ?? [],
  }
}

export function questionOf({ questions }: Lesson, question: unknown): Question | undefined {
  return questions.find(({ id }) => String(id) === String(question))
}

/** Where a film stops: only for questions that the lesson has. */
export function stopsOf({ questions }: Lesson, film: LessonVideo | null): PausePoint[] {
  return film?.pauses?.filter(({ question_id }) => questions.some(({ id }) => id === question_id)) ?? []
}

/** The booked start in the computer's own time, as the whole page reads it. */
export const startTimeOf = ({ book_time }: Pick<StudySchedule, 'book_time'>): string =>
  format(book_time, 'yyyy-MM-dd hh:mm:ss')

export function studentRecord({ id, name, nickname, mobile, avatar_url }: Partial<Student>): ClassStudent {
  return {
    id: `u-${id}`,
    name: name || nickname || '',
    mobile: mobile ?? '',
    shareId: `u-s-${id}`,
    platform: 1,
    avatar: avatar_url ?? '',
    star: 0,
    onlineStatus: true,
  }
}

export function teacherRecord(teacher?: Partial<Teacher> | null): ClassTeacher {
  return {
    id: `t-${teacher?.id}`,
    shareId: `t-s-${teacher?.id}`,
    name: teacher?.name ?? '',
    phone: teacher?.mobile ?? '',
    avatar: teacher?.avatar_url ?? '',
  }
}
