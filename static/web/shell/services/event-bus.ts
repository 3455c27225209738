import { Emitter } from '#common/emitter'
import type { PythonSample } from '#common/school/lesson'

/** Events between the parts of the class client. Each part adds its own by declaration merging. */
export interface ClassEvents {
  /** The lesson begins; `begin` runs when the student has confirmed it. */
  beginClassTips: [begin?: () => void]
  /** The same for a student who works outside class. */
  lessonBegins: []
  /** The student has won reward stars, which fly from this element to the counter; `done` runs when they are there. */
  integralsChange: [stars: number, from: Element | null, done?: () => void]
  /** A course work is on its way to the service. */
  'uploadProgress:show': []
  'uploadProgress:hide': []

  /** Asks for a parent's telephone number; `done` runs when it is there, or when the student goes on without. */
  showSetPhone: [done: () => void]
  /** The teacher has sent the exam's paper, or the questions about the lesson; a message that comes again has its number. */
  beginExam: [sequenceNumber?: number]
  showQuestionnaire: [sequenceNumber?: number]

  /** The lesson's video is over: what the student has handed in last can be published. */
  'scratch:getLastSubmit': []
  'taskCard:showTaskCardInfo': []
  /** The student has put the task away, and learns where the lesson's video is. */
  'latelyVideo:guide': []
  'latelyVideo:showFingerTips': []

  /** The page is new to the student. */
  'beginnerGuide:show': []

  // Between the class and the Python workspace
  /** A task of the lesson has come. */
  'break-point': [sample: PythonSample & { isMainQuestion?: boolean }]
  'work-passed': [message?: unknown]
  'video-end-python': []
}

export const $EventBus = new Emitter<{ [Name in keyof ClassEvents]: ClassEvents[Name] }>()
