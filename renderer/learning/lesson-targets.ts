import type { StudySchedule } from '#common/school/lesson'
import { courseKind } from '../core/course-kind'
import { canOpen } from '../core/launch/can-open'
import type { LessonButton } from './lesson-rules'

/** Buttons whose targets are there; the others wait for their dialogs and pages. */
const built = new Set<LessonButton['action']>(['attend', 'leave', 'cancelLeave'])

/** Leaves out what leads nowhere, and disables the way into a workspace that cannot be opened. */
export function offered(buttons: LessonButton[], { course }: StudySchedule): LessonButton[] {
  const openable = canOpen(courseKind(course))
  return buttons
    .filter(({ action }) => built.has(action))
    .map(button => (button.action === 'attend' && !openable ? { ...button, disabled: true } : button))
}
