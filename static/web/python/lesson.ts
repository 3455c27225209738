import { shallowRef } from 'vue'
import type { HomeworkInfo } from '#common/school/class-socket'
import type { CourseHomework } from '#common/school/lesson'

/** The class around the editor, as far as its works need it. */
export interface PythonLesson {
  readonly inClass: boolean
  /** It works on its tasks, or on what is to be done after it. */
  readonly pythonMode: 'classRoom' | 'afterClass' | ''
  readonly homeWorkId: number | string
  /** What is to be done after the class. */
  readonly homeworks: readonly CourseHomework[]
  /** The student may hand in the task. */
  readonly hasTask: boolean
  /** Name of the project that the open task begins with. */
  readonly sampleName: string | undefined
  /** Furthest second of the lesson's film that the student has reached. */
  readonly filmSecond: number | undefined
  setPythonMode(state: { mode: PythonLesson['pythonMode'] }): void
  /** The student has won stars: shows where they are counted. */
  showStars(): void
  /** They leave this element for there. */
  countStars(stars: number, from: Element | null): void
  /** Tells the teacher, as often as it takes. */
  report(record: { type: string; [field: string]: unknown }): Promise<void>
  /** An upload of the open task begins. What it hands back tells the teacher how far that is. */
  followUpload(): (status: HomeworkInfo['status']) => Promise<void>
}

/** Handed over by the page of a class; the editor by itself has none. */
export const pythonLesson = shallowRef<PythonLesson | null>(null)
