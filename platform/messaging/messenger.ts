import type { AxiosRequestConfig } from 'axios'
import type { Socket } from 'socket.io-client'
import { now } from '#common/clock'
import { deployment } from '#common/deployment'
import { Emitter } from '#common/emitter'
import {
  type ChannelChange,
  type Delivery,
  imageSize,
  isMessage,
  type MessageElement,
  type MessagePage,
  type MessagingEntry,
  messagingPath,
  type NewMessage,
  type PageRequest,
  type SentMessage,
} from '#common/school/messages'
import { openSchoolSocket } from '#common/school-socket'
import { uploadFile } from './files'
import type {
  CustomPayload,
  FileMessageOptions,
  ImMessage,
  MessageOptions,
  Messaging,
  MessagingEvents,
  MessagingLogin,
} from './messaging'

const answerTimeout = 15_000
/** Before somebody who was refused comes again. */
const returnPause = 5000

/** Where the number of a page's last delivery is kept. One that outlives the page lets the next page go on from there. */
export interface DeliveryMark {
  read(): number | undefined
  write(sequence: number): void
}

function pageMark(): DeliveryMark {
  let last: number | undefined
  return { read: () => last, write: sequence => void (last = sequence) }
}

/** What follows a refusal. */
export interface SecondTry {
  /** The last login may have run out. */
  newLogin(): Promise<MessagingLogin>
  /** Also before the student was in for the first time, where `login` fails otherwise. */
  fromTheFirst?: boolean
}

/** The school's own messaging service. */
export class Messenger implements Messaging {
  readonly #events = new Emitter<MessagingEvents>()
  readonly #page = crypto.randomUUID()
  #login: MessagingLogin = { userID: '', userSig: '' }
  #socket: Socket | undefined
  #entered = Promise.resolve()
  readonly #channels = new Set<string>()

  constructor(
    private readonly last: DeliveryMark = pageMark(),
    private readonly secondTry?: SecondTry,
  ) {}

  readonly on: Messaging['on'] = (name, listener) => this.#events.on(name, listener)

