/*
 * Opens the review or the preview of a lesson. Each path hands its record over under the route's
 * name before it goes to that route, so the record is in place when the page starts. Only an
 * ordinary review asks the service first, for the pictures of the course.
 */
import type { Course, LessonVideo, StudySchedule } from '#common/school/lesson'
import { $Ajax } from '../../core/api/ajax'
import { $iPad } from '../../core/desktop/tablet-app'
import { coverWhile } from '../../core/feedback/loading-cover'
import { $message } from '../../core/feedback/toast'
import { handOver } from '../../core/router/hand-over'
import { router } from '../../core/router/router'

/** Type of the courses whose exercises come as pages of their own. */
const interactive = 11

export interface DefaultReviewRecord {
  video: LessonVideo | undefined
  course: Course
  pictures: string[]
}

/** Shows a lesson that is over once more. */
export async function openReview({ course }: StudySchedule): Promise<void> {
  if (course.type === interactive) {
    if ($iPad.isIpad) {
      $message.warning('iPad暂不支持该课程复习')
      return
    }
    handOver('interactiveReview', { course })
    await router.push({ name: 'interactiveReview' })
    return
  }
  // The catch covers the navigation as well, so a push that rejects shows the same message as a
  // failed request.
  try {
    const reply = await coverWhile('正在加载', $Ajax.GetCoursePPT({ params: { courseId: course.id } }))
    if (!reply) return
    // Neither a course without a MAIN video nor a reply without `data` keeps the review from
    // opening: the video is then undefined, the pictures an empty list.
    const record: DefaultReviewRecord = {
      video: course.videos?.find(({ type }) => type === 'MAIN'),
      course,
      pictures: (reply.data ?? []).map(({ url }) => url),
    }
    handOver('defaultReview', { ...record })
    await router.push({ name: 'defaultReview' })
  } catch {
    $message.error('拉取信息失败，请重试')
  }
}

/** Shows what to see before the lesson. */
export async function openPreview({ course }: StudySchedule): Promise<void> {
  // Without a PREVIEW video the player still opens, with an undefined video.
  handOver('videoPlayer', { video: course.videos?.find(({ type }) => type === 'PREVIEW') })
  await router.push({ name: 'videoPlayer' })
}
