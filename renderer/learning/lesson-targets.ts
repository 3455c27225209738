import type { StudySchedule } from '#common/school/lesson'
import type { LaunchRequest } from '../core/launch/request'
import { $doHomework } from './homework/homework-dialog'
import type { LessonAction } from './lesson-rules'
import { $courseReport } from './report/report-dialog'
import { openPreview, openReview } from './review/open-review'

type Target = (lesson: StudySchedule) => void | Promise<void>

/** What the buttons of a lesson open alike on its card and on the map. */
export const lessonTargets = (source: LaunchRequest['source']): Partial<Record<LessonAction, Target>> => ({
  homework: lesson => $doHomework.show(lesson, source),
  preview: openPreview,
  // Not waited for: the student may close the dialog before it has loaded, and press the next button.
  report: ({ user_course_report }) => void $courseReport.show(user_course_report!.id),
  review: openReview,
})
