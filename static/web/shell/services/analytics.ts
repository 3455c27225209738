/*
 * Reports three classroom events, each under a fixed name with its own label.
 */
import { onEvent } from '#common/click-events'

export const AnalyticsEvent = {
  videoStalled: () => onEvent('Video_Pause', '视频卡顿次数'),
  handInFailed: () => onEvent('Work_Commit_Exception', '提交作业失败次数'),
  classEntered: () => onEvent('Class_Enter', '正常进入课堂上报'),
}
