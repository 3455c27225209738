/*
 * Translates between the records of the channel library and the messages of Messenger, which does
 * the signing in and the delivery. On the way out a record becomes a text or custom message,
 * addressed to a person as 'C2C' or to a channel as 'GROUP'. On the way in the first element is
 * turned back into a record and handed to the listeners of the messenger or of the one channel. A
 * channel has to be created here before its events can reach anybody.
 */
import { Emitter } from '#common/emitter'
import { isNumber, isText, listOf, perhaps, recordOf } from '#common/shape'
import type {
  ChannelMessage,
  ChannelMessaging,
  MediaMessage,
  MessageChannel,
  TransferOptions,
} from './channel-library'
import { downloadFile } from './files'
import type { ImMessage } from './messaging'
import { type DeliveryMark, Messenger, type SecondTry } from './messenger'

type MessageEvents = {
  MessageFromPeer: [message: ChannelMessage, sender: string]
  ConnectionStateChanged: [state: string]
  KickedOut: []
}
type ChannelEvents = {
  ChannelMessage: [message: ChannelMessage, sender: string]
  MemberJoined: [member: string]
  MemberLeft: [member: string]
}

/** The school's own messaging service in the shape of the channel library. */
export class ChannelMessenger implements ChannelMessaging {
  readonly #messenger: Messenger
  readonly #events = new Emitter<MessageEvents>()
  /**
   * By channel name. Events of a channel that is not in here are dropped without a word.
   */
  readonly #channels = new Map<string, Emitter<ChannelEvents>>()
  /**
   * Goes by the record object itself, not its content: an equal copy makes a new message. Weak, so
   * an entry lasts no longer than its record.
   */
  readonly #made = new WeakMap<ChannelMessage, ImMessage>()

