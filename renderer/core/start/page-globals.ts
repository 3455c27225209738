import { $globalStore } from '../desktop/global-store'
import { $localStore } from '../desktop/settings-store'
import { $iPad } from '../desktop/tablet-app'
import { $EventBus } from '../event-bus'
import { $loading } from '../feedback/loading'
import { $message } from '../feedback/message'
import { $msgBox } from '../feedback/msg-box'
import { pageStore } from '../stores/page-store'
import { $tracker } from '../tracker'

/** What scripts outside the portal's own modules find on its window. */
export function publishPageGlobals(): void {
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
