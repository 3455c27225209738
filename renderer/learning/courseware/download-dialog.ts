import { reactive } from 'vue'
import { onEvent } from '#common/click-events'
import { saveCourseware, storedCourseware } from '../../core/desktop/settings-store'
import { $msgBox } from '../../core/feedback/msg-box'
import { closeWithPage } from '../../core/feedback/page-dialogs'
import { useSeriesStore } from '../../core/stores/series'
import { type CoursewareManager, createCoursewareManager } from './courseware-manager'

export const downloadDialog = reactive({ visible: false })

let manager: CoursewareManager | undefined
/** The question has been asked, or the student knows the dialog. */
let known = false

/** The one manager of the page, going on from what the last run has left. */
export function coursewareManager(): CoursewareManager {
  if (manager) return manager
  const series = useSeriesStore()
  series.coursewareConfig = { queue: [], complete: [], errors: [], ...storedCourseware }
  manager = createCoursewareManager(
    series.coursewareConfig,
    () => saveCourseware(series.coursewareConfig),
    id => series.seriesList.some(({ course }) => course.some(({ course_id }) => course_id === id)),
  )
  return manager
}

/** Downloads of the lessons' files, for children with a weak network. */
export const $downloadCourseware = {
  show(): void {
    downloadDialog.visible = true
    onEvent('Open_Down_Course', '点击下载课件')
  },
  hide(): void {
    known = true
    downloadDialog.visible = false
  },
  /** Offers once to go on with what the last run has left. */
  async check(): Promise<void> {
    if (known) return
    await useSeriesStore()
      .loadSeries()
      .catch(() => {})
    if (known || !coursewareManager().isUnfinished()) return
    known = true
    $msgBox
      .confirm({ title: '提示', msg: '您有课件未下载完，是否前往下载' })
      .then($downloadCourseware.show, () => {})
  },
}

closeWithPage(() => {
  downloadDialog.visible = false
})
