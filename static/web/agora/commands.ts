import { type AgoraSocketEvent, AgoraSocketEvents as events } from '#common/school/second-class'
import type { ChannelMessage } from '#platform/messaging/channel-library'
import { classKeys } from '../class-window/class-keys'
import type { AgoraClass } from './agora-class'
import {
  controlCanvasByHost,
  fetchHelpersHistory,
  inviteDrawTogetherPPT,
  joinPPTClass,
  leavePPTClass,
  switchPPT,
} from './board/slides'
import { classIsOver } from './class-over'
import { emitSocketActions } from './class-socket'
import { testAgain } from './device-test/testing'
import { loadProjectFile } from './ide-frame'
import { reloadPage } from './leave'
import { controlVideoPlayer, watchVideoAndDoExercise } from './lesson/course-video'
import { loadMainQuestion, skipQuestionsAndWatchVideo } from './lesson/questions'
import { receiveStars } from './lesson/stars'
import { beginAudioOnlyMode, endAudioOnlyMode } from './media/own-media'
import { createShareScreenTrack } from './media/screen-share'
import { toggleTeacherCamera, toggleTeacherMicrophone } from './media/teacher-media'
import { receivedAudio } from './messages/receiving'
import { noted } from './noted'
import { classIsBegin } from './notices'
import { openAllClassmatesMicrophone, toggleRoundTableAudio } from './round-table/classmates'
import { switchRoundTableCenterScreen, updateRoundTableList } from './round-table/membership'

/** What a command gets: the description's fields behind the command's own, and the message as it came. */
export interface CommandCall {
  fields: string[]
  message: Exclude<ChannelMessage, { text: string }>
  sender: string
  /** It came through the channel. */
  isGroup: boolean
}

export interface TeacherCommand {
  /** Found anywhere in the description. */
  text: string
  run(agora: AgoraClass, call: CommandCall): unknown
  /** It moves the lesson, by its fields alone, and waits until that is back on a page that is loaded anew. */
  movesLesson?: true
  /** What the class server is told right away, whatever comes of the command; the class's id goes along. */
  reports?: [event: AgoraSocketEvent, fields?: object][]
}

/**
 * What the teacher can command, spelled so by the teacher's client. The first text that a description holds decides: the
 * order counts.
 */
