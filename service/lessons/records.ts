export const hour = 3_600_000
export const day = 24 * hour

export interface LessonVideo {
  id: number
  type: 'MAIN' | 'PREVIEW'
  name: string
  /** Without it, clients ask for the address by the id. */
  video_url?: string
  video_hls?: string
  cover_url?: string
}

export interface Course {
  id: number
  title: string
  cover_url: string
  /** 10 with `classification` 101 is a block course, with 102 a robot course; 12 is a Python course. */
  type: number
  classification: number
  videos: LessonVideo[]
  homeworks?: unknown[]
  questions: unknown[]
  samples: unknown[]
}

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
  status: number
  report?: { id: number }
}

export const lessonStatus = { normal: 1, absent: 4, leave: 6, booked: 10 } as const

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
  packages: SeriesPackage[]
  /** Students who have asked for a trial lesson. */
  trials: number[]
  nextId: number
}