  login(login: MessagingLogin): Promise<void> {
    this.#login = login
    if (!this.#socket) this.#entered = this.#enter()
    return this.#entered
  }

  /** The socket comes back by itself after every loss, but not after a refusal, or when the service sends it away. */
  #enter(): Promise<void> {
    const entry = (): MessagingEntry => ({
      ...this.#login,
      page: this.#page,
      since: this.last.read(),
      channels: [...this.#channels],
    })
    const socket = openSchoolSocket(deployment().messagingOrigin + messagingPath, {
      auth: answer => answer(entry()),
      tryAllTransports: true,
    })
    this.#socket = socket
    socket.on('deliver', ({ messages, sequence }: Delivery) => {
      this.last.write(sequence)
      for (const message of messages) this.#hand(message)
    })
    socket.on('channel', (change: ChannelChange) => this.#events.emit('CHANNEL_CHANGED', change))
    socket.on('kicked', () => {
      this.logout()
      this.#events.emit('KICKED_OUT')
    })
    socket.on('disconnect', () => {
      this.#events.emit('NET_STATE_CHANGE', 'disconnected')
      this.#events.emit('SDK_NOT_READY')
      if (!socket.active) void this.#comeBack(socket)
    })
    return new Promise((done, fail) => {
      let comesBack = this.secondTry?.fromTheFirst
      socket.on('connect', () => {
        comesBack = true
        done()
        this.#events.emit('NET_STATE_CHANGE', 'connected')
        this.#events.emit('SDK_READY')
      })
      socket.on('connect_error', error => {
        if (socket.active) return
        if (comesBack) return void this.#comeBack(socket)
        this.logout()
        fail(error)
      })
    })
  }

  async #comeBack(socket: Socket): Promise<void> {
    await new Promise(done => setTimeout(done, returnPause))
    if (this.#socket !== socket) return
    const login = await this.secondTry?.newLogin().catch(() => undefined)
    if (this.#socket !== socket) return
    if (login) this.#login = login
    socket.connect()
  }

  async logout(): Promise<void> {
    this.#socket?.off().close()
    this.#socket = undefined
  }

  /** Before the login: a page that goes on for another one gets what has been sent there meanwhile, too. */
  goesOnIn(channel: string): void {
    if (this.last.read() !== undefined) this.#channels.add(channel)
  }

  /** Holds over lost connections, until `leaveChannel`. */
  async enterChannel(channel: string): Promise<void> {
    this.#channels.add(channel)
    await this.#ask('enter', channel)
  }

  async leaveChannel(channel: string): Promise<void> {
    this.#channels.delete(channel)
    await this.#ask('leave', channel)
  }

  whoIsOnline(people: string[]): Promise<Record<string, boolean>> {
    return this.#ask('online', people)
  }

  createTextMessage({ payload, ...head }: MessageOptions<{ text: string }>): ImMessage {
    return this.#create(head, { type: 'text', text: payload.text })
  }

  createImageMessage({ payload, onProgress, ...head }: FileMessageOptions): ImMessage {
    return { ...this.#create(head, { type: 'image', images: [] }), upload: { ...payload, onProgress } }
  }

  createFileMessage({ payload, onProgress, ...head }: FileMessageOptions): ImMessage {
    const { name, size } = payload.file
    const message = this.#create(head, { type: 'file', url: '', name, size })
    return { ...message, upload: { ...payload, onProgress } }
  }

  createCustomMessage({ payload, ...head }: MessageOptions<CustomPayload>): ImMessage {
    return this.#create(head, { type: 'custom', ...payload })
  }

  async sendMessage(message: ImMessage): Promise<void> {
    message.status = 'unSend'
    try {
      if (message.upload) await this.#upload(message, message.upload)
      const { ID, conversationType, to, elements } = message
      const sent = { ID, conversationType, to, elements }
      const { time, sequence } = await this.#ask<SentMessage>('send', sent)
      Object.assign(message, { time, sequence, status: 'success' })
    } catch (failure) {
      message.status = 'fail'
      throw failure
    }
  }

  /** Answers the address of the file, which is kept with the messages. */
  keepFile(file: Blob, options: AxiosRequestConfig): Promise<string> {
    return uploadFile(this.#login, file, options)
  }

  resendMessage(message: ImMessage): Promise<void> {
    return this.sendMessage(message)
  }

  async getMessageList(request: PageRequest): Promise<MessagePage<ImMessage>> {
    const page = await this.#ask<MessagePage>('older', request)
    return { ...page, messageList: page.messageList.filter(isMessage).map(this.#received) }
  }

  /** What waited for the next connection would arrive when nobody expects it any more. */
  async #ask<Answer>(event: string, data: unknown): Promise<Answer> {
    if (!this.#socket?.connected) throw new Error('disconnected')
    const answer = await this.#socket.timeout(answerTimeout).emitWithAck(event, data)
    if (answer.code) throw new Error(answer.message)
    return answer.data
  }

  async #upload(message: ImMessage, { file, onProgress }: NonNullable<ImMessage['upload']>): Promise<void> {
    const url = await this.keepFile(file, {
      onUploadProgress: ({ progress }) => onProgress?.(progress ?? 0),
    })
    const [element] = message.elements
    if (element?.type === 'image')
      element.images = [imageSize.whole, imageSize.thumbnail].map(sizeType => ({ sizeType, url }))
    else if (element?.type === 'file') element.url = url
    delete message.upload
  }

  #create(head: Pick<NewMessage, 'to' | 'conversationType'>, element: MessageElement): ImMessage {
    return {
      ID: crypto.randomUUID(),
      conversationID: head.conversationType + head.to,
      from: this.#login.userID,
      time: now() / 1000,
      status: 'unSend',
      elements: [element],
      ...head,
    }
  }

  /** Others can send anything, and commands follow: a message that fails concerns itself alone. */
  #hand(message: SentMessage): void {
    if (!isMessage(message)) return
    try {
      this.#events.emit('MESSAGE_RECEIVED', [this.#received(message)])
    } catch (failure) {
      // Noted like any other error of the page.
      setTimeout(() => {
        throw failure
      })
    }
  }

  readonly #received = (message: SentMessage): ImMessage => {
    const { conversationType, from, to } = message
    const other = conversationType === 'C2C' && from !== this.#login.userID ? from : to
    return { ...message, conversationID: conversationType + other, status: 'success' }
  }
}
