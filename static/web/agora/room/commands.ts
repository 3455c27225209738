import { type AgoraSocketEvent, AgoraSocketEvents as events } from '#common/school/second-class'
import type { ChannelMessage } from '#platform/messaging/channel-library'
import { WaitingCommands } from '../../class-window/waiting-commands'
import { noted } from '../connection/noted'
import type { Room, RoomOwners } from './room'

type RawMessage = Extract<ChannelMessage, { messageType: 'RAW' }>

/** What a command gets. */
interface CommandCall {
  /** Those of the description behind the command's own. */
  fields: string[]
  /** Some commands name a member in the bytes of their message. */
  text: string
  room: Room
}

interface TeacherCommand {
  /** Found anywhere in the description. */
  text: string
  run?(owners: RoomOwners, call: CommandCall): unknown
  /** It moves the lesson, by its fields alone, and waits until that is back on a page that is loaded anew. */
  movesLesson?: true
  /** The student is to go on in the project that comes with it. */
  bringsProject?: true
  /** What the class server is told right away, whatever comes of the command. */
  reports?: [event: AgoraSocketEvent, status?: boolean]
}

/**
 * What the teacher can command, spelled so by the teacher's client. The first text that a description holds decides: the
 * order counts.
 */
const teacherCommands: TeacherCommand[] = [
  // A voice note, which the chat takes.
  { text: '语音' },
  { text: '获取屏幕', run: ({ media }) => media.own.shareScreen() },
  {
    text: '获取摄像头',
    run: ({ media }) => media.own.showCamera(),
    reports: [events.STU_CAMERA_STATUS, true],
  },
  {
    text: '纯音模式',
    run: ({ media }) => media.own.onlyListen(),
    reports: [events.STU_CAMERA_STATUS, false],
  },
  // From the table no film would open.
  {
    text: '进入圆桌',
    movesLesson: true,
    run: ({ people }, { fields: [members, centre] }) => people.table.change(true, members, centre),
  },
  {
    text: '退出圆桌',
    movesLesson: true,
    run: ({ people }, { fields: [members, centre] }) => people.table.change(false, members, centre),
  },
  {
    text: '禁用老师麦克风',
    run: ({ media }) => media.teacher.want('audio', false, 'MUTETEACHER'),
    reports: [events.STU_TEA_MIC, false],
  },
  {
    text: '启用老师麦克风',
    run: ({ media }) => media.teacher.want('audio', true, 'UNMUTETEACHER'),
    reports: [events.STU_TEA_MIC, true],
  },
  {
    text: '禁用老师视频',
    run: ({ media }) => media.teacher.want('video', false, 'DISABLECAMERA'),
    reports: [events.STU_TEA_CAMERA, false],
  },
  {
    text: '启用老师视频',
    run: ({ media }) => media.teacher.want('video', true, 'ENABLECAMERA'),
    reports: [events.STU_TEA_CAMERA, true],
  },
  {
    text: '圆卓下麦',
    run({ people }, { text }) {
      // The flag stands behind the last hyphen: ids have hyphens too.
      const end = text.lastIndexOf('-')
      people.table.classmates.mute(text.slice(0, end).trim(), !text.slice(end).includes('true'))
    },
  },
  { text: '全体上麦', run: ({ people }) => people.table.classmates.hearAll() },
  {
    text: '课程视频',
    movesLesson: true,
    // One that is open goes on.
    run: ({ film }, { fields: [id] }) => film.isOpen || film.open(id),
    reports: [events.STU_RECEIVED_VIDEO],
  },
  { text: '展示自我', run: ({ people }, { text }) => people.table.moveToCentre(text.trim()) },
  { text: '继续上课', movesLesson: true, run: ({ film }) => film.skipQuestion() },
  {
    text: '主问题',
    movesLesson: true,
    bringsProject: true,
    run({ film }, { fields: [id] }) {
      // A page that is loaded anew knows the question by its own key.
      void film.askMainQuestion(id)
    },
    reports: [events.STU_RECEIVED_QUESTION],
  },
  {
    text: '课程配套',
    movesLesson: true,
    bringsProject: true,
    run: ({ work }, { fields: [id] }) => work.takeSample(id),
    reports: [events.STU_RECEIVED_PROJECT],
  },
  { text: '发放米优星', run: ({ people }, { fields: [ids, amount] }) => people.stars.grant(ids, amount) },
  { text: '播放视频', movesLesson: true, run: ({ film }) => film.play() },
  { text: '暂停视频', movesLesson: true, run: ({ film }) => film.pause() },
  { text: '正式上课', run: (_, { room }) => room.begin() },
  { text: '下课', run: (_, { room }) => room.endClass() },
  {
    text: '加入ppt画板',
    run({ whiteboard }, { fields: [width, height, slide] }) {
      whiteboard.open(width, height, slide)
      whiteboard.askForHelpers()
    },
    reports: [events.MODE_PPT_ILLUSTRATE, true],
  },
  {
    text: '离开ppt画板',
    run: ({ whiteboard }) => whiteboard.close(),
    reports: [events.MODE_PPT_ILLUSTRATE, false],
  },
  { text: '邀请ppt画板', run: ({ whiteboard }) => whiteboard.invite() },
  { text: '切换ppt画板', run: ({ whiteboard }) => whiteboard.turn() },
  { text: '协作者', run: ({ whiteboard }, { fields: [deed] }) => whiteboard.drawForStudent(deed) },
  {
    text: '连麦模式',
    run({ connection, steering }, { fields: [student] }) {
      steering.talksAlone = student === connection.me.id
    },
  },
  { text: '刷新', run: (_, { room }) => room.reload() },
  {
    text: '测试设备',
    async run({ deviceCheck }, { room }) {
      // Its time would stand still.
      room.rest.stop()
      await deviceCheck.again()
      room.askStatus()
    },
    reports: [events.STU_TEST_SCHEDULE, true],
  },
]

/** Carries out what the teacher's client sends. */
export class Commands {
  private readonly lesson = new WaitingCommands(
    ({ type }) => this.carryOut(type),
    ({ type }) => commandIn(type)?.bringsProject === true,
  )

  constructor(readonly room: Room) {
    const { events } = room.owners.connection.messages
    events.on('message', (message, sender) => void this.hear(message, sender))
  }

  /** Only the teacher's count, perhaps those of one who has just taken over. */
  private async hear(message: ChannelMessage, sender: string): Promise<void> {
    const { connection } = this.room.owners
    if (message.messageType !== 'RAW') return
    if (sender !== connection.teacher.id && sender.startsWith('t-')) await connection.memberOf(sender)
    if (sender === connection.teacher.id) this.receive(message)
  }

  private receive({ description, rawMessage }: RawMessage): void {
    const { connection } = this.room.owners
    const { movesLesson, reports } = commandIn(description) ?? {}
    if (movesLesson) this.lesson.take({ type: description })
    else void this.carryOut(description, String.fromCharCode(...rawMessage))
    if (!reports) return
    const [event, status] = reports
    connection.socket.tell(event, status === undefined ? {} : { status })
  }

  private async carryOut(description: string, text = ''): Promise<void> {
    const command = commandIn(description)
    const call = { fields: description.split('||').slice(1), text, room: this.room }
    if (command) await noted(command.text, (async () => command.run?.(this.room.owners, call))())
  }

  /** The lesson is where the student has left it: what the teacher has sent meanwhile follows. */
  lessonIsBack(): void {
    if (this.room.owners.connection.inClass) this.lesson.lessonIsBack()
  }
}

function commandIn(description: string): TeacherCommand | undefined {
  return teacherCommands.find(({ text }) => description.includes(text))
}
