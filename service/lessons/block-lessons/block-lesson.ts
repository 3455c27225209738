import type { KnowledgePoint } from '#common/school/after-class'
import type { Question } from '#common/school/lesson'
import type { SampleProject } from '../sample-project'

/** A question of the lesson's film, and the second at which the film stops for it. */
export type FilmQuestion = readonly [second: number, question: Omit<Question, 'id'>]

export interface BlockTask {
  name: string
  /** The last part of the address of what it begins with. */
  file: string
  project: SampleProject
}

export interface BlockHomework extends BlockTask {
  /** What is to be done, in lines without blanks: a picture shows them. */
  steps: readonly string[]
  /** What the teacher says of it: a praise, and what to try next. */
  remark: readonly [praise: string, idea: string]
}

/** One lesson of the block IDE, with all that it gives to do. */
export interface BlockLesson {
  title: string
  subtitle: string
  /** Blocks that it brings, without a blank: a picture names them. */
  blocks: string
  /** None: a page of exercises takes their place. */
  questions?: readonly FilmQuestion[]
  /** What the film's free question is about. */
  task?: BlockTask & { guide: string }
  homeworks: readonly [BlockHomework, BlockHomework]
  /** What the report says of it. */
  skills: readonly KnowledgePoint[]
}
