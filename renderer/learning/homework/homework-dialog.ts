import { shallowReactive } from 'vue'
import type { StudySchedule } from '#common/school/lesson'
import { closeWithPage } from '../../core/feedback/page-dialogs'
import type { LaunchRequest } from '../../core/launch/request'

interface HomeworkView {
  visible: boolean
  lesson: StudySchedule | undefined
  source: LaunchRequest['source']
}

export const homeworkView = shallowReactive<HomeworkView>({
  visible: false,
  lesson: undefined,
  source: 'home',
})

/** The homeworks of a lesson, to do and to look at. */
export const $doHomework = {
  /** @param source the page that it is opened from */
  show(lesson: StudySchedule, source: LaunchRequest['source']): void {
    Object.assign(homeworkView, { visible: true, lesson, source })
  },
}

closeWithPage(() => Object.assign(homeworkView, { visible: false, lesson: undefined }))
