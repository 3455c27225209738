/** What travels over the socket of a live class. Spelled so by the class server and the teacher's client. */

import type { CanvasInfo, Drawing } from './drawing-board'

export const classSocketPath = '/front_server_path/websocket'

export enum SocketEvent {
  CONNECT = 'connect',
  DISCONNECT = 'disconnect',
  CONNECT_ERROR = 'connect_error',
  ERROR = 'error',
  JOIN = 'join',
  /** How far the student is with the lesson's video; the server asks for the whole record with VIDEO_INFO. */
  VIDEO = 'video',
  VIDEO_INFO = 'VI',
  SCRATCH_CHANGE = 'SC',
  SCRATCH_SWITCH = 'SS',
  SCRATCH_SWITCH_CONFIRM = 'SSC',
  HOMEWORK_CHANGE = 'HC',
  HOMEWORK_INFO = 'HI',
  CANVAS_SWITCH = 'CS',
  CANVAS_SWITCH_ROLE = 'CRC',
  CANVAS_CHANGE = 'CC',
  DEVICE_CHANGE = 'DC',
  PYTHON_SWITCH = 'PS',
  PYTHON_SWITCH_CONFIRM = 'PSC',
  /** A list of changes from the student, or a newer record from the server. */
  UPDATE_SIGNALLING = 'RSC',
  CHECK_ROOM_VERSION = 'CRV',
  COMMAND_MSG = 'CMD_MSG',
}

/**
 * Whose screen is shown: nobody's, the student's to the teacher, or the teacher's to the student. Spelled so by the class
 * server and the teacher's client.
 */
export enum SnapshotStatus {
  default = 'default',
  snapshot = 'snapshot',
  synsnapshot = 'synsnapshot',
}

/** Switches whose screen is shown. */
export interface ScratchSwitch {
  status: SnapshotStatus
  /** Changes a second at most, of those that may be dropped. */
  fps?: number
  /** The teacher's project, with `synsnapshot`. */
  projectUrl?: string
}

/** The student's project, as the teacher's client gets it when it begins to watch. */
export interface WatchedProject {
  data: ArrayBuffer
  /** Size of the student's page. Spelled so by the teacher's client. */
  redio: { w: number; h: number }
}

/** Another project is open on the student's watched screen. */
export interface ScratchSwitchConfirm {
  status: SnapshotStatus.snapshot
  /** Whether `data` is the file itself or its address. */
  type: 'binary' | 'url'
  data: ArrayBuffer | string
  redio: WatchedProject['redio']
}

/** The same switch in a Python class. */
export interface PythonSwitch {
  status: SnapshotStatus
  projectUrl?: string
  userId?: string
}

export enum RoomChangeType {
  /** Round table. */
  RRC = 'RRC',
  /** The student's own status. */
  RSC = 'RSC',
  /** What everybody in the room sees. */
  RPC = 'RPC',
}

/** A `code` other than 0 is a refusal. */
export interface SocketAnswer<Data = unknown> {
  code?: number
  message?: string
  data?: Data
}

export interface JoinOption {
  roomId: number | null
  token: string
  /** "u-" and the student's id. */
  userId: string
  role: 'owner' | 'operator' | 'audience'
  version: string
  appid: number
}

/** What the server holds of the student when a join succeeds; each member belongs to one sub-channel. */
export interface JoinAnswer {
  video?: { version?: number }
  homework?: Partial<HomeworkInfo>
  scratch?: { status?: SnapshotStatus }
  canvas?: Partial<CanvasInfo>
  canvasData?: Partial<Drawing>
  roomStatus?: RoomStatusData
}

/** How far the student is with the lesson's video. */
export interface VideoInfo {
  totalSeconds: number
  /** The question that is open at a pause point; 0: none. */
  questionId: number | null
  currTime: number
  videoId: number
  pause: boolean | null
  end: boolean
  courseware: { level: number; secondLevel: number; title: string }
  /** The student watches the video again in the preview window. */
  inReviewVideo: boolean
  /** Moment of the student's last own pause in milliseconds; 0: none. */
  manualPauseTime: number | null
  buffer: number
  version: number
}

