/*
 * Registers dialogs by name, pairing operations that are ready at once with Vue components that
 * load later. Each component has its own dynamic import, which waits until the first page has
 * shown. Which names get registered depends on the platform.
 */
import { type Component, defineAsyncComponent } from 'vue'
import { $downloadCourseware } from '../../learning/courseware/download-dialog'
import { $homeworkCorrectionResult } from '../../learning/homework/correction-dialog'
import { $doHomework } from '../../learning/homework/homework-dialog'
import { $courseReport } from '../../learning/report/report-dialog'
import { addPageDialog, type PageDialogs } from '../feedback/page-dialogs'
import { $attendClassReminder } from '../lesson-reminder/reminder'
import { isDesktopClient, isWebBuild } from '../platform'
import { $hotUpdate } from '../update/hot-update'
import { firstPageShown } from './first-page'

/**
 * Merging into the interface lets add accept these names and check the operations given for each.
 */
declare module '../feedback/page-dialogs' {
  interface PageDialogs {
    /** The lessons' files for class, fetched before it. Only in the desktop client. */
    $downloadCourseware: typeof $downloadCourseware
    $hotUpdate: typeof $hotUpdate
    $doHomework: typeof $doHomework
    $homeworkCorrectionResult: typeof $homeworkCorrectionResult
    $courseReport: typeof $courseReport
  }
}

/** The files of a dialog hold up no page: they come when the first one shows. */
function add<Name extends keyof PageDialogs>(
  name: Name,
  operations: PageDialogs[Name],
  load: () => Promise<{ default: Component }>,
): void {
  const component = defineAsyncComponent({
    loader: () => firstPageShown().then(load),
    // Until retry is called, Vue keeps the load pending instead of failing it. Retry runs the
    // whole loader again after 5 seconds, with no limit on the attempts, so a lost connection only
    // delays the dialog.
    onError: (_error, retry) => setTimeout(retry, 5000),
  })
  addPageDialog(name, operations, component)
}

/** The dialogs that every page of the portal may open. */
export function addPageDialogs(): void {
  add('$doHomework', $doHomework, () => import('../../learning/homework/HomeworkDialog.vue'))
  add(
    '$homeworkCorrectionResult',
    $homeworkCorrectionResult,
    () => import('../../learning/homework/CorrectionDialog.vue'),
  )
  add('$courseReport', $courseReport, () => import('../../learning/report/ReportDialog.vue'))
  add('$attendClassReminder', $attendClassReminder, () => import('../lesson-reminder/LessonReminder.vue'))
  if (isDesktopClient)
    add(
      '$downloadCourseware',
      $downloadCourseware,
      () => import('../../learning/courseware/DownloadDialog.vue'),
    )
  // A web build registers nothing under this name, so code that also runs there must allow for its
  // absence.
  if (!isWebBuild) add('$hotUpdate', $hotUpdate, () => import('../update/HotUpdate.vue'))
}
