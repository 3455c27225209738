/** What travels between the service's rooms for sound and picture and the people in them. Spelled so by the service. */

export const mediaRoomPath = '/media-room/socket'

export type MediaKind = 'audio' | 'video'

export interface RoomEntry {
  /** Number or name. */
  room: number | string
  /** "u-" and the student's id, or "t-" and the teacher's. */
  person: string
  /** The service's signature for this person. */
  signature: string
}

export interface RoomMember {
  person: string
  /** What the others can receive of this member. */
  sends: MediaKind[]
}

/** One step by which two members come to a connection of their own. The service only hands it on. */
export interface Signal {
  /** The connection's id. */
  connection: string
  description?: RTCSessionDescriptionInit
  candidate?: RTCIceCandidateInit
  /** The receiver wants nothing any more. */
  end?: true
}

/** What the service sends, with the arguments. */
export type RoomEvents = {
  /** The others; the first thing after each entry. */
  members: [others: RoomMember[]]
  /** Somebody has come, or sends something else than before. */
  member: [member: RoomMember]
  left: [person: string]
  signal: [from: string, signal: Signal]
  /** The person has been taken out of the room. */
  removed: []
}

/** What a member sends. */
export type MemberEvents = {
  sends: MediaKind[]
  signal: Signal & { to: string }
}
