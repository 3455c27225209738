import { failureText } from '#common/failure-text'
import { $Ajax } from '../api/ajax'
import { type CourseType, tabletMayAttend } from '../course-kind'
import { $iPad } from '../desktop/tablet-app'
import { coverWhile } from '../feedback/loading-cover'
import { $msgBox } from '../feedback/msg-box'
import { $message } from '../feedback/toast'
import { isWebBuild } from '../platform'
import { useRootStore } from '../stores/root'
import { logLaunch, openInThisPage, openWindow, updateCheckRuns } from './open-window'
import { countLaunch, type LaunchRequest } from './request'

/** Opens block lessons, homework, works and free creation. */
export async function openBlocks(request: LaunchRequest): Promise<boolean> {
  if (updateCheckRuns() || ($iPad.isIpad && !(await currentLessonFitsTablet()))) return false
  logLaunch()
  if (isWebBuild) openInThisPage(request)
  else openWindow('scratch', useRootStore().classMode, request)
  countLaunch(request)
  return true
}

/** The tablet app has the block IDE alone. A student without a current lesson may create freely. */
async function currentLessonFitsTablet(): Promise<boolean> {
  const reply = await coverWhile('加载上课数据', $Ajax.GetCurrentStudySchedules({ params: {} })).catch(
    failure => void $message.error(failureText(failure)),
  )
  if (!reply) return false
  const course = (reply.study_schedule as { course?: CourseType } | undefined)?.course
  if (!course || tabletMayAttend(course)) return true
  sendToComputer()
  return false
}

/** Tells a student with the tablet app that the lesson needs a computer. */
export function sendToComputer(): void {
  $msgBox.alert({
    title: '上课异常提醒',
    msg: '系统检测到您的设备无法正常上课，为了有更好的上课体验，请及时更换电脑客户端(塔沃米优)上课',
  })
}
