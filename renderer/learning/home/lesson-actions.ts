import { now } from '#common/clock'
import { type StudySchedule, StudyStatus } from '#common/school/lesson'
import { $Ajax } from '../../core/api/ajax'
import { courseKind } from '../../core/course-kind'
import { coverWhile } from '../../core/feedback/loading-cover'
import { agrees } from '../../core/feedback/msg-box'
import { $message } from '../../core/feedback/toast'
import { openWorkspace } from '../../core/launch/open-workspace'
import { syncServerClock } from '../../core/start/server-clock'
import { useSeriesStore } from '../../core/stores/series'
import {
  cancelLeaveIsOver,
  cancelLeaveText,
  isTruant,
  leaveCostsLesson,
  leaveIsOver,
  truantText,
} from '../lesson-rules'

/** The last lesson cannot change by anything that a card offers. */
async function reFetchSchedules(): Promise<void> {
  const series = useSeriesStore()
  await Promise.allSettled([series.loadCurrentLesson(), series.loadNextLesson()])
}

/** Asks for the time first. When it is too late, tells why and shows the lessons as they are now. */
async function inTime(isOver: (time: number) => boolean, text: string): Promise<boolean> {
  const isAsked = await coverWhile(
    '正在加载',
    syncServerClock().then(() => true),
  )
  // The student did not want to wait.
  if (!isAsked) return false
  if (!isOver(now())) return true
  $message.warning(text)
  reFetchSchedules()
  return false
}

interface Change {
  lesson: StudySchedule
  /** What the lesson is to become: on leave, or not. */
  onLeave: boolean
  done: string
  failed: string
}

/**
 * The outcome is told also to a student who did not wait for it. A change whose answer was lost may count all the same,
 * and would be refused the next time: the lessons themselves tell.
 */
async function change(request: Promise<unknown>, { lesson, onLeave, done, failed }: Change): Promise<void> {
  async function tell(succeeded: boolean) {
    const renewed = reFetchSchedules()
    if (!succeeded) await renewed
    const { currentLesson: current, nextLesson: next } = useSeriesStore()
    const now = [current, next].find(known => known?.id === lesson.id)
    if (succeeded || (now && (now.status === StudyStatus.leave) === onLeave)) $message.success(done)
    else $message.error(failed)
  }
  const told = request.then(
    () => tell(true),
    () => tell(false),
  )
  await coverWhile('正在提交', told)
}

export async function leaveClass(lesson: StudySchedule): Promise<void> {
  if (!(await inTime(time => leaveIsOver(lesson, time), '课程已经开始，不能够再请假'))) return
  const costs = leaveCostsLesson(lesson, now())
  const msg = costs ? '距离上课时间不足一小时，请假将会扣课次，依然确认请假吗？' : '确定请假？'
  if (!(await agrees({ title: '提示', msg, danger: costs }))) return
  // The hour may have begun while the question was open.
  if (!costs && leaveCostsLesson(lesson, now())) return leaveClass(lesson)
  const request = $Ajax.AskLeave({ study_schedule_id: lesson.id })
  await change(request, { lesson, onLeave: true, done: '请假成功', failed: '请假失败' })
}

export async function cancelLeave(lesson: StudySchedule): Promise<void> {
  if (!(await inTime(time => cancelLeaveIsOver(lesson, time), cancelLeaveText))) return
  if (!(await agrees({ title: '提示', msg: '确定取消请假吗？' }))) return
  const request = $Ajax.CancelLeave({ study_schedule_id: lesson.id })
  await change(request, { lesson, onLeave: false, done: '成功取消请假', failed: '取消请假失败' })
}

export async function enterClass(lesson: StudySchedule): Promise<void> {
  if (!(await inTime(time => isTruant(lesson, time), truantText))) return
  const request = { params: null, type: 'attendClass', source: 'home' } as const
  if (!(await openWorkspace(courseKind(lesson.course), request))) return
  $Ajax.EnterClass({ study_schedule_id: lesson.id }).catch(() => {})
}
