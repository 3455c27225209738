import type {
  HistoryRecord,
  MessageElement,
  MessagePage,
  NewMessage,
  SentMessage,
} from '#common/school/messages'

export interface MessagingTables {
  messages: SentMessage[]
  /** Members by group. */
  groups: Record<string, string[]>
}

/** Commands and notices travel as messages too; these alone are something that somebody has said. */
const saidRecords = ['SOUND_MESSAGE', 'PIC_MSG']

function isSaid({ elements }: SentMessage): boolean {
  return elements.every(element => element.type !== 'custom' || saidRecords.includes(recordOf(element).type))
}

/** The record of a custom message; one without a type when there is none that can be read. */
export function recordOf(element: MessageElement | undefined): { type: string; sequenceNumber?: number } {
  try {
    return element?.type === 'custom' ? { type: '', ...JSON.parse(element.data) } : { type: '' }
  } catch {
    return { type: '' }
  }
}

/** Every message there is, in the order of arrival. */
export class Conversations {
  constructor(
    readonly tables: MessagingTables,
    /** Who is in a channel just now. */
    readonly present: (channel: string) => string[] = () => [],
  ) {}

  get sequence(): number {
    return this.tables.messages.at(-1)?.sequence ?? 0
  }

  /** Those of a fixed group, or who is in the channel just now. */
  members(group: string): string[] {
    return (Object.hasOwn(this.tables.groups, group) && this.tables.groups[group]) || this.present(group)
  }

  /** A message that is sent again counts once. */
  find(from: string, { ID }: NewMessage): SentMessage | undefined {
    return this.tables.messages.find(message => message.ID === ID && message.from === from)
  }

  add(from: string, { ID, conversationType, to, elements }: NewMessage, time: number): SentMessage {
    const message = { ID, conversationType, to, elements, from, time, sequence: this.sequence + 1 }
    this.tables.messages.push(message)
    return message
  }

  receivers({ conversationType, from, to }: SentMessage): string[] {
    if (conversationType === 'C2C') return [to]
    return this.members(to).filter(member => member !== from)
  }

  since(person: string, sequence: number): SentMessage[] {
    const newer = this.tables.messages.filter(message => message.sequence > sequence)
    return newer.filter(message => this.receivers(message).includes(person))
  }

  /** What has been said between two persons or in a group, before the message with this id. */
  older(person: string, conversation: string, before: string | null, count: number): MessagePage {
    const other = conversation.replace(/^(C2C|GROUP)/, '')
    const said = this.tables.messages.filter(message => {
      const { conversationType, from, to } = message
      const between =
        conversationType === 'GROUP'
          ? to === other
          : [from, to].includes(person) && [from, to].includes(other)
      return conversation.startsWith(conversationType) && between && isSaid(message)
    })
    const end =
      before === null
        ? said.length
        : Math.max(
            0,
            said.findIndex(({ ID }) => ID === before),
          )
    const messageList = said.slice(Math.max(0, end - count), end)
    return {
      messageList,
      nextReqMessageID: messageList[0]?.ID ?? null,
      isCompleted: end <= count,
    }
  }
}

export function historyRecord({ from, to, time, sequence, elements }: SentMessage): HistoryRecord {
  return {
    From_Account: from,
    To_Account: to,
    MsgSeq: sequence,
    MsgTime: Math.floor(time),
    MsgBody: elements.map(element => ({ MsgType: element.type, MsgContent: contentOf(element) })),
  }
}

function contentOf(element: MessageElement): Record<string, unknown> {
  switch (element.type) {
    case 'text':
      return { Text: element.text }
    case 'face':
      return { Index: element.index, Data: element.data }
    case 'image':
      return { ImageInfoArray: element.images.map(({ sizeType, url }) => ({ Type: sizeType, URL: url })) }
    case 'file':
      return { UUID: element.url.split('/').pop(), FileName: element.name, FileSize: element.size }
    case 'sound':
      return { UUID: element.url.split('/').pop(), Second: element.seconds }
    case 'custom':
      return { Data: element.data, Desc: element.description, Ext: element.extension }
  }
}
