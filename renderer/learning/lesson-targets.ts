import type { StudySchedule } from '#common/school/lesson'
import { $Ajax } from '../core/api/ajax'
import { coverWhile } from '../core/feedback/loading-cover'
import type { LaunchRequest } from '../core/launch/request'
import { $doHomework } from './homework/homework-dialog'
import type { LessonAction } from './lesson-rules'
import { $courseReport } from './report/report-dialog'
import { openPreview, openReview } from './review/open-review'

type Target = (lesson: StudySchedule) => void | Promise<void>

/** Milliseconds that a homework waits for the lesson as it is now. */
const patience = 8000

/** The lesson with what was saved for it since: a homework would else begin anew beside its draft. */
async function newest(lesson: StudySchedule): Promise<StudySchedule> {
  const request = { params: { course_id: lesson.course.id }, timeout: patience }
  const reply = await $Ajax.GetMyStudySchedules(request).catch(() => undefined)
  return reply?.study_schedules?.find(({ id }) => id === lesson.id) ?? lesson
}

/** What the buttons of a lesson open alike on its card and on the map. */
export const lessonTargets = (source: LaunchRequest['source']): Partial<Record<LessonAction, Target>> => ({
  async homework(lesson) {
    const known = await coverWhile('正在加载', newest(lesson))
    // The student may have gone back.
    if (known) $doHomework.show(known, source)
  },
  preview: openPreview,
  // Not waited for: the student may close the dialog before it has loaded, and press the next button.
  report: ({ user_course_report }) => void $courseReport.show(user_course_report!.id),
  review: openReview,
})
