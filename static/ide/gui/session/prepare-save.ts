import { whenIdle } from '#common/when-idle'
import { prepareStorage } from '#platform/storage/connect'
import type { IdeSession } from './session'

/** Has ready what the first save of a project needs, as soon as the page has nothing else to do. */
export function prepareSave({ vm }: IdeSession): void {
  vm.prepareSave()
  whenIdle(prepareStorage, 10_000)
}
