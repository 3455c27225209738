import type { ConnectionState, LocalStream } from '#platform/rtc/web-library'
import type { VideoItem } from './player/player'

/** Somebody in the class's room: "u-" and the user's id for a student, "t-" and a number for the teacher. */
export interface ClassMember {
  id: string
  isLocal?: boolean
  isTeacher?: boolean
}

/** How far the student has come with the lesson's video. */
export interface ClassVideoInfo {
  /** Start of the lesson in milliseconds, followed by the course's id: too long for a number. */
  id?: string
  data?: VideoItem | null
  /** Second at which the video goes on. */
  currentTime?: number
  questionId?: number | null
  /** Furthest second that the student has reached. */
  limitTime?: number
  /** False when the video was left paused. */
  playStatus?: boolean
  end?: boolean
  /** Python classes only. */
  level?: number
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
  startLocalPreview(element?: HTMLElement): void
  stopLocalPreview(): void
  startRemoteView(member: string, element: HTMLElement): void
  stopRemoteView(member: string): void
  /** Without a member: the student's own microphone. */
  unmuteAudio(member?: string): void
  muteAudio(member?: string): void
}

export type CourseWorkStatus = 'uploading' | 'success' | 'fail'

/** What the shell's player and media views read of the controller of a class. */
export interface ClassroomController {
  /** The teacher has locked the controls of the lesson's video. */
  videoLock: boolean
  inClass: boolean
  classVideoInfo: ClassVideoInfo
  collectData: {
    deviceData: {
      /** Use of each core in percent. */
      cpu: { usage: number[] }
      /** Free memory in bytes; 0 where it can't be told. */
      memory: { free: number }
    }
  }
  webrtc: ClassroomRtc | null
  roomStatus: {
    /** The student sits at the round table. */
    roundTableModel: boolean
  }
  socket: {
    sendVideo(state: { inReviewVideo: boolean }): Promise<void>
    /** Tells the teacher how far the upload of a course work is. */
    courseWorkSocket?: { sendCourseWork(fields: { status: CourseWorkStatus }): Promise<void> }
  } | null
  /** The chat; its reports reach the teacher's client. */
  webim?: { sendCustomMessage(report: { type: string; [field: string]: unknown }): Promise<void> } | null
  /** Address of the downloaded copy of a video, or the address itself. */
  getLocalVideoUrl(address: string): string
  /** Opens or closes the chat, with the pictures of the class and the student's stars. */
  setImVisible(visible: boolean): void
  setClassVideoInfo(fields: ClassVideoInfo): void

  /** A Python class works on its tasks, or on what is to be done after it. */
  switchPatterne?: 'classRoom' | 'afterClass' | ''
  homeWorkId?: number | string
  /** The student may hand in the task. */
  submitHomeworkButton?: boolean
  setSwitchPatterne?(state: {
    mode?: 'classRoom' | 'afterClass' | ''
    homeWorkId?: number | string
    submitHomeworkButton?: boolean
  }): void
}
