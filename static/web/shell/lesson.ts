/** A course as the service describes it; what else it holds belongs to the pages that read it. */
export interface Course {
  id: number
  title: string
  type?: number
  classification?: number
  trial?: boolean
  cover_url?: string
  questions?: {
    id: number
    location?: string
    type?: string
    /** Shown at the question's mark on the lesson's video. */
    tip?: { pic_url?: string }
  }[]
  samples?: unknown[]
  python_sample_pythons?: unknown[]
  homeworks?: unknown[]
  videos?: LessonVideo[]
}

export interface LessonVideo {
  id: number
  /** The lesson itself, or what to see before it. */
  type: 'MAIN' | 'PREVIEW'
  name?: string
}

/** One booked lesson. */
export interface StudySchedule {
  id: number
  book_time: string
  attend_time?: string | null
  course: Course
  course_id: number
  teacher?: { id: number; name: string; avatar_url?: string }
  teacher_id?: number
  class_id?: number
  user_homeworks?: unknown[]
  /** Seconds of recess left. */
  remain_rest_duration?: number
  /** The lesson runs in the other live classroom. */
  tim_rtc_sdk?: unknown
}

export interface ClassInfo {
  /** Empty while no lesson is near. */
  study_schedule: StudySchedule | Partial<StudySchedule>
  users?: Student[]
  room_id?: number
}

export interface Student {
  id: number
  name?: string
  nickname?: string
  mobile?: string
  avatar_url?: string
  /** `device_info` is what the last device check has found. */
  fixture?: { device_info?: Record<string, unknown> }
}
