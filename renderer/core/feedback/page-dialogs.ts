import { type Component, markRaw } from 'vue'

/**
 * Dialogs that any page may open. A dialog joins by declaring here what it exposes, and by `addPageDialog`:
 *
 *     declare module '#renderer/core/feedback/page-dialogs' {
 *       interface PageDialogs { $courseReport: { show(reportId: number): void } }
 *     }
 */
// biome-ignore lint/suspicious/noEmptyInterface: filled by declaration merging
export interface PageDialogs {}

/** The mounted dialogs under their names. One that does not exist yet is absent. */
export const pageDialogs: Partial<PageDialogs> = {}

export const dialogComponents: Record<string, Component> = {}

/** Call it before the portal mounts; later ones lie on top. */
export function addPageDialog(name: keyof PageDialogs, component: Component): void {
  dialogComponents[name as string] = markRaw(component)
}
