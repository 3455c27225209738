export const chatType = {
  textSent: 1,
  textReceived: 2,
  voiceReceived: 3,
  voiceSent: 4,
  fileSent: 5,
  fileReceived: 6,
  imageSent: 7,
  imageReceived: 8,
} as const

export const sendStatus = { sending: 1, failed: 2, done: 3 } as const

export interface ChatFile {
  name: string
  /** In bytes. */
  total: number
  current: number
  /** A received file, once it is here. */
  blob: Blob | null
}

/** One line of the chat. */
export interface ChatMessage {
  id: number
  name: string
  avatar?: string
  /** Who has written a received line; the teacher without it. */
  sender?: 'student' | 'teacher'
  type: (typeof chatType)[keyof typeof chatType]
  status?: (typeof sendStatus)[keyof typeof sendStatus]
  /** The text, a picture as a data address, or a voice note's seconds. */
  content?: string | number
  /** "YYYY-MM-DD HH:MM:SS" */
  time: string
  file?: ChatFile | { blob: Blob | null }
}