  /** @param last as for a messenger: one that outlives the page lets the next page go on from there */
  constructor(last?: DeliveryMark, secondTry?: SecondTry) {
    this.#messenger = new Messenger(last, secondTry)
    this.#messenger.on('MESSAGE_RECEIVED', messages => messages.forEach(this.#receive))
    this.#messenger.on('NET_STATE_CHANGE', state =>
      this.#events.emit('ConnectionStateChanged', state.toUpperCase()),
    )
    this.#messenger.on('KICKED_OUT', () => this.#events.emit('KickedOut'))
    this.#messenger.on('CHANNEL_CHANGED', ({ channel, person, present }) =>
      this.#channels.get(channel)?.emit(present ? 'MemberJoined' : 'MemberLeft', person),
    )
  }

  /**
   * One function serves all the overloads of the interface, which TypeScript can not match by
   * itself; hence the cast.
   */
  readonly on = (<Name extends keyof MessageEvents>(
    name: Name,
    listener: (...values: MessageEvents[Name]) => void,
  ) => void this.#events.on(name, listener)) as ChannelMessaging['on']

  login({ uid, token }: { uid: string; token: string }): Promise<void> {
    return this.#messenger.login({ userID: uid, userSig: token })
  }

  logout(): Promise<void> {
    return this.#messenger.logout()
  }

  createChannel(name: string): MessageChannel {
    const events = new Emitter<ChannelEvents>()
    // A second call with the same name replaces the emitter, and listeners on the earlier channel
    // object hear nothing more.
    this.#channels.set(name, events)
    this.#messenger.goesOnIn(name)
    return {
      join: () => this.#messenger.enterChannel(name),
      leave: () => this.#messenger.leaveChannel(name),
      sendMessage: (message, id) => this.#send(message, name, 'GROUP', id),
      on: ((event: keyof ChannelEvents, listener: () => void) =>
        void events.on(event, listener)) as MessageChannel['on'],
    }
  }

  sendMessageToPeer(message: ChannelMessage, peer: string, id?: string): Promise<void> {
    return this.#send(message, peer, 'C2C', id)
  }

  queryPeersOnlineStatus(people: string[]): Promise<Record<string, boolean>> {
    return this.#messenger.whoIsOnline(people)
  }

  async createMediaMessageByUploading(
    file: Blob,
    message: Pick<MediaMessage, 'messageType' | 'fileName' | 'description'>,
    { cancelSignal, onOperationProgress }: TransferOptions = {},
  ): Promise<MediaMessage> {
    const address = await this.#messenger.keepFile(file, {
      ...(cancelSignal && { signal: cancelSignal }),
      // Where the total is unknown, what has been loaded stands in for it: 300 bytes are then told
      // as 300 of 300.
      onUploadProgress: ({ loaded, total = loaded }) =>
        onOperationProgress?.({ currentSize: loaded, totalSize: total }),
    })
    // The id is the last part of the address: 'files/ab12' gives 'ab12'. Nothing has been sent
    // yet; the caller sends the record that it gets.
    return { ...message, mediaId: address.split('/').pop()!, size: file.size }
  }

  downloadMedia(mediaId: string, { cancelSignal, onOperationProgress }: TransferOptions = {}): Promise<Blob> {
    return downloadFile(mediaId, {
      ...(cancelSignal && { signal: cancelSignal }),
      onDownloadProgress: ({ loaded, total = loaded }) =>
        onOperationProgress?.({ currentSize: loaded, totalSize: total }),
    })
  }

  /** The same record sent again, after an answer that was lost, counts once. */
  async #send(
    message: ChannelMessage,
    to: string,
    conversationType: 'C2C' | 'GROUP',
    id?: string,
  ): Promise<void> {
    // A record sent before keeps its message, and with it the ID by which a repetition is known.
    const made = this.#made.get(message) ?? this.#create(message, { to, conversationType })
    if (id) made.ID = id
    // Stored before the sending, because a failed attempt is just the one that is repeated.
    this.#made.set(message, made)
    await this.#messenger.sendMessage(made)
  }

  #create(message: ChannelMessage, head: Pick<ImMessage, 'to' | 'conversationType'>): ImMessage {
    // The text decides, not messageType, which a text message may leave out.
    if ('text' in message) {
      const { text } = message
      return this.#messenger.createTextMessage({ ...head, payload: { text } })
    }
    // JSON would write a Uint8Array as an object, {"0":117,"1":45}. As a plain array it becomes
    // [117,45], which isRaw accepts on the other side.
    const record = 'rawMessage' in message ? { ...message, rawMessage: [...message.rawMessage] } : message
    const payload = { data: JSON.stringify(record), description: message.description, extension: '' }
    return this.#messenger.createCustomMessage({ ...head, payload })
  }

  /**
   * An arrow function in a field keeps `this` when the constructor hands it to forEach. For a
   * channel `to` is its name, and `from` is the member who wrote.
   */
  readonly #receive = ({ elements, conversationType, from, to }: ImMessage) => {
    const message = messageOf(elements[0])
    if (!message) return
    if (conversationType === 'C2C') this.#events.emit('MessageFromPeer', message, from)
    else this.#channels.get(to)?.emit('ChannelMessage', message, from)
  }
}

/**
 * The bytes may be missing: messageOf then makes an empty array of them.
 */
const isRaw = recordOf({
  messageType: (type): type is 'RAW' => type === 'RAW',
  description: isText,
  rawMessage: perhaps(listOf(isNumber)),
})
const isMedia = recordOf<MediaMessage>({
  messageType: (type): type is 'FILE' | 'IMAGE' => type === 'FILE' || type === 'IMAGE',
  mediaId: isText,
  fileName: isText,
  size: isNumber,
  description: isText,
})

/** Nothing for what only the other messaging library understands, and for what cannot be read. */
function messageOf(element: ImMessage['elements'][number] | undefined): ChannelMessage | undefined {
  if (element?.type === 'text') return { messageType: 'TEXT', text: element.text }
  if (element?.type !== 'custom') return
  try {
    // The empty description comes first, so one in the data replaces it and a record without any
    // still passes the checks. Data of 'null' adds nothing and fails both.
    const record: unknown = { description: '', ...JSON.parse(element.data) }
    // Uint8Array keeps only the lowest eight bits of a number: 300 would arrive as 44.
    if (isRaw(record)) return { ...record, rawMessage: Uint8Array.from(record.rawMessage ?? []) }
    if (isMedia(record)) return record
  } catch {}
}
