import { Emitter } from '#common/emitter'
import { customType } from '../../shell/vocabulary/custom-type'
import { CustomMessageCtrl } from './acknowledgements'
import type { CustomMessageData } from './custom-message'

/** What the student's client tells the teacher's, which acknowledges it. Without a teacher nothing is told. */
export class Reports {
  /** A report leaves. */
  readonly events = new Emitter<{ report: [CustomMessageData] }>()
  customMessageCtrl: CustomMessageCtrl | undefined

  /** @param id "t-" and the teacher's number */
  setTeacher(id: string): void {
    this.customMessageCtrl = id ? new CustomMessageCtrl(id) : undefined
  }

  /** Fails when the teacher's client does not acknowledge it. */
  async send(data: CustomMessageData): Promise<void> {
    if (!this.customMessageCtrl) return
    this.events.emit('report', data)
    await this.customMessageCtrl.sendCustomMessage(data)
  }

  /** Nobody waits for a notice; one that gets lost is not told again. */
  async notice(data: Partial<CustomMessageData>): Promise<void> {
    const record = { type: customType.systemTypeMsg, isSystem: true, ...data }
    await this.send(record).catch(console.warn)
  }
}
