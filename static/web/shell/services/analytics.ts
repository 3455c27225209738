import { onEvent } from '#common/click-events'

export const AnalyticsEvent = {
  Video_Pause: () => onEvent('Video_Pause', '视频卡顿次数'),
  Work_Commit_Exception: () => onEvent('Work_Commit_Exception', '提交作业失败次数'),
  Class_Enter: () => onEvent('Class_Enter', '正常进入课堂上报'),
}
