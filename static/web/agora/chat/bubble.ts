import { type ChatFile, type ChatMessage, chatType, sendStatus } from './chat-message'

type Kind = 'text' | 'voice' | 'file' | 'image'

/** Looks of a chat line, by its type. Own ones stand on the right. */
const bubbles: Record<number, { kind: Kind; own: boolean }> = {
  [chatType.textSent]: { kind: 'text', own: true },
  [chatType.textReceived]: { kind: 'text', own: false },
  [chatType.voiceReceived]: { kind: 'voice', own: false },
  [chatType.voiceSent]: { kind: 'voice', own: true },
  [chatType.fileSent]: { kind: 'file', own: true },
  [chatType.fileReceived]: { kind: 'file', own: false },
  [chatType.imageSent]: { kind: 'image', own: true },
  [chatType.imageReceived]: { kind: 'image', own: false },
}

export function bubbleOf({ type }: Pick<ChatMessage, 'type'>): { kind: Kind; own: boolean } | undefined {
  return bubbles[type]
}

/** A file is still on its way. */
export function isTransferring({ file, status }: ChatMessage): boolean {
  const { current, total } = file as ChatFile
  return current !== total && status !== sendStatus.done
}
