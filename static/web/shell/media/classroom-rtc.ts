import type { ConnectionState, LocalStream } from '#platform/rtc/web-library'

/** Somebody in the class's room: "u-" and the user's id for a student, "t-" and a number for the teacher. */
export interface ClassMember {
  id: string
  isLocal?: boolean
  isTeacher?: boolean
}

/** Sound and picture of a class, over one of two libraries. */
export interface ClassroomRtc {
  /** "web": the page shows the streams itself; "electron": the library draws and plays. */
  readonly trtcModel: 'web' | 'electron'
  readonly status: ConnectionState
  /** The entry into the room is under way. */
  readonly initFlag: boolean
  /** What is sent; always null with the desktop library. */
  readonly localStream: LocalStream | null
  /** Enters the room, or enters it anew. @param force also while an entry is under way */
  init(force?: boolean): Promise<void>
  /** Stays outside until the next `init`. @param active no lost connection may lead back */
  quit(active?: boolean): Promise<void>
  destroy(): Promise<void>
  /** Sends the screen in place of the camera, or the camera again. Fails when there is no screen to send. */
  switchStream(kind: 'camera' | 'screen', force?: boolean): Promise<void>
  /** The class has changed between voices only and pictures. */
  switchModel(): void
  /** Other classmates than before may see and hear the student. */
  followAudience(): void
  startLocalPreview(element?: HTMLElement): void
  stopLocalPreview(): void
  startRemoteView(member: string, element: HTMLElement): void
  stopRemoteView(member: string): void
  /** Without a member: the student's own microphone. */
  unmuteAudio(member?: string): void
  muteAudio(member?: string): void
}
