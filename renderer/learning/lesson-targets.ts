import type { LessonButton } from './lesson-rules'

/** Buttons whose targets are there; the others wait for their dialogs and pages. */
const built = new Set<LessonButton['action']>(['attend', 'leave', 'cancelLeave'])

/** Leaves out what leads nowhere. */
export function offered(buttons: LessonButton[]): LessonButton[] {
  return buttons.filter(({ action }) => built.has(action))
}
