import { Emitter } from '#common/emitter'
import type { PythonSample } from '#common/school/lesson'

/** Events between the parts of the class client. Each part adds its own by declaration merging. */
export interface ClassEvents {
  /** The student has won reward stars, which fly from this element to the counter; `done` runs when they are there. */
  integralsChange: [stars: number, from: Element | null, done?: () => void]
  /** A course work is on its way to the service. */
  'uploadProgress:show': []
  'uploadProgress:hide': []

  /** Asks for a parent's telephone number; `done` runs when it is there, or when the student goes on without. */
  showSetPhone: [done: () => void]
  /** The student has put the task away, and learns where the lesson's video is. */
  'latelyVideo:guide': []
  'latelyVideo:showFingerTips': []

  // Between the class and the Python workspace
  /** A task of the lesson has come. */
  'break-point': [sample: PythonSample & { isMainQuestion?: boolean }]
  'work-passed': [message?: unknown]
  'video-end-python': []
}

export const $EventBus = new Emitter<{ [Name in keyof ClassEvents]: ClassEvents[Name] }>()
