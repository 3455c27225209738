import { type Component, markRaw } from 'vue'
import { $EventBus } from '../event-bus'

/**
 * Dialogs that any page may open. One joins by declaring here what others may do with it, and by `addPageDialog` in
 * `start/dialogs.ts`:
 *
 *     declare module '#renderer/core/feedback/page-dialogs' {
 *       interface PageDialogs { $courseReport: { show(reportId: number): void } }
 *     }
 */
export interface PageDialogs {
  /** Reminds the student of the next lesson. */
  $attendClassReminder: { startPolling(): void }
}

/** The dialogs under their names. One that does not exist yet is absent, and with it whatever opens it. */
export const pageDialogs: Partial<PageDialogs> = {}

/** Drawn at the end of the page, in the order in which they have joined. */
export const dialogComponents: Component[] = []

/** Call it before the portal mounts. */
export function addPageDialog<Name extends keyof PageDialogs>(
  name: Name,
  operations: PageDialogs[Name],
  component: Component,
): void {
  Object.assign(pageDialogs, { [name]: operations })
  dialogComponents.push(markRaw(component))
}

/** A dialog about what the page shows goes with the page, and with the student. */
export function closeWithPage(close: () => void): void {
  $EventBus.on('pageLeft', close)
  $EventBus.on('studentLeft', close)
}
