/** The final exam of a level: its paper, and what is handed in. Spelled so by the service. */

export interface RichText {
  type: string
  value: string
}

interface ExamText {
  rich_text: RichText[]
  /** File names of pictures. */
  img?: string[]
}

export interface ExamQuestion {
  /** Shown before the question; its answer names it. */
  sort_num: number
  type: 'danxuan' | 'duoxuan'
  title: ExamText
  options: ExamText[]
  /** Places of the right options, from 0. */
  answer: number[]
}

export interface ExamItem {
  seq_num: number
  correct_answer: number[]
  answer: number[]
  /** 1: one option is right, 2: several may be. */
  type: number
}

export interface ExamForm {
  study_schedule_id: number
  items: ExamItem[]
}
