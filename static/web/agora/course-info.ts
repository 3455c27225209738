import type { ClassInfo } from '#common/school/class-info'
import type {
  CourseHomework,
  CourseSample,
  LessonVideo,
  Question,
  StudySchedule,
  Teacher,
} from '#common/school/lesson'
import type { Student } from '#common/school/student'
import type { AgoraStudent } from './agora-class'

/** The lesson as this page reads it. */
export interface CourseInfo {
  /** An empty text for a course of another kind. */
  type: 'scratch' | 'rovik' | 'python' | 'thirdParty' | ''
  class_id: number | string
  study_schedule_id: number
  course_id: number
  video: LessonVideo[]
  question: Question[]
  files: CourseSample[]
  homework: CourseHomework[]
  /** Title of the course. */
  others: string
}

/** Courses by type and classification, as this classroom counts them. */
const courseKinds: Record<string, CourseInfo['type']> = {
  '10 101': 'scratch',
  '10 102': 'rovik',
  '12': 'python',
  '13': 'thirdParty',
}

export function createCourseInfo(schedule: StudySchedule): CourseInfo {
  const { id, type, classification, title, videos, questions, samples, homeworks } = schedule.course
  return {
    type: courseKinds[type === 10 ? `${type} ${classification}` : String(type)] ?? '',
    class_id: schedule.class_id ?? '',
    study_schedule_id: schedule.id,
    course_id: id,
    video: videos ?? [],
    question: questions ?? [],
    files: samples ?? [],
    homework: homeworks ?? [],
    others: title,
  }
}

/** The booked start without its zone: the whole page reads it as local time. */
export function startTimeOf({ book_time }: Pick<StudySchedule, 'book_time'>): string {
  return book_time.slice(0, 19).replace('T', ' ')
}

export function studentRecord({ id, name, nickname, mobile, avatar_url }: Student): AgoraStudent {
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

export function createTeacherAndStudents(teacher: Teacher | undefined, { users = [] }: ClassInfo) {
  return {
    teacher: {
      id: `t-${teacher?.id}`,
      shareId: `t-s-${teacher?.id}`,
      name: teacher?.name ?? '',
      phone: teacher?.mobile ?? '',
      avatar: teacher?.avatar_url ?? '',
    },
    students: users.map(studentRecord),
  }
}
