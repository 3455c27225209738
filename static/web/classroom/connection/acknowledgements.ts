import { now } from '#common/clock'
import { $Ajax } from '../../shell/server-api'
import { customType } from '../../shell/vocabulary/custom-type'
import type { CustomMessageData } from './custom-message'

interface PendingMessage {
  sequenceNumber: number
  acknowledge(): void
  fail(reason: Error): void
}

const patience = 5000
/** Part of the chat: nobody waits for their acknowledgement. */
const chatRecords = ['SOUND_MESSAGE', customType.picMsg]

/** Reports to the teacher, which the teacher's client acknowledges, and the acknowledgements of what it sends. */
export class CustomMessageCtrl {
  /** Of the last report. A page that is loaded anew goes on above its earlier numbers. */
  sequenceNumber = now()
  /** The newest report of each type. */
  readonly messagePool = new Map<string, PendingMessage>()
  /** The highest number that has been acknowledged, by type. */
  readonly receiveSequenceNumber = new Map<string, number | undefined>()

  /** @param receiverId "t-" and the teacher's id */
  constructor(readonly receiverId: string) {}

  /** Fails unless the teacher's client acknowledges the report in time. A newer one of its type takes its place. */
  async sendCustomMessage(data: CustomMessageData): Promise<void> {
    this.messagePool.get(data.type)?.fail(new Error('replaced'))
    const sequenceNumber = ++this.sequenceNumber
    const acknowledged = new Promise<void>((acknowledge, fail) => {
      this.messagePool.set(data.type, { sequenceNumber, acknowledge, fail })
      setTimeout(() => fail(new Error('timeout')), patience)
    })
    // It may fail before anybody waits for it.
    acknowledged.catch(() => {})
    await this.sendServerMsg({ ...data, sequenceNumber }).catch(failure => {
      throw new Error('发送失败', { cause: failure })
    })
    await acknowledged
  }

  /** The teacher's client has acknowledged a report. */
  checkResponseMessage({ value, sequenceNumber }: CustomMessageData): void {
    const pending = this.messagePool.get(String(value))
    if (pending?.sequenceNumber === sequenceNumber) pending?.acknowledge()
  }

  /** Acknowledges what the teacher's client has sent, unless that has happened before. */
  responseMessage({ type, sequenceNumber }: CustomMessageData): void {
    if (type === customType.response || chatRecords.includes(type)) return
    const last = this.receiveSequenceNumber.get(type)
    if (last && !(sequenceNumber && sequenceNumber > last)) return
    this.receiveSequenceNumber.set(type, sequenceNumber)
    const response = { type: customType.response, value: type, isSystem: true, hidden: true }
    this.sendServerMsg({ ...response, ...(sequenceNumber && { sequenceNumber }) }).catch(() => {})
  }

  private async sendServerMsg({ msgSyntype, ...record }: CustomMessageData): Promise<void> {
    await $Ajax.SendBatchSendMsg({
      toId: [Number(this.receiverId.slice(2))],
      msg: JSON.stringify(record),
      // Spelled so by the service.
      msgSyntype: msgSyntype ? 1 : 0,
    })
  }
}
