import { prepareStorage } from '#platform/storage/connect'
import type { IdeSession } from './session'

/** Has ready what the first save of a project needs, as soon as the page has nothing else to do. */
export function prepareSave({ vm }: IdeSession): void {
  vm.prepareSave()
  // Tablets cannot tell when that is.
  globalThis.requestIdleCallback?.(() => prepareStorage())
}
