import { type AgoraChatItem, type ChatFile, sendStatus } from '../messages/chat-item'

type Kind = 'text' | 'voice' | 'file' | 'image'

/** Looks of a chat line, by its type. Own ones stand on the right. */
const bubbles: Record<number, { kind: Kind; own: boolean }> = {
  1: { kind: 'text', own: true },
  2: { kind: 'text', own: false },
  3: { kind: 'voice', own: false },
  4: { kind: 'voice', own: true },
  5: { kind: 'file', own: true },
  6: { kind: 'file', own: false },
  7: { kind: 'image', own: true },
  8: { kind: 'image', own: false },
}

export function bubbleOf({ type }: Pick<AgoraChatItem, 'type'>): { kind: Kind; own: boolean } | undefined {
  return bubbles[type]
}

/** A file is still on its way. */
export function isTransferring({ file, status }: AgoraChatItem): boolean {
  const { current, total } = file as ChatFile
  return current !== total && status !== sendStatus.done
}
