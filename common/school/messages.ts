/** Messages between the people of a class, as their clients and the messaging service exchange them. */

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

/** What a client sends. The id is the client's own, so that a message that is sent again counts once. */
export interface NewMessage {
  ID: string
  conversationType: ConversationType
  /** "u-" and a student's id, "t-" and a teacher's, or a group's id. */
  to: string
  elements: MessageElement[]
}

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
