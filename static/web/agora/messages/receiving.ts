/*
 * Turns incoming chat messages into lines of the dialog list. Each handler looks up the writer
 * with personOf, builds a line of its own type and hands it to addToDialogList. Images and voice
 * notes are downloaded before their line is added, while a file gets its line first and is filled
 * in as the download goes on.
 */
import { blob2base64 } from '#common/data-address'
import type { ChannelMessage, MediaMessage } from '#platform/messaging/channel-library'
import type { AgoraClass } from '../agora-class'
import type { CommandCall } from '../commands'
import { type AgoraChatItem, type ChatFile, chatType, sendStatus } from './chat-item'
import { addToDialogList } from './sending'

/** Who has written: a student of the class, or else the teacher. */
function personOf(
  { students, teacher }: AgoraClass,
  id: string,
): Pick<AgoraChatItem, 'name' | 'avatar' | 'sender'> {
  // Any id that is not among the students counts as the teacher, so the list of students has to be
  // filled before names and avatars come out right.
  const student = students.find(student => student.id === id)
  const { name, avatar } = student ?? teacher
  return { name, avatar, sender: student ? 'student' : 'teacher' }
}

export function receivedText(
  agora: AgoraClass,
  { text }: Extract<ChannelMessage, { text: string }>,
  sender: string,
  isGroup: boolean,
): void {
  const line = { type: chatType.textReceived, status: sendStatus.done, content: text, text }
  addToDialogList(agora, { ...personOf(agora, sender), ...line }, isGroup)
}

export async function receivedImage(
  agora: AgoraClass,
  { mediaId }: MediaMessage,
  sender: string,
  isGroup: boolean,
): Promise<void> {
  // The line is added only after this wait, so a text that arrives meanwhile is added ahead of the
  // picture.
  const picture = await agora.RTM.client?.downloadMedia(mediaId)
  const content = picture ? await blob2base64(picture) : ''
  const line = { type: chatType.imageReceived, status: sendStatus.done, content }
  addToDialogList(agora, { ...personOf(agora, sender), ...line }, isGroup)
}

export async function receivedFile(
  agora: AgoraClass,
  { mediaId, fileName, size }: MediaMessage,
  sender: string,
  isGroup: boolean,
): Promise<void> {
  const controller = new AbortController()
  const file: ChatFile = { name: fileName, total: size, current: 0, controller, blob: null }
  const head = { ...personOf(agora, sender), type: chatType.fileReceived, file }
  const line = addToDialogList(agora, head, isGroup)
  // Progress and result are written to the file of the line that addToDialogList returned, not to
  // the object built above.
  const progress = line.file as ChatFile
  const blob = await agora.RTM.client?.downloadMedia(mediaId, {
    cancelSignal: controller.signal,
    // With 500 of 2000 bytes loaded, current becomes 500 and total 2000, replacing the size the
    // message announced.
    onOperationProgress({ currentSize, totalSize }) {
      Object.assign(progress, { current: currentSize, total: totalSize })
    },
  })
  // A download that yields nothing marks the line as failed and leaves its blob null.
  if (blob) progress.blob = blob
  else line.status = sendStatus.failed
}

/** A voice note; its length stands in the description. */
export async function receivedAudio(agora: AgoraClass, call: CommandCall): Promise<void> {
  const { fields, message, sender, isGroup } = call
  // A RAW message has no media to fetch, so it adds no line.
  if (message.messageType === 'RAW') return
  const blob = (await agora.RTM.client?.downloadMedia(message.mediaId)) ?? null
  const line = { type: chatType.voiceReceived, status: sendStatus.done, content: fields[0] ?? '' }
  addToDialogList(agora, { ...personOf(agora, sender), ...line, file: { blob } }, isGroup)
}
