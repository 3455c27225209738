import type { Socket } from 'socket.io-client'
import { markRaw, shallowReactive } from 'vue'
import type {
  DeviceTrack,
  LocalTrack,
  MediaDevice,
  MicrophoneTrack,
  RemoteAudioTrack,
  RemoteUser,
  RemoteVideoTrack,
  TrackKind,
} from '#platform/rtc/track-library'
import type { IdeHandle } from '../class-window/ide-adapter'
import { type BoardFields, type BoardWidgets, newBoardFields } from './board/board-fields'
import type { CourseInfo } from './course-info'
import { type DeviceTestFields, newDeviceTestFields } from './device-test/device-fields'
import { type LessonFields, type LessonWidgets, newLessonFields } from './lesson/lesson-fields'
import type { RtcMediaClient } from './media/rtc-media-client'
import type { AgoraChatItem } from './messages/chat-item'
import type { RtmChannelClient } from './messages/rtm-channel-client'
import { newTableFields, type TableFields, type TableWidgets } from './round-table/table-fields'

/** Somebody's picture or sound that can be received. */
export interface PublishedMedia {
  user: RemoteUser
  mediaType: TrackKind
}

/** A student of the class. Ids are those of sound, picture, messages and class socket: "u-" and the student's number. */
export interface AgoraStudent {
  id: string
  name: string
  mobile: string
  /** "u-s-" and the number: the student's screen. */
  shareId: string
  platform: 1
  avatar: string
  star: number
  onlineStatus: boolean
}

export interface AgoraTeacher {
  /** "t-" and the teacher's number. */
  id: string
  /** "t-s-" and the number: the teacher's screen. */
  shareId: string
  name: string
  phone: string
  avatar: string
  video_track: RemoteVideoTrack | null
  audio_track: RemoteAudioTrack | null
  share_video_track: RemoteVideoTrack | null
  share_audio_track: RemoteAudioTrack | null
  /** What the teacher's camera and microphone send, at most one entry of each kind. */
  stream_info: PublishedMedia[]
  /** The same of the teacher's screen. */
  share_info: PublishedMedia[]
}

/** What the page can ask of its widgets, by the names in `page-layers`; nothing while one is not there. */
export interface WidgetOperations extends LessonWidgets, BoardWidgets, TableWidgets {
  /** The countdown to the lesson; `hide`: it is over. */
  timer?: { hide: boolean; close(): void }
}

/** Everything that the page knows of its class. Operations change it, widgets show it. The names are ours. */
export interface AgoraClass extends LessonFields, DeviceTestFields, BoardFields, TableFields {
  // People and class
  me: {
    id: string
    shareId: string
    name: string
    mobile: string
    avatar: string
    star: number
    video_track: DeviceTrack | null
    audio_track: MicrophoneTrack | null
    /** With the screen's sound, a pair. */
    share_track: LocalTrack | [video: LocalTrack, audio: LocalTrack] | null
  }
  teacher: AgoraTeacher
  /** Everybody in the class, the student too. */
  students: AgoraStudent[]
  course_info: CourseInfo
  /** The lesson's room: what is kept of the open work opens again only there. */
  room_id: number
  /** Booked start as local time, "YYYY-MM-DD HH:MM:SS". */
  start_time: string
  TRTC: { client: RtcMediaClient | null; appId: string; token: string; share_token: string; channel: string }
  RTM: { client: RtmChannelClient | null; appId: string; token: string; channel: string }
  socket: Socket | null
  /** The IDE in its frame, once it has loaded. */
  ide: IdeHandle | null
  /** Resolves once the student's own project of this class is open in it. */
  work_opened: Promise<void>
  widgets: WidgetOperations
  /** What ends the timers and listeners that live as long as the page. */
  endings: (() => void)[]

  // Layout and cards
  /** The side panel with pictures and chat. */
  open: boolean
  loadingMask: boolean
  loadingProgress: number
  /** The teacher's screen is shown. */
  isSharing: boolean
  ready_to_class_pop: boolean
  class_begins_pop: boolean
  /** From here on nothing leaves on the class socket. */
  is_over: boolean
  /** The page is going away. */
  has_left: boolean

  // Sound and picture
  audio_device: MediaDevice[]
  video_device: MediaDevice[]
  /** Places of the chosen ones in these lists. */
  current_audio_input: number
  current_video_input: number
  /** Level of the microphone, 0 to 100. */
  volume: number
  /** The student receives the teacher's microphone and camera. */
  teacher_audio: boolean
  teacher_video: boolean
  /** The teacher talks with this student alone. */
  is_audio_connecting: boolean
  is_audio_only_mode: boolean
  /** The teacher has asked for the student's screen, and for nothing else since. */
  share_wanted: boolean

  // Chat
  /** Every line of the chat. */
  c2c_dialog_list: AgoraChatItem[]
  /** Those that were sent or received at the round table. */
  group_dialog_list: AgoraChatItem[]
}

export function newAgoraClass(): AgoraClass {
  return {
    ...newLessonFields(),
    ...newDeviceTestFields(),
    ...newBoardFields(),
    ...newTableFields(),
    // Tracks and clients are no records: the page must not wrap them.
    me: shallowReactive({
      id: '',
      shareId: '',
      name: '',
      mobile: '',
      avatar: '',
      star: 0,
      video_track: null,
      audio_track: null,
      share_track: null,
    }),
    teacher: shallowReactive({
      id: '',
      shareId: '',
      name: '',
      phone: '',
      avatar: '',
      video_track: null,
      audio_track: null,
      share_video_track: null,
      share_audio_track: null,
      stream_info: [],
      share_info: [],
    }),
    students: [],
    course_info: {
      type: '',
      class_id: '',
      study_schedule_id: 0,
      course_id: 0,
      video: [],
      question: [],
      files: [],
      homework: [],
      others: '',
    },
    room_id: 0,
    start_time: '',
    TRTC: shallowReactive({ client: null, appId: '', token: '', share_token: '', channel: '' }),
    RTM: shallowReactive({ client: null, appId: '', token: '', channel: '' }),
    socket: null,
    ide: null,
    work_opened: Promise.resolve(),
    // Nothing is drawn anew when a widget comes or goes.
    widgets: markRaw<WidgetOperations>({}),
    endings: [],

    open: true,
    loadingMask: true,
    loadingProgress: 0,
    isSharing: false,
    ready_to_class_pop: false,
    class_begins_pop: false,
    is_over: false,
    has_left: false,

    audio_device: [],
    video_device: [],
    current_audio_input: 0,
    current_video_input: 0,
    volume: 0,
    teacher_audio: true,
    teacher_video: true,
    is_audio_connecting: false,
    is_audio_only_mode: false,
    share_wanted: false,

    c2c_dialog_list: [],
    group_dialog_list: [],
  }
}
