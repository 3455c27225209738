import { $baiduAnalytics } from '../../core/start/analytics'

type Outcome<Step extends string> = `${Step}_${'pass' | 'fail' | 'over'}`

/** What the web analytics hear of a check. The network step goes by the names of the video step. */
export type CheckEvent =
  | 'start'
  | 'ready'
  | 'mic_switch'
  | 'mic_start'
  | 'camera_switch'
  | Outcome<'mic' | 'audio' | 'camera' | 'video'>
  | 'video_good'
  | 'video_bad'
  | 'result_show'
  | 'submit'
  | 'close'

export function tellAnalytics(event: CheckEvent, value?: number, label?: string): void {
  // The counts until now stand under these names.
  const action = `check_device_${event}_zireru`
  $baiduAnalytics.baiduEvent({ category: 'device_info', action, label, value })
}
