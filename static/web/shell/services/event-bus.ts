import { Emitter } from '#common/emitter'
import type { PythonSample } from '#common/school/lesson'

/** What a class tells the Python workspace, which knows no class. */
export interface ClassEvents {
  /** A task of the lesson has come. */
  'break-point': [sample: PythonSample & { isMainQuestion?: boolean }]
  'work-passed': [message?: unknown]
  'video-end-python': []
}

export const $EventBus = new Emitter<{ [Name in keyof ClassEvents]: ClassEvents[Name] }>()