/** The student's computer, as the teacher's side sees it. Numbers below 0 are not known yet. */
export interface DeviceReport {
  version: number
  /** In percent. */
  batteryLevel: number
  /** The device check is running. */
  checkDeviceFlag: boolean
  /** 1: charging, 2: not charging, 0: the computer tells nothing. */
  charging: number
  rtcModel: 'none' | 'webTrtc' | 'electronTrtc'
  /** What the last device check has found. */
  deviceStatus: {
    mic: number
    camera: number
    ua: string
    /** Speeds in KB/s, and milliseconds; a text before the first check. */
    network: number | string
    uploadSpeed: number | string
    ping: number | string
    audio: number
    time: number
    autoCheckCamera: 0 | 1
    autoCheckMic: 0 | 1
    summaryLevel: number
    screenPlugIn: number
  }
  /** In bytes. */
  memory: { total: number; free: number; app: number }
  /** In percent. */
  cpu: { usage: number[]; app: number }
  trtc: { initFlag: boolean }
}

/** How the student does with the open question or task. */
export interface HomeworkInfo {
  status: 'default' | 'uploading' | 'success' | 'fail'
  version: number
  /** Wrong answers to the open question. */
  errorCount: number
  /** How often the student has looked at the task, and at the lesson's video again. */
  checkTaskCardCount: number
  reviewVideoCount: number
  /** Of the upload, in percent. */
  progress?: number
  /** Moment in milliseconds at which the upload began. */
  submitTime?: number
  retry?: number
  questionType?: string
}

/** One change of the student's status or of the room, sent as a list. */
export interface SignallingStatusItem {
  type: RoomChangeType
  /** A status key that names the change. */
  operation: string
  data: unknown
  userId?: string
}

/** The student's status as the server keeps it; only a newer version counts. */
export interface StudentStatusRecord {
  version: number
  raiseHandStatus?: number
  /** Moment at which the hand went up, in seconds since 1970. */
  raiseHandTime?: number
  prohibitRaiseHandStatus?: boolean
  lock?: boolean
  videoLock?: boolean
  videoPlay?: boolean
  studentAudioStatus?: boolean
  busyStatus?: boolean
  teacherCameraSetTopStatus?: boolean
  teacherCameraStatus?: boolean
  teacherAudioStatus?: boolean
  /** 0: voices only. */
  classModel?: number
  classStage?: unknown
  studentIsGroupChat?: boolean
  integrals?: number | null
  roleType?: number | null
  integralsSkip?: unknown
}

/** Reward stars of a student, as everybody in the room sees them. */
export interface PublicStatus {
  id: number
  integrals: number | null
  roleType: number | null
  integralsSkip: unknown
}

/** Who can be seen and heard; 0: the device was not found. The student's client tells it by the first two names. */
export interface GroupChatMember {
  id: number
  autoCheckCamera?: number
  autoCheckMic?: number
  auto_check_camera?: number
  auto_check_mic?: number
}

export interface RoomLists {
  /** The room's group in the messaging service. */
  groupId: string | null
  /** 1: the group voice chat is on. */
  isGroupChat: number
  extData: string
  /** Students at the round table. */
  rList: number[]
  /** Who sits in the round table's centre: "u-" or "t-" and an id. */
  rCenterID: string | null
  /** Students whose microphone is connected at the round table. */
  rUnicomList: { userId: number }[]
  /** Students who wait for the microphone. */
  rRaiseList: { userId: number; timeStamp: number }[]
  /** Students queue for the microphone instead of talking freely. */
  rIsRaiseMode: boolean
  rBannedList: number[]
  /** Students who see the teacher's screen. */
  screenShareList: number[]
  groupChatList: GroupChatMember[]
  publicList: PublicStatus[]
}

/** Of a student for whom the teacher has not steered anything yet. */
export const newStatus = {
  raiseHandStatus: 3,
  raiseHandTime: 0,
  prohibitRaiseHandStatus: false,
  lock: false,
  videoLock: false,
  videoPlay: false,
  studentAudioStatus: true,
  busyStatus: false,
  teacherCameraSetTopStatus: false,
  teacherCameraStatus: false,
  teacherAudioStatus: false,
  classModel: 1,
  studentIsGroupChat: false,
} satisfies Partial<StudentStatusRecord>

/** A room in which nothing has happened yet. */
export const emptyRoom: Readonly<RoomLists> = {
  groupId: null,
  isGroupChat: 0,
  extData: '',
  rList: [],
  rCenterID: null,
  rUnicomList: [],
  rRaiseList: [],
  rIsRaiseMode: true,
  rBannedList: [],
  screenShareList: [],
  groupChatList: [],
  publicList: [],
}

export interface RoomStatusData extends Partial<RoomLists> {
  studentStatus?: StudentStatusRecord
  /** In the answer to a list of changes: the new version of the student's status. */
  version?: number
}
