import { Emitter } from '#common/emitter'

/** Events between the parts of the class client. Each part adds its own by declaration merging. */
export interface ClassEvents {
  /** The lesson begins; `begin` runs when the student has confirmed it. */
  beginClassTips: [begin?: () => void]
}

export const $EventBus = new Emitter<{ [Name in keyof ClassEvents]: ClassEvents[Name] }>()
