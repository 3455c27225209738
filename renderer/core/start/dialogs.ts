import { $downloadCourseware } from '../../learning/courseware/download-courseware'
import { $homeworkCorrectionResult } from '../../learning/homework/correction-result'
import { $doHomework } from '../../learning/homework/do-homework'
import { $courseReport } from '../../learning/report/course-report'
import { $attendClassReminder } from '../attend-class/reminder'
import { addPageDialog } from '../feedback/page-dialogs'
import { isDesktopClient, isWebBuild } from '../platform'
import { $hotUpdate } from '../update/hot-update'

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

/** The dialogs that every page of the portal may open, from the lowest to the highest. */
export function addPageDialogs(): void {
  addPageDialog('$doHomework', $doHomework, () => import('../../learning/homework/HomeworkDialog.vue'))
  addPageDialog(
    '$homeworkCorrectionResult',
    $homeworkCorrectionResult,
    () => import('../../learning/homework/CorrectionDialog.vue'),
  )
  addPageDialog('$courseReport', $courseReport, () => import('../../learning/report/ReportDialog.vue'))
  addPageDialog(
    '$attendClassReminder',
    $attendClassReminder,
    () => import('../attend-class/AttendClassReminder.vue'),
  )
  if (isDesktopClient)
    addPageDialog(
      '$downloadCourseware',
      $downloadCourseware,
      () => import('../../learning/courseware/DownloadDialog.vue'),
    )
  if (!isWebBuild) addPageDialog('$hotUpdate', $hotUpdate, () => import('../update/HotUpdate.vue'))
}
