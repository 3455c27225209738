import type { MediaKind } from '#common/school/media-room'

interface RoomView {
  /** The own person's id. */
  own: string | undefined
  isGroupChat: number
  /** Students at the round table. */
  rList: readonly number[]
}

export type Wanted = 'all' | 'voice' | 'nothing'

export const receivedKinds: Record<Wanted, readonly MediaKind[]> = {
  all: ['audio', 'video'],
  voice: ['audio'],
  nothing: [],
}

/** What the student receives of somebody in the room: "t-" and a number for a teacher, "u-" and the id for a student. */
export function wantedOf(person: string, { own, isGroupChat, rList }: RoomView): Wanted {
  const isClose = person.startsWith('t') || rList.includes(Number(person.slice(2)))
  if (person !== own && isClose) return 'all'
  return isGroupChat ? 'voice' : 'nothing'
}
