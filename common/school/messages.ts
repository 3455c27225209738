/** Messages between the people of a class. Spelled so by the messaging service and the teacher's client. */

import { isNumber, isText, listOf, perhaps, recordOf, type Shape } from '../shape'

export const messagingPath = '/messaging/socket'

/** One to one, or everybody in a group. */
export type ConversationType = 'C2C' | 'GROUP'

/** Sizes in which the service offers a picture: the whole one and a thumbnail. */
export const imageSize = { whole: 1, thumbnail: 3 } as const

export interface ImageAddress {
  sizeType: number
  url: string
}

export type MessageElement =
  | { type: 'text'; text: string }
  /** An emoticon; `data` is its label. */
  | { type: 'face'; index: number; data: string }
  | { type: 'image'; images: ImageAddress[] }
  | { type: 'file'; url: string; name: string; size: number }
  | { type: 'sound'; url: string; seconds: number }
  /** `data` is the JSON text of a record that the clients understand. */
  | { type: 'custom'; data: string; description: string; extension: string }

/** A file lies with a service. Other addresses could run something on the computer of whoever presses them. */
const isFileAddress: Shape<string> = (value): value is string =>
  typeof value === 'string' && /^https?:\/\//i.test(value)

const elementShapes: {
  [Type in MessageElement['type']]: Shape<Omit<Extract<MessageElement, { type: Type }>, 'type'>>
} = {
  text: recordOf({ text: isText }),
  face: recordOf({ index: isNumber, data: isText }),
  image: recordOf({ images: listOf(recordOf<ImageAddress>({ sizeType: isNumber, url: isFileAddress })) }),
  file: recordOf({ url: isFileAddress, name: isText, size: isNumber }),
  sound: recordOf({ url: isFileAddress, seconds: isNumber }),
  custom: recordOf({ data: isText, description: isText, extension: isText }),
}

const isElement: Shape<MessageElement> = (value): value is MessageElement => {
  const type = (value as MessageElement | null)?.type
  return typeof type === 'string' && Object.hasOwn(elementShapes, type) && elementShapes[type](value)
}

/** What a client sends. The id is the client's own, so that a message that is sent again counts once. */
export interface NewMessage {
  ID: string
  conversationType: ConversationType
  /** "u-" and a student's id, "t-" and a teacher's, or a group's id. */
  to: string
  elements: MessageElement[]
}

/** Anybody in a class can send anything: services take, and clients show, only what is a message. */
export const isMessage = recordOf<NewMessage>({
  ID: isText,
  conversationType: (value): value is ConversationType => value === 'C2C' || value === 'GROUP',
  to: isText,
  elements: listOf(isElement),
})

export interface SentMessage extends NewMessage {
  from: string
  /** Seconds since 1970. */
  time: number
  /** Grows with each message that the service takes. */
  sequence: number
}

/** What opens the messaging socket. */
export interface MessagingEntry {
  userID: string
  userSig: string
  /** Names the page: another page of the same person ends this one. */
  page: string
  /** `sequence` of the last delivery that the page has had; what came since follows at once. */
  since?: number | undefined
  /** Where the person gets what is sent to everybody there. */
  channels?: string[]
}

export const isMessagingEntry = recordOf<MessagingEntry>({
  userID: isText,
  userSig: isText,
  page: isText,
  since: perhaps(isNumber),
  channels: perhaps(listOf(isText)),
})

/** Somebody has entered or left a channel. */
export interface ChannelChange {
  channel: string
  person: string
  present: boolean
}

export interface Delivery {
  messages: SentMessage[]
  /** Number of the newest message that the service has taken from anybody. */
  sequence: number
}

/** Asks for older messages: the page before the one that has given this `nextReqMessageID`. */
export interface PageRequest {
  conversationID: string
  nextReqMessageID: string | null
  count: number
}

export const isPageRequest = recordOf<PageRequest>({
  conversationID: isText,
  nextReqMessageID: (value): value is string | null => value === null || isText(value),
  count: isNumber,
})

/** A page of older messages. */
export interface MessagePage<Message = SentMessage> {
  /** Oldest first. */
  messageList: Message[]
  /** Asks for the page before this one. */
  nextReqMessageID: string | null
  isCompleted: boolean
}

/** A message of the history as the class server hands it out: the JSON text of one such record for each. */
export interface HistoryRecord {
  From_Account: string
  To_Account: string
  /** The message's `sequence`. */
  MsgSeq?: number
  /** Seconds since 1970, under one of two names. */
  MsgTime?: number
  MsgTimestamp?: number
  MsgBody: { MsgType: string; MsgContent?: Record<string, unknown> }[]
}
