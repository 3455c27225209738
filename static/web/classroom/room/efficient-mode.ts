import { $vmessage } from '../../shell/services/toast'
import { $tracker } from '../../shell/services/tracker'
import { useRootStore } from '../../shell/stores/root'
import { TrackerEvent, TrackerTag } from '../../shell/vocabulary/tracker-event'

const tooMuch = 80
const tolerated = 5

/** Watches how busy the processors are, and switches once to the efficient mode when they stay overloaded. */
export class OverloadWatch {
  /** Overloaded samples in a row; -1: the mode has been switched. */
  private count = 0

  /** @param web only sound and picture of the web library can do with less */
  look(usage: number[], web: boolean): void {
    if (this.count < 0 || !usage.length) return
    const average = usage.reduce((sum, use) => sum + use, 0) / usage.length
    this.count = average > tooMuch ? this.count + 1 : 0
    if (this.count <= tolerated || !web) return
    this.count = -1
    useRootStore().efficientMode = true
    void $vmessage.info('您的电脑资源不足，已自动切换至节能模式')
    $tracker.warn({
      event_id: TrackerEvent.CPU_WARN,
      message: 'cpu使用率超过80%,切换至节能模式',
      code: 0,
      tags: [TrackerTag.classRecord],
    })
  }
}
