import DownloadDialog from '../../learning/courseware/DownloadDialog.vue'
import { $downloadCourseware } from '../../learning/courseware/download-courseware'
import CorrectionDialog from '../../learning/homework/CorrectionDialog.vue'
import { $homeworkCorrectionResult } from '../../learning/homework/correction-result'
import { $doHomework } from '../../learning/homework/do-homework'
import HomeworkDialog from '../../learning/homework/HomeworkDialog.vue'
import { $courseReport } from '../../learning/report/course-report'
import ReportDialog from '../../learning/report/ReportDialog.vue'
import AttendClassReminder from '../attend-class/AttendClassReminder.vue'
import { $attendClassReminder } from '../attend-class/reminder'
import { addPageDialog } from '../feedback/page-dialogs'
import { isDesktopClient, isWebBuild } from '../platform'
import HotUpdate from '../update/HotUpdate.vue'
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
  addPageDialog('$doHomework', $doHomework, HomeworkDialog)
  addPageDialog('$homeworkCorrectionResult', $homeworkCorrectionResult, CorrectionDialog)
  addPageDialog('$courseReport', $courseReport, ReportDialog)
  addPageDialog('$attendClassReminder', $attendClassReminder, AttendClassReminder)
  if (isDesktopClient) addPageDialog('$downloadCourseware', $downloadCourseware, DownloadDialog)
  if (!isWebBuild) addPageDialog('$hotUpdate', $hotUpdate, HotUpdate)
}
