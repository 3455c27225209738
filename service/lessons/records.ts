import type { Course } from '#common/school/lesson'

export const minute = 60_000
export const hour = 60 * minute
export const day = 24 * hour

export interface Series {
  id: number
  title: string
  subtitle: string
  /** Start in milliseconds; none: not planned yet. */
  start?: number
  map: string
  cover: string
  order: number
  courses: number[]
  /** Students who have bought it. */
  owners: number[]
}

export interface Lesson {
  id: number
  student: number
  series: number
  course: number
  /** Booked start in milliseconds. */
  start: number
  attended?: number
  finished?: number
  /** When the break ends that the teacher has given. */
  restUntil?: number
  status: number
  /** Taught in the second live classroom. */
  tim_rtc_sdk?: boolean
  /** Taught in a room of the school. */
  offline?: boolean
  /** Booked for whoever has just started the application. */
  walkIn?: boolean
}

/** The students of a series are one class. */
export const classIdOf = ({ series }: Pick<Lesson, 'series'>): number => series * 10

export interface SeriesPackage {
  id: number
  title: string
  desc: string
  cover_url: string
  age_range: string
  periods: number
  original_value: number
  q_introduction_url: string
  q_outline_url: string
}

export interface LessonTables {
  series: Series[]
  courses: Course[]
  lessons: Lesson[]
  /** Pictures to look at after the lesson, by course. */
  slides?: Record<number, string[]>
  packages: SeriesPackage[]
  /** Students who have asked for a trial lesson. */
  trials: number[]
  nextId: number
}
