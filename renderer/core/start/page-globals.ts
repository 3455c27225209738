/*
 * Copies references, not state: scripts that use these globals work on the same stores, event bus
 * and message helpers as the portal's modules.
 */
import { $globalStore } from '../desktop/global-store'
import { $localStore } from '../desktop/settings-store'
import { $iPad } from '../desktop/tablet-app'
import { $EventBus } from '../event-bus'
import { $loading } from '../feedback/loading-cover'
import { $msgBox } from '../feedback/msg-box'
import { $message } from '../feedback/toast'
import { pageStore } from '../stores/page-store'
import { $tracker } from '../tracker'

/** What scripts outside the portal's own modules find on its window. */
export function publishPageGlobals(): void {
  // The shorthand names become the global names, so renaming an import here also renames its
  // global.
  Object.assign(globalThis, {
    store: pageStore,
    $EventBus,
    $tracker,
    $iPad,
    $globalStore,
    $localStore,
    $message,
    $msgBox,
    $loading,
  })
}
