import CorrectionDialog from '../../learning/homework/CorrectionDialog.vue'
import { $homeworkCorrectionResult } from '../../learning/homework/correction-result'
import { $doHomework } from '../../learning/homework/do-homework'
import HomeworkDialog from '../../learning/homework/HomeworkDialog.vue'
import { $courseReport } from '../../learning/report/course-report'
import ReportDialog from '../../learning/report/ReportDialog.vue'
import AttendClassReminder from '../attend-class/AttendClassReminder.vue'
import { $attendClassReminder } from '../attend-class/reminder'
import { addPageDialog } from '../feedback/page-dialogs'
import { isWebBuild } from '../platform'
import HotUpdate from '../update/HotUpdate.vue'
import { $hotUpdate } from '../update/hot-update'

declare module '../feedback/page-dialogs' {
  interface PageDialogs {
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
  if (!isWebBuild) addPageDialog('$hotUpdate', $hotUpdate, HotUpdate)
}
