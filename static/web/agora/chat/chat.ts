import { reactive } from 'vue'
import { blob2base64 } from '#common/data-address'
import { format } from '#common/time-text'
import { escapeXml } from '#common/xml-text'
import type { ChannelMessage, MediaMessage, TransferOptions } from '#platform/messaging/channel-library'
import { photoOf } from '../../class-window/pictures/photo'
import { Watched } from '../../class-window/watched'
import { reportFault } from '../../shell/error-reports'
import { $msgBox } from '../../shell/services/message-box'
import type { Connection } from '../connection/connection'
import type { Media } from '../media/media'
import type { Steering } from '../steering/steering'
import { type ChatFile, type ChatMessage, chatType, sendStatus } from './chat-message'

/** In bytes. */
const largestFile = 33_554_432
const uploadLimit = 200_000

export interface VoiceNoteResult {
  /** Whole seconds. */
  length: number
  result: Blob
}

/** What is said in class, and whether the side panel with it is open. */
export class Chat extends Watched {
  isOpen = true
  readonly lines = reactive<ChatMessage[]>([])
  /** Those that were sent or received at the round table. */
  readonly tableLines = reactive<ChatMessage[]>([])
  /** Each ends a voice note that is being spoken. */
  readonly notes = new Set<() => void>()
  /** The last voice note has left, or failed. */
  private noteSent = Promise.resolve()

  constructor(
    readonly connection: Connection,
    readonly steering: Steering,
    media: Media,
  ) {
    super()
    connection.messages.events.on('message', (...message) => void this.receive(...message))
    media.events.on('teacherScreen', shown => (this.isOpen = !shown))
  }

  /** Puts a line into the chat, and answers it as the page watches it. */
  private add(line: Omit<ChatMessage, 'id' | 'time'>, isGroup: boolean): ChatMessage {
    const added = { ...line, id: this.lines.length, time: format(new Date(), 'yyyy-MM-dd hh:mm:ss') }
    this.lines.push(added)
    if (isGroup) this.tableLines.push(added)
    return this.lines.at(-1)!
  }

  // Sending: to the teacher alone, or to everybody at the round table. What begins meanwhile changes no receiver.

  private receiver(toTable: boolean): string | undefined {
    return toTable ? undefined : this.connection.teacher.id
  }

  private addOwn(line: Pick<ChatMessage, 'type' | 'content' | 'file'>, toTable: boolean): ChatMessage {
    const { name } = this.connection.me
    return this.add({ ...line, name, status: sendStatus.sending }, toTable)
  }

  private async send(
    line: ChatMessage,
    message: ChannelMessage | undefined,
    toTable: boolean,
  ): Promise<void> {
    const { client } = this.connection.messages
    const sent = message && (await client?.sendMessage(message, this.receiver(toTable)))
    line.status = sent ? sendStatus.done : sendStatus.failed
  }

  /** @param markup what stands in the box, emoticons as the words of italic elements */
  async sendText(markup: string, toTable = this.steering.atTable): Promise<void> {
    const text = markup.replaceAll(/<\/?i>/g, '')
    await this.send(this.addOwn({ type: chatType.textSent, content: text }, toTable), { text }, toTable)
  }

  /** Tells the teacher what has come of a question, if need be with the next connection. */
  async report(text: string): Promise<void> {
    const { atTable } = this.steering
    // What is sent stays letter for letter; the own chat reads markup.
    const line = this.addOwn({ type: chatType.textSent, content: escapeXml(text) }, atTable)
    await this.connection.messages.client?.deliver({ text }, this.receiver(atTable))
    line.status = sendStatus.done
  }

  private async upload(
    line: ChatMessage,
    file: Blob,
    head: Pick<MediaMessage, 'messageType' | 'fileName' | 'description'>,
    toTable: boolean,
    options?: TransferOptions,
  ): Promise<void> {
    const { client } = this.connection.messages
    await this.send(line, await client?.createUploadMediaMessage(file, head, options), toTable)
  }

