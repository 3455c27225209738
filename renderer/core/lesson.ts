import type { CourseType } from './course-kind'

/** The status of a booked lesson. */
export const StudyStatus = {
  normal: 1,
  noPerfect: 2,
  softwareProblem: 3,
  absentee: 4,
  canNotUnderstand: 5,
  leave: 6,
  /** Booked, and may still be left. */
  booked: 10,
} as const

export interface LessonVideo {
  id: number
  type: string
  video_url?: string
}

export interface Course extends CourseType {
  title: string
  cover_url?: string
  homeworks?: unknown[]
  videos?: LessonVideo[]
}

/** One booked lesson, as the service sends it. */
export interface StudySchedule {
  id: number
  course_id: number
  book_time?: string | null
  attend_time?: string | null
  finish_time?: string | null
  status: number
  user_course_report?: { id: number } | null
  course: Course
}

/** A lesson in the list of a bought series. */
export interface SeriesLesson {
  course_id: number
  course_title: string
  book_time?: string | null
  order_num: number | string
}

export interface BoughtSeries {
  series_id: number
  series_title: string
  title: string
  start_time?: string | null
  end?: string | null
  nav_url?: string
  order_num: number
  q_not_show?: boolean
  q_cover_url?: string
  course: SeriesLesson[]
}
