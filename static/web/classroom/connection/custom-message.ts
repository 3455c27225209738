import type { ImMessage } from '#platform/messaging/messaging'

/**
 * The record of a custom message: a voice note, a picture, a command of the teacher, a report of the student. Spelled so
 * by the teacher's client.
 */
export interface CustomMessageData {
  /** A value of `customType`, or "SOUND_MESSAGE". */
  type: string
  sequenceNumber?: number
  title?: string
  value?: string | number
  status?: boolean
  isSystem?: boolean
  /** For the other client alone, no line to show. */
  hidden?: boolean
  url?: string
  duration?: number
  [field: string]: unknown
}

/** The record of a custom message; undefined when there is none, or none that can be read. */
export function customData({ elements }: Pick<ImMessage, 'elements'>): CustomMessageData | undefined {
  const [element] = elements
  if (element?.type !== 'custom') return
  try {
    const data = JSON.parse(element.data)
    return typeof data?.type === 'string' ? data : undefined
  } catch {
    // Another client's mistake must not stop the other messages.
  }
}
