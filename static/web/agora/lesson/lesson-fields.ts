import type { LessonVideo, Question } from '#common/school/lesson'
import type Player from './Player.vue'
import type Questions from './Questions.vue'

/** What the page knows of the lesson's video, its questions and the stars. The names are ours. */
export interface LessonFields {
  /** The page has taken over how the lesson stands. */
  lesson_is_back: boolean
  /** The last video that the teacher has sent. */
  current_course_video: LessonVideo | null
  /** It is loaded. */
  course_video_incoming: boolean
  /** The player can be seen. */
  course_video_display: boolean
  /** Where a video goes on that was interrupted. The player empties it. */
  default_course_video: { current: number | null; farthest: number | null; next_question_id: number | string }
  /** When the last report of the video's place has left, in milliseconds. */
  progress_time: number

  /** A question is open, perhaps put aside. */
  doing_exercise: boolean
  current_question: Question | null
  /** The task is put aside: the student works on it. */
  question_aside: boolean
  /** The film that explains the chosen opinion; empty while none is shown. */
  explanation_url: string
  /** The student works on a task in the IDE. */
  is_manipulation: boolean
  /** The student is about to hand in; with a picture of the work, when there is one. */
  uploadFilesCover: boolean
  upload_picture: string

  star_display: boolean
  /** Stars of the reward that is shown. */
  prize_star_count: number
  star_timer: ReturnType<typeof setTimeout> | undefined
  /** The count includes what the student had before the page was loaded. */
  knows_stars: boolean
  /** Of the count, those that this computer has kept from before. */
  kept_stars: number
  /** Won, and still on their way to the count. */
  coming_stars: number
  /** Who gets stars just now. */
  miyou_star_received_list: string[]

  rest_cover: boolean
  rest_time: string
  rest_timer: ReturnType<typeof setTimeout> | undefined
}

export function newLessonFields(): LessonFields {
  return {
    lesson_is_back: false,
    current_course_video: null,
    course_video_incoming: false,
    course_video_display: true,
    default_course_video: { current: null, farthest: null, next_question_id: '' },
    progress_time: 0,
    doing_exercise: false,
    current_question: null,
    question_aside: false,
    explanation_url: '',
    is_manipulation: false,
    uploadFilesCover: false,
    upload_picture: '',
    star_display: false,
    prize_star_count: 1,
    star_timer: undefined,
    knows_stars: false,
    kept_stars: 0,
    coming_stars: 0,
    miyou_star_received_list: [],
    rest_cover: false,
    rest_time: '00:00',
    rest_timer: undefined,
  }
}

export interface LessonWidgets {
  player?: InstanceType<typeof Player>
  questions?: InstanceType<typeof Questions>
}
