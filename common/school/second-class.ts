/** What travels over the socket of the second live classroom. Spelled so by the class server and the teacher's client. */

/** Both live classrooms use one path; the type in the query tells them apart. */
export const secondClassType = '1'

/** The values are spelled so by the class server and the teacher's client; the keys are ours. */
export const AgoraSocketEvents = {
  CLASS_TIME: 'remindHowLongTheClassSinceBegin',
  CLASS_BEGIN: 'classIsBegin',
  CLASS_OVER: 'classIsOver',
  SYNC_COMMAND_LOG: 'synchronizedHistorcialLog',
  SYNC_PPT_HISTORY: 'synchronizedPPTCanvasHistory',
  SYNC_ALL_STATUS: 'synchronizedAllStatus',
  STU_JOIN: 'studentsJoinTheClass',
  STU_LEAVE: 'studentsLeaveTheClass',
  STU_TEST_SCHEDULE: 'studentsTesting',
  STU_MUTE_TOGGLE: 'toggleStudentsMicrophone',
  STU_FETCH_CAMERA: 'fetchStudentsCamera',
  STU_FETCH_SCREEN: 'fetchStudentsShareScreen',
  STU_DEVICE_INFO_CHANGED: 'studentsDevicesStatusChanged',
  STU_AUDIO_CONNECTING: 'straightConnectingMicWithStudents',
  STU_AUDIO_ONLY_MODE: 'toggleStudentsAudioOnlyMode',
  STU_WATCHING_COURSE_VIDEO: 'studentsIsWatchCourseVideo',
  STU_FINISHED_COURSE: 'studentHaveFinishedCourse',
  STU_PAUSE_VIDEO: 'studentsPausedVideo',
  STU_DOING_EXERCISE: 'studentsIsDoingExercise',
  STU_RECEIVED_REWARDS: 'studentsGainHisMiyouStar',
  STU_EXERCISE_RESULT: 'studentsExerciseResult',
  STU_UPLOAD_HOMEWORK: 'studentsUploadHomeworks',
  STU_RECEIVED_VIDEO: 'studentsReceivedCourseVideo',
  STU_CAMERA_STATUS: 'studentsCameraStatus',
  STU_SHARE_STATUS: 'studentsSharingStatus',
  STU_RECEIVED_PROJECT: 'studentsReceivedProject',
  STU_RECEIVED_QUESTION: 'studentsReceivedMainQuestion',
  STU_RECEIVED_HOMEWORK: 'studentsReceivedHomework',
  STU_RECEIVED_SCREEN: 'studentsReceivedShareScreen',
  STU_TEA_CAMERA: 'teacherCameraStatusInStudent',
  STU_TEA_MIC: 'teacherMicrophoneStatusInStudent',
  TEACHER_SHARING: 'teacherIsSharingHerScreen',
  TEACHER_AUDIO_HOMEWORK: 'teacherAuditStudentsWorks',
  TEACHER_JOIN: 'teacherJoinTheClass',
  TEACHER_LEAVE: 'teacherLeaveTheClass',
  MODE_NORMAL: 'normalClassMode',
  MODE_ROUND_TABLE: 'everybodyYallingTogether',
  MODE_PPT_ILLUSTRATE: 'watchPPT',
  PPT_CANVAS_UPDATE: 'pptCanvasPannelIsUpdate',
  HELPER_CANVAS_UPDATE: 'helperCanvasPannelIsUpdate',
  SYNC_HELPERS_HISTORY: 'fetchHelpersCanvasHistory',
  PPT_HELPERS_STATUS: 'PPTHeplersJoinOrLeave',
  PPT_PAGE_CHANGED: 'PPTPageAmountChanged',
  REST_TIME_UPDATE: 'updateRestTime',
} as const
export type AgoraSocketEvent = (typeof AgoraSocketEvents)[keyof typeof AgoraSocketEvents]

/** The one argument of every event that a student's page sends. */
export interface AgoraSocketMessage<Data = unknown> {
  /** "u-" and the student's id. */
  id: string
  role: 'student'
  data: Data
}

/**
 * A student of the class, as every page tells the class server. Ids are those of sound, picture, messages and class
 * socket: "u-" and the student's number.
 */
export interface ClassStudent {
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

export interface ClassTeacher {
  /** "t-" and the teacher's number. */
  id: string
  /** "t-s-" and the number: the teacher's screen. */
  shareId: string
  name: string
  phone: string
  avatar: string
}

/** What the class server keeps of a member of the class. */
export interface MemberStatus {
  class_is_begin?: boolean
  star?: number
  /** How far the student is with the lesson's video, in seconds, and the question that was asked last. */
  video?: {
    current_time: number
    /** Spelled so by the class server. */
    farest_time: number
    next_questions_id: number | string
    video_id: number | string
  }

  /** The slides are open. */
  is_in_ppt_mode?: boolean
  current_ppt_page?: number
  /** The student draws on the slides. */
  is_ppt_helpers?: boolean

  is_in_round_table?: boolean
  /** In the middle of the round table. */
  is_in_center?: boolean
  /** The others at the table do not hear this member. */
  is_audio_mute?: boolean
}

/** By member: from it a page that was loaded anew takes over how things stand. */
export type ClassStatusCache = Record<string, MemberStatus>

/** Opens the socket: the token says who really sends. */
export interface SecondClassEntry {
  token: string
}
