/** What students are asked about a lesson, and what they say. Spelled so by the service. */

export interface FeedbackQuestion {
  id: number
  title: string
  /** Place among the questions. */
  seq_num: number
  stars: { star_num: number; desc: string; tags?: string[] | null }[]
}

export interface FeedbackForm {
  teacher_id: number
  course_id: number
  items: { id: number; stars: number; desc: string; tags: string[] }[]
  remark: string
}
