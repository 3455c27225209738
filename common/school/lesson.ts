/** Lessons and what belongs to them. Fields and texts are spelled so by the service. */

import type { HomeworkCorrection } from './after-class'
import type { SavedWork } from './work'

/** The status of a booked lesson. The service knows the numbers; the names are ours. */
export const StudyStatus = {
  normal: 1,
  imperfect: 2,
  softwareProblem: 3,
  absentee: 4,
  canNotUnderstand: 5,
  leave: 6,
  /** Booked, and may still be left. */
  booked: 10,
} as const

export interface LessonVideo {
  id: number
  /** The lesson itself, or what to see before it. */
  type: 'MAIN' | 'PREVIEW'
  name?: string
  /** Without it, the address is asked for by the id. */
  video_url?: string
  video_hls?: string
  /** The film as a single file, for the second live classroom. */
  resource_url?: string
  course_id?: number
  cover_url?: string
  pauses?: PausePoint[]
  /** Place among the lesson's videos. */
  order_num?: number
  /** JSON text; `isFlash` marks an exercise page of the older kind. */
  ext?: string
}

/** Where a lesson's video stops, mostly for a question. */
export interface PausePoint {
  /** In seconds, or as minutes and seconds: "01:30". */
  pause_time: number | string
  question_id?: number
  /** The class has gone past it. */
  flag?: boolean
  /** The student goes on with the open project. Spelled so by the service. */
  donot_load_project?: boolean
}

/** A question of a lesson. Which of the fields it has depends on its type. */
export interface Question {
  id: number
  course_id?: number
  /** "VIDEO": at a pause point; "MAIN": when the teacher asks it. */
  location?: string
  type?: string
  /** Seconds to answer in; 0 or none: as long as it takes. */
  time_limit?: number
  /** Address of the exercise page of an interactive lesson. */
  file_url?: string
  content?: {
    /** Markup; each "___" is a gap to fill in. */
    question?: string
    sample_id?: number
    /** As at a pause point. */
    donot_load_project?: boolean
  }
  /** Picture of the task; also shown at the question's mark on the lesson's video. */
  tip?: { pic_url?: string }
  answer?: {
    options?: { pic_url?: string; video_url?: string }[]
    /** Places of the right options, or the right texts of the gaps. */
    choices?: { which?: number; text?: string | number }[]
    matching?: { main: { pic_url?: string }; sub: { pic_url?: string } }[]
    /** Played after a wrong answer. */
    tip_voice?: string
  }
}

/** A project that a task of a block lesson begins with. */
export interface CourseSample {
  id: number
  name?: string
  project_url?: string
  operation_guide?: string
  intro?: string
  mini_window?: boolean
}

/** A task of a Python lesson, with the project that it begins with. */
export interface PythonSample {
  id: number
  name: string
  project_url: string
  /** Only whole projects have one; the others are single files. */
  project_file_name?: string
  /** What is to be done, page by page. */
  subs?: { text_text?: string; pic_text?: string }[]
}

/** A chapter of a Python lesson's table of contents. */
export interface PythonChapter {
  name: string
  subs: {
    name: string
    /** Second of the lesson's video at which it is reached. */
    relation_video_time: number
  }[]
}

/** What is to be done after a lesson. */
export interface CourseHomework {
  id: number
  name?: string
  /** The project that it begins with. */
  scratch_url?: string
  cover_url?: string
  /** Explains the homework; the student watches it first. */
  video_url?: string
}

export interface Course {
  id: number
  title: string
  /**
   * 10 with `classification` 101 is a block course, with 102 a robot course; 12 is a Python course, 11 one with
   * exercise pages.
   */
  type?: number
  classification?: number
  trial?: boolean
  cover_url?: string
  videos?: LessonVideo[] | null
  questions?: Question[] | null
  samples?: CourseSample[] | null
  python_sample_pythons?: PythonSample[]
  python_directorys?: PythonChapter[]
  homeworks?: CourseHomework[] | null
}

export interface Teacher {
  id: number
  name: string
  mobile?: string
  avatar_url?: string
}

/** One booked lesson. */
export interface StudySchedule {
  id: number
  course_id: number
  book_time: string
  attend_time?: string | null
  finish_time?: string | null
  status: number
  user_course_report?: { id: number } | null
  course: Course
  teacher?: Teacher
  teacher_id?: number
  class_id?: number
  /** What the student has saved for the course's homeworks, oldest first. */
  user_homeworks?: SavedWork[] | null
  user_homework_corrections?: HomeworkCorrection[] | null
  /** Seconds of recess left. */
  remain_rest_duration?: number
  /** The lesson runs in the other live classroom. */
  tim_rtc_sdk?: unknown
}

/** A recorded lesson for everybody, with a project to begin with. */
export interface FunLesson {
  id: number
  title: string
  cover_url: string
  videos?: (Pick<LessonVideo, 'id' | 'name' | 'cover_url' | 'pauses'> & { type?: string })[] | null
  projects?: { scratch_url?: string }[]
}
