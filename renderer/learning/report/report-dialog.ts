import { shallowReactive } from 'vue'
import type { CourseReport } from '#common/school/after-class'
import { $Ajax } from '../../core/api/ajax'
import { closeWithPage } from '../../core/feedback/page-dialogs'

const closed = () => ({
  dialogVisible: false,
  loading: false,
  failed: false,
  report: undefined as CourseReport | undefined,
})

export const reportView = shallowReactive(closed())

/** Number of the last request; what an older one still has to say doesn't count. */
let requests = 0
let shownId = 0

/** What the teacher tells student and parents after a lesson. */
export const $courseReport = {
  async show(id: number): Promise<void> {
    const own = ++requests
    shownId = id
    Object.assign(reportView, { dialogVisible: true, loading: true, failed: false })
    try {
      const reply = await $Ajax.GetUserCourseReports({ id, params: {} })
      if (own === requests) Object.assign(reportView, { loading: false, report: reply.user_course_report })
    } catch {
      if (own === requests) Object.assign(reportView, { loading: false, failed: true })
    }
  },
  showAgain(): void {
    $courseReport.show(shownId)
  },
}

closeWithPage(() => {
  requests++
  Object.assign(reportView, closed())
})