  async sendFile(chosen: File, toTable: boolean): Promise<void> {
    if (chosen.size > largestFile) return $msgBox.alert({ title: '提示', msg: '文件过大，限32MB' })
    const file: ChatFile = { name: chosen.name, total: 0, current: 0, blob: null }
    const line = this.addOwn({ type: chatType.fileSent, file }, toTable)
    const controller = new AbortController()
    const limit = setTimeout(() => {
      controller.abort()
      reportFault(new Error('上传文件超时'))
    }, uploadLimit)
    const head = { messageType: 'FILE', fileName: chosen.name, description: '发送文件' } as const
    const options = { cancelSignal: controller.signal, ...shownIn(line) }
    await this.upload(line, chosen, head, toTable, options).finally(() => clearTimeout(limit))
  }

  async sendImage(file: File, toTable: boolean): Promise<void> {
    const content = await blob2base64(file)
    const line = this.addOwn({ type: chatType.imageSent, content }, toTable)
    const head = { messageType: 'IMAGE', fileName: file.name, description: '发送图片' } as const
    await this.upload(line, file, head, toTable)
  }

  async sendVoice({ length, result }: VoiceNoteResult, toTable: boolean): Promise<void> {
    const note = { type: chatType.voiceSent, content: length, file: { blob: result } }
    const line = this.addOwn(note, toTable)
    const head = { messageType: 'FILE', fileName: 'audio', description: `语音||${length}` } as const
    this.noteSent = this.upload(line, result, head, toTable)
    await this.noteSent
  }

  /** What the student is saying ends here. Resolves when it is sent. */
  async finishNotes(): Promise<void> {
    for (const finish of this.notes) finish()
    await this.noteSent
  }

  // Receiving

  /** Raw messages are commands, which the room carries out. */
  private async receive(message: ChannelMessage, sender: string, isGroup: boolean): Promise<void> {
    if (message.messageType === 'RAW') return
    const person = await this.connection.memberOf(sender)
    if (!person) return
    const { avatar, name } = person
    const isTeacher = person === this.connection.teacher
    const head = { name, avatar, sender: isTeacher ? 'teacher' : 'student' } as const
    const done = { ...head, status: sendStatus.done }
    const { client } = this.connection.messages
    if ('text' in message) this.add({ ...done, type: chatType.textReceived, content: message.text }, isGroup)
    else if (message.messageType === 'IMAGE') {
      const picture = await client?.downloadMedia(message.mediaId)
      const addressOf = isTeacher ? blob2base64 : photoOf
      const content = picture ? await addressOf(picture) : ''
      this.add({ ...done, type: chatType.imageReceived, content }, isGroup)
    } else if (message.description.includes('语音')) {
      // Its length stands in the description.
      const content = message.description.split('||')[1] ?? ''
      const blob = (await client?.downloadMedia(message.mediaId)) ?? null
      this.add({ ...done, type: chatType.voiceReceived, content, file: { blob } }, isGroup)
    } else await this.receiveFile(message, head, isGroup)
  }

  private async receiveFile(
    { fileName, mediaId, size }: MediaMessage,
    head: Pick<ChatMessage, 'name' | 'avatar' | 'sender'>,
    isGroup: boolean,
  ): Promise<void> {
    const file: ChatFile = { name: fileName, total: size, current: 0, blob: null }
    const line = this.add({ ...head, type: chatType.fileReceived, file }, isGroup)
    const blob = await this.connection.messages.client?.downloadMedia(mediaId, shownIn(line))
    if (blob) line.file!.blob = blob
    else line.status = sendStatus.failed
  }
}

/** Shows in the line how far its file is. */
function shownIn({ file }: ChatMessage): TransferOptions {
  return {
    onOperationProgress({ currentSize, totalSize }) {
      Object.assign(file!, { current: currentSize, total: totalSize })
    },
  }
}
