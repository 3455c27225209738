import AttendClassReminder from '../attend-class/AttendClassReminder.vue'
import { $attendClassReminder } from '../attend-class/reminder'
import { addPageDialog } from '../feedback/page-dialogs'
import { isWebBuild } from '../platform'
import HotUpdate from '../update/HotUpdate.vue'
import { $hotUpdate } from '../update/hot-update'

declare module '../feedback/page-dialogs' {
  interface PageDialogs {
    $hotUpdate: typeof $hotUpdate
  }
}

/** The dialogs that every page of the portal may open, from the lowest to the highest. */
export function addPageDialogs(): void {
  addPageDialog('$attendClassReminder', $attendClassReminder, AttendClassReminder)
  if (!isWebBuild) addPageDialog('$hotUpdate', $hotUpdate, HotUpdate)
}