const teacherCommands: TeacherCommand[] = [
  { text: '语音', run: receivedAudio },
  { text: '获取屏幕', run: createShareScreenTrack },
  { text: '获取摄像头', run: endAudioOnlyMode, reports: [[events.STU_CAMERA_STATUS, { status: true }]] },
  { text: '纯音模式', run: beginAudioOnlyMode, reports: [[events.STU_CAMERA_STATUS, { status: false }]] },
  // From the table no film would open.
  { text: '进入圆桌', movesLesson: true, run: (agora, call) => updateRoundTableList(agora, call, true) },
  { text: '退出圆桌', movesLesson: true, run: (agora, call) => updateRoundTableList(agora, call, false) },
  {
    text: '禁用老师麦克风',
    run: agora => toggleTeacherMicrophone(agora, true),
    reports: [[events.STU_TEA_MIC, { status: false }]],
  },
  {
    text: '启用老师麦克风',
    run: agora => toggleTeacherMicrophone(agora, false),
    reports: [[events.STU_TEA_MIC, { status: true }]],
  },
  {
    text: '禁用老师视频',
    run: agora => toggleTeacherCamera(agora, true),
    reports: [[events.STU_TEA_CAMERA, { status: false }]],
  },
  {
    text: '启用老师视频',
    run: agora => toggleTeacherCamera(agora, false),
    reports: [[events.STU_TEA_CAMERA, { status: true }]],
  },
  { text: '圆卓下麦', run: toggleRoundTableAudio },
  { text: '全体上麦', run: openAllClassmatesMicrophone },
  {
    text: '课程视频',
    movesLesson: true,
    run: (agora, { fields: [video] }) => watchVideoAndDoExercise(agora, video),
    reports: [[events.STU_RECEIVED_VIDEO]],
  },
  { text: '展示自我', run: switchRoundTableCenterScreen },
  { text: '继续上课', movesLesson: true, run: skipQuestionsAndWatchVideo },
  {
    text: '主问题',
    movesLesson: true,
    run: (agora, { fields: [question] }) => loadMainQuestion(agora, question),
    reports: [[events.STU_RECEIVED_QUESTION]],
  },
  {
    text: '课程配套',
    movesLesson: true,
    run: (agora, { fields: [sample] }) => loadProjectFile(agora, sample),
    reports: [[events.STU_RECEIVED_PROJECT]],
  },
  { text: '发放米优星', run: (agora, { fields: [ids, amount] }) => receiveStars(agora, ids, amount) },
  { text: '播放视频', movesLesson: true, run: agora => controlVideoPlayer(agora, true) },
  { text: '暂停视频', movesLesson: true, run: agora => controlVideoPlayer(agora, false) },
  { text: '正式上课', run: classIsBegin },
  { text: '下课', run: classIsOver },
  {
    text: '加入ppt画板',
    run(agora, { fields }) {
      joinPPTClass(agora, fields[0], fields[1], fields[2])
      fetchHelpersHistory(agora)
    },
    reports: [[events.MODE_PPT_ILLUSTRATE, { status: true }]],
  },
  {
    text: '离开ppt画板',
    run: leavePPTClass,
    reports: [[events.MODE_PPT_ILLUSTRATE, { status: false }]],
  },
  { text: '邀请ppt画板', run: inviteDrawTogetherPPT },
  { text: '切换ppt画板', run: switchPPT },
  { text: '协作者', run: (agora, { fields: [deed] }) => controlCanvasByHost(agora, deed) },
  {
    text: '连麦模式',
    run(agora, { fields: [student] }) {
      agora.is_audio_connecting = student === agora.me.id
    },
  },
  { text: '刷新', run: reloadPage },
  { text: '测试设备', run: testAgain, reports: [[events.STU_TEST_SCHEDULE, { status: true }]] },
]

function commandIn(description: string): TeacherCommand | undefined {
  return teacherCommands.find(({ text }) => description.includes(text))
}

const callOf = (message: CommandCall['message'], sender: string, isGroup: boolean): CommandCall => ({
  fields: message.description.split('||').slice(1),
  message,
  sender,
  isGroup,
})

const carryOut = (agora: AgoraClass, { text, run }: TeacherCommand, call: CommandCall) =>
  void noted(text, (async () => run(agora, call))())

/** Carries out a command. Only the teacher's count; voice notes come from everybody. */
export function receivedCustomMessageFromChannel(
  agora: AgoraClass,
  message: CommandCall['message'],
  sender: string,
  isGroup: boolean,
): void {
  if (message.messageType === 'RAW' && sender !== agora.teacher.id) return
  const command = commandIn(message.description)
  if (!command) return
  if (command.movesLesson && !agora.lesson_is_back) wait(message.description)
  else carryOut(agora, command, callOf(message, sender, isGroup))
  for (const [event, data] of command.reports ?? [])
    emitSocketActions(agora, event, { class_id: agora.course_info.class_id, ...data })
}

/** Another reload does not lose it. */
function wait(type: string): void {
  classKeys.waitingCommands.write([...(classKeys.waitingCommands.read() ?? []), { type }])
}

/** The lesson is where the student has left it: what the teacher has sent meanwhile follows. */
export function lessonIsBack(agora: AgoraClass): void {
  if (agora.lesson_is_back || agora.is_over) return
  agora.lesson_is_back = true
  const waiting = classKeys.waitingCommands.read() ?? []
  classKeys.waitingCommands.forget()
  for (const { type: description } of waiting) {
    const message = { messageType: 'RAW', description, rawMessage: new Uint8Array() } as const
    carryOut(agora, commandIn(description)!, callOf(message, agora.teacher.id, false))
  }
}
