import type { Listener } from '#common/emitter'
import type {
  ChannelChange,
  ConversationType,
  MessagePage,
  PageRequest,
  SentMessage,
} from '#common/school/messages'

export interface MessagingLogin {
  userID: string
  /** The service's signature for this person. */
  userSig: string
}

/** A message as the client holds it. */
export interface ImMessage extends Omit<SentMessage, 'sequence'> {
  /** Missing until the service has taken the message. */
  sequence?: number
  /** `conversationType`, then the other person's id or the group's. */
  conversationID: string
  /** How far the sending of an own message has come; set on the very object that is handed to `sendMessage`. */
  status: 'unSend' | 'success' | 'fail'
  /** How much of the file has been uploaded, in percent. */
  progress?: number
  /** The file that goes with the message, until the service has it. */
  upload?: { file: File; onProgress?: ((fraction: number) => void) | undefined }
}

export interface MessageOptions<Payload> {
  to: string
  conversationType: ConversationType
  payload: Payload
}

export interface CustomPayload {
  /** JSON text of a record that the clients understand. */
  data: string
  description: string
  extension: string
}

export interface FileMessageOptions extends MessageOptions<{ file: File }> {
  /** Gets the fraction that has been uploaded. */
  onProgress?: (fraction: number) => void
}

export type MessagingEvents = {
  SDK_READY: []
  SDK_NOT_READY: []
  MESSAGE_RECEIVED: [messages: ImMessage[]]
  /** The same person has signed in on another page. */
  KICKED_OUT: []
  ERROR: [error: Error]
  CHANNEL_CHANGED: [change: ChannelChange]
  NET_STATE_CHANGE: [state: 'connected' | 'disconnected']
}

/**
 * Messages between the people of a class. The class client knows nothing else of the service that carries them:
 * another service's library can stand behind the same calls.
 */
export interface Messaging {
  on<Name extends keyof MessagingEvents>(name: Name, listener: Listener<MessagingEvents[Name]>): () => void
  /** Holds until `logout`, over lost connections too. Fails when the service refuses the signature. */
  login(login: MessagingLogin): Promise<void>
  logout(): Promise<void>
  createTextMessage(options: MessageOptions<{ text: string }>): ImMessage
  createImageMessage(options: FileMessageOptions): ImMessage
  createFileMessage(options: FileMessageOptions): ImMessage
  createCustomMessage(options: MessageOptions<CustomPayload>): ImMessage
  /** Fails when the service has not taken the message. */
  sendMessage(message: ImMessage): Promise<void>
  resendMessage(message: ImMessage): Promise<void>
  getMessageList(request: PageRequest): Promise<MessagePage<ImMessage>>
}
