import { randomNum } from '#common/random'
import { type HistoryRecord, imageSize, type MessageElement } from '#common/school/messages'
import { isNumber, isText } from '#common/shape'
import { fileAddress, isKeptFile, securely } from '#platform/messaging/files'
import type { ImMessage } from '#platform/messaging/messaging'
import { customData } from '../connection/custom-message'
import { chatHtml } from './chat-text'

interface ChatMessageBase {
  /** Tells the list's items apart. */
  key: string
  /** Milliseconds since 1970. */
  time: number
  /** "u-" and a student's id, "t-" and a teacher's. */
  fromAccount: string
  conversationID: string
  isMy: boolean
  /** Of others' messages and of the history; an own one has it in `originalMsg` once it is sent. */
  sequence: number | undefined
  /** The own message as the messaging service sends it; null for what others have written and for the history. */
  originalMsg: ImMessage | null
}

export interface TextChatMessage extends ChatMessageBase {
  type: 'text'
  text: string
  html: string
}

export interface ImageChatMessage extends ChatMessageBase {
  type: 'image'
  /** Addresses of the picture in the list and of the whole one. */
  smallImage: string
  wholeImage: string
}

export interface FileChatMessage extends ChatMessageBase {
  type: 'file'
  fileName: string
  fileUrl: string
  /** In KB. */
  fileSize: number
}

/** A voice note. Others' notes that have not been heard yet play on by themselves. */
export interface SoundChatMessage extends ChatMessageBase {
  type: 'sound'
  audioUrl: string
  /** In seconds. */
  duration: number
  audioStatus: 'default' | 'played'
}

export type ChatMessage = TextChatMessage | ImageChatMessage | FileChatMessage | SoundChatMessage

/**
 * What a message says in the chat; commands and reports say nothing there. Of a classmate's files only those count that
 * the school keeps.
 */
export function imMsg2ChatMessage(message: ImMessage, me: string): ChatMessage | undefined {
  const chat = read(message, me)
  if (!chat || chat.isMy || chat.fromAccount.startsWith('t-')) return chat
  if (!addressesOf(chat).every(isKeptFile)) return
  if (chat.type === 'image')
    return { ...chat, smallImage: securely(chat.smallImage), wholeImage: securely(chat.wholeImage) }
  if (chat.type === 'file') return { ...chat, fileUrl: securely(chat.fileUrl) }
  return chat.type === 'sound' ? { ...chat, audioUrl: securely(chat.audioUrl) } : chat
}

function addressesOf(chat: ChatMessage): string[] {
  if (chat.type === 'image') return [chat.smallImage, chat.wholeImage]
  if (chat.type === 'file') return [chat.fileUrl]
  return chat.type === 'sound' ? [chat.audioUrl] : []
}

function read(message: ImMessage, me: string): ChatMessage | undefined {
  const isMy = message.from === me
  const base: ChatMessageBase = {
    key: randomNum(10),
    time: message.time * 1000,
    fromAccount: message.from,
    conversationID: message.conversationID,
    isMy,
    sequence: message.sequence,
    originalMsg: isMy ? message : null,
  }
  const note = (audioUrl: string, duration: number): SoundChatMessage => {
    return { ...base, type: 'sound', audioUrl, duration, audioStatus: isMy ? 'played' : 'default' }
  }
  const local = message.upload ? URL.createObjectURL(message.upload.file) : ''
  const element = message.elements.at(-1)
  switch (element?.type) {
    case 'text':
    case 'face': {
      const text = message.elements.map(textOf).join('')
      return { ...base, type: 'text', text, html: chatHtml(text) }
    }
    case 'image': {
      const address = (wanted: number) => element.images.find(({ sizeType }) => sizeType === wanted)?.url
      const whole = address(imageSize.whole) ?? address(imageSize.thumbnail) ?? local
      return { ...base, type: 'image', smallImage: address(imageSize.thumbnail) ?? whole, wholeImage: whole }
    }
    case 'file': {
      const { name: fileName, url, size } = element
      return { ...base, type: 'file', fileName, fileUrl: url || local, fileSize: Math.round(size / 1024) }
    }
    case 'sound':
      return note(element.url, element.seconds)
    case 'custom': {
      const data = customData(message)
      const url = isText(data?.url) ? data.url : ''
      if (data?.type === 'SOUND_MESSAGE') return note(url, isNumber(data.duration) ? data.duration : 0)
      if (data?.type === 'PIC_MSG') return { ...base, type: 'image', smallImage: url, wholeImage: url }
    }
  }
}

/** An older message between student and teacher, from the class server's history. */
export function historyMsg2ChatMessage(
  record: HistoryRecord,
  conversationID: string,
  me: string,
): ChatMessage | undefined {
  const elements = record.MsgBody.map(elementOf).filter(element => element !== undefined)
  const message = imMsg2ChatMessage(
    {
      ID: '',
      conversationType: 'C2C',
      conversationID,
      from: record.From_Account,
      to: record.To_Account,
      ...(record.MsgSeq && { sequence: record.MsgSeq }),
      time: record.MsgTime ?? record.MsgTimestamp ?? Date.now() / 1000,
      status: 'success',
      elements,
    },
    me,
  )
  if (message?.type === 'sound') message.audioStatus = 'played'
  return message && { ...message, originalMsg: null }
}

/** An element of the history. Of those that the chat does not show there is nothing. */
function elementOf({ MsgType, MsgContent }: HistoryRecord['MsgBody'][number]): MessageElement | undefined {
  const type = MsgType.trim()
  const content = MsgContent as Record<string, never> | undefined
  const text = (text: string): MessageElement => ({ type: 'text', text })
  switch (type) {
    case 'text':
      return text(content?.Text ?? '')
    case 'face':
      return { type, index: content?.Index ?? 0, data: content?.Data ?? '' }
    case 'image': {
      const sizes: { Type: number; URL: string }[] = content?.ImageInfoArray ?? []
      return { type, images: sizes.map(({ Type, URL }) => ({ sizeType: Type, url: URL })) }
    }
    case 'file':
      return content
        ? {
            type,
            url: content.UUID ? fileAddress(content.UUID) : '',
            name: content.FileName,
            size: content.FileSize,
          }
        : text('[文件消息下载地址解析出错]')
    case 'custom':
      return { type, data: content?.Data ?? '', description: '', extension: '' }
    case 'sound':
      return content ? undefined : text('[语音消息]下载地址解析出错')
    case 'location':
      return
    default:
      return text(`web端暂不支持${type}消息`)
  }
}

function textOf(element: MessageElement): string {
  if (element.type === 'face') return element.data
  return element.type === 'text' ? element.text : ''
}
