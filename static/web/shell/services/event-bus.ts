import { Emitter } from '#common/emitter'

/** Events between the parts of the class client. Each part adds its own by declaration merging. */
export interface ClassEvents {
  /** The lesson begins; `begin` runs when the student has confirmed it. */
  beginClassTips: [begin?: () => void]
  /** The student has won reward stars, which fly from this element to the counter; `done` runs when they are there. */
  integralsChange: [stars: number, from: Element | null, done?: () => void]
  /** A course work is on its way to the service. */
  'uploadProgress:show': []
  'uploadProgress:hide': []
}

export const $EventBus = new Emitter<{ [Name in keyof ClassEvents]: ClassEvents[Name] }>()
