import { blob2base64 } from '#common/data-address'
import { format } from '#common/time-text'
import type { ChannelMessage, MediaMessage, TransferOptions } from '#platform/messaging/channel-library'
import { reportFault } from '../../shell/error-reports'
import { $msgBox } from '../../shell/services/message-box'
import type { AgoraClass } from '../agora-class'
import { type AgoraChatItem, type ChatFile, chatType, sendStatus } from './chat-item'

/** In bytes. */
const largestFile = 33_554_432
const uploadLimit = 200_000

/** Puts a line into the chat, and answers it as the page watches it. */
export function addToDialogList(
  agora: AgoraClass,
  item: Omit<AgoraChatItem, 'size' | 'time'>,
  isGroup: boolean,
): AgoraChatItem {
  const { c2c_dialog_list, group_dialog_list } = agora
  const line: AgoraChatItem = { ...item, size: 'small', time: format(new Date(), 'yyyy-MM-dd hh:mm:ss') }
  c2c_dialog_list.push(line)
  if (isGroup) group_dialog_list.push(line)
  return c2c_dialog_list.at(-1)!
}

function addOwn(agora: AgoraClass, item: Pick<AgoraChatItem, 'type' | 'content' | 'text' | 'file'>) {
  const { isRound, me } = agora
  return addToDialogList(agora, { ...item, name: me.name, status: sendStatus.sending }, isRound)
}

/** To the teacher alone; at the round table to everybody. */
async function sendToPeerOrGroup(
  { isRound, RTM, teacher }: AgoraClass,
  line: AgoraChatItem,
  message: ChannelMessage | undefined,
): Promise<void> {
  const sent = message && (await RTM.client?.sendMessage(message, isRound ? undefined : teacher.id))
  line.status = sent ? sendStatus.done : sendStatus.failed
}

/** @param markup what stands in the box, emoticons as the words of italic elements */
export async function sendMessage(agora: AgoraClass, markup: string): Promise<void> {
  const text = markup.replaceAll(/<\/?i>/g, '')
  const line = addOwn(agora, { type: chatType.textSent, content: text, text })
  await sendToPeerOrGroup(agora, line, { text })
}

/** Tells the teacher what has come of a question, if need be with the next connection. */
export async function sendReport(agora: AgoraClass, text: string): Promise<void> {
  const { isRound, RTM, teacher } = agora
  const line = addOwn(agora, { type: chatType.textSent, content: text, text })
  await RTM.client?.deliver({ text }, isRound ? undefined : teacher.id)
  line.status = sendStatus.done
}

async function uploadAndSend(
  agora: AgoraClass,
  line: AgoraChatItem,
  file: Blob,
  head: Pick<MediaMessage, 'messageType' | 'fileName' | 'description'>,
  options?: TransferOptions,
): Promise<void> {
  const message = await agora.RTM.client?.createUploadMediaMessage(file, head, options)
  await sendToPeerOrGroup(agora, line, message)
}

export async function sendFile(agora: AgoraClass, chosen: File): Promise<void> {
  if (chosen.size > largestFile) return $msgBox.alert({ title: '提示', msg: '文件过大，限32MB' })
  const controller = new AbortController()
  const file: ChatFile = { name: chosen.name, total: 0, current: 0, controller, blob: null }
  const line = addOwn(agora, { type: chatType.fileSent, file })
  const limit = setTimeout(() => {
    controller.abort()
    reportFault(new Error('上传文件超时'))
  }, uploadLimit)
  const head = { messageType: 'FILE', fileName: chosen.name, description: '发送文件' } as const
  await uploadAndSend(agora, line, chosen, head, {
    cancelSignal: controller.signal,
    onOperationProgress({ currentSize, totalSize }) {
      Object.assign(line.file!, { current: currentSize, total: totalSize })
    },
  }).finally(() => clearTimeout(limit))
}

export async function sendImage(agora: AgoraClass, file: File): Promise<void> {
  const line = addOwn(agora, { type: chatType.imageSent, content: await blob2base64(file) })
  const head = { messageType: 'IMAGE', fileName: file.name, description: '发送图片' } as const
  await uploadAndSend(agora, line, file, head)
}

export interface VoiceNoteResult {
  /** Whole seconds. */
  length: number
  result: Blob
}

export async function sendAudioMessage(
  agora: AgoraClass,
  { length, result }: VoiceNoteResult,
): Promise<void> {
  const line = addOwn(agora, { type: chatType.voiceSent, content: length, file: { blob: result } })
  const head = { messageType: 'FILE', fileName: 'audio', description: `语音||${length}` } as const
  await uploadAndSend(agora, line, result, head)
}
