import { now } from '#common/clock'
import type { ImMessage } from '#platform/messaging/messaging'
import { classKeys } from '../../class-window/class-keys'
import { WaitingCommands } from '../../class-window/waiting-commands'
import { customType } from '../../shell/vocabulary/custom-type'
import { type CustomMessageData, customData } from '../connection/custom-message'
import { handleSwitchStream } from '../media/switch-stream'
import type { Room, RoomOwners } from './room'

/** What a command gets. */
interface CommandCall {
  room: Room
  /** Seconds since it was sent. */
  age: number
}

interface TeacherCommand {
  type: string
  run(owners: RoomOwners, data: CustomMessageData, call: CommandCall): unknown
  /** It moves the lesson. It waits until the student has entered, after a reload too: the lesson is back by then. */
  movesLesson?: true
  /** The student is to go on in the project that comes with it. */
  bringsProject?: true
  /** The lesson has begun with it, whatever the timetable says, also for a student who has not entered yet. */
  endsCountDown?: true
}

/** What the teacher can command, by the type of the record. Many types only give a line. */
const teacherCommands: TeacherCommand[] = [
  { type: customType.refresh, run: (_, _data, { room }) => room.refresh() },
  {
    type: customType.cancelCacheCourseware,
    run(_, _data, { room }) {
      classKeys.withoutCourseware.write(true)
      return room.refresh()
    },
  },
  { type: customType.screenshot, run: ({ chat }) => chat.sendScreenshot() },
  { type: customType.switchStream, run: ({ media }, data) => handleSwitchStream(data, media) },
  { type: customType.examPaper, run: ({ exam }, { sequenceNumber }) => exam.begin(sequenceNumber) },
  { type: customType.questionnaire, run: ({ feedback }, { sequenceNumber }) => feedback.ask(sequenceNumber) },
  { type: customType.beginClass, run: (_, _data, { room }) => room.begin() },
  {
    type: customType.studentDevice,
    run: ({ deviceCheck }, { value }) => value === 'check' && deviceCheck.again(),
  },
  { type: customType.classOver, run: (_, _data, { room }) => room.endClass() },
  {
    type: customType.teacherAudioVolume,
    run({ steering }, { value }) {
      steering.teacherAudioVolume = Number(value)
    },
  },
  {
    type: customType.recess,
    run: (_, { recessNumber }, { room, age }) =>
      room.rest.until(now() + (60 * Number(recessNumber) - age) * 1000),
  },
  { type: customType.cancelRecess, run: (_, _data, { room }) => room.rest.end() },
  {
    type: customType.video,
    movesLesson: true,
    endsCountDown: true,
    run: ({ film }, data) => film.open(data),
  },
  {
    type: customType.videoPlay,
    movesLesson: true,
    run: ({ film }, { status }) => (status ? film.playAll() : film.pauseAll()),
  },
  {
    type: customType.continueClass,
    movesLesson: true,
    run: ({ film }, { status }) => (status ? film.skipQuestion() : film.putAway()),
  },
  { type: customType.checkWork, movesLesson: true, run: ({ work }, data) => work.pass(data) },
  {
    type: customType.mainQuestion,
    movesLesson: true,
    bringsProject: true,
    run: ({ film }, { id }) => film.askMainQuestion(id),
  },
  {
    type: customType.samples,
    movesLesson: true,
    bringsProject: true,
    run: ({ work }, data) => work.takeSample(data),
  },
]

/** Carries out what the teacher's client sends. */
export class Commands {
  private readonly lesson = new WaitingCommands<CustomMessageData>(
    data => this.carryOut(data),
    data => commandOf(data)?.bringsProject === true,
  )

  constructor(readonly room: Room) {
    room.owners.connection.messages.events.on('message', message => void this.hear(message))
  }

  /** Anybody in the class can write; only the teacher commands, perhaps one who has just taken over. */
  private async hear(message: ImMessage): Promise<void> {
    const { connection } = this.room.owners
    const data = customData(message)
    const asked = data && connection.lookForTeacher(message.from)
    if (asked) await asked
    if (!data || message.from !== connection.teacherId) return
    // Our clock may be a little behind the service's.
    this.receive(data, Math.max(0, now() / 1000 - message.time))
  }

  /** The student has entered, and the lesson is where it was left: what the teacher has sent meanwhile follows. */
  lessonIsBack(): void {
    this.lesson.lessonIsBack()
  }

  /** @param age seconds since it was sent; after a lost connection or a reload that can be long ago */
  receive(data: CustomMessageData, age = 0): void {
    const { customMessageCtrl } = this.room.owners.connection.reports
    const { endsCountDown, movesLesson } = commandOf(data) ?? {}
    if (data.type === customType.response) customMessageCtrl?.checkResponseMessage(data)
    if (endsCountDown) this.room.countDown.cutShort()
    if (movesLesson) this.lesson.take(data)
    else this.carryOut(data, age)
    customMessageCtrl?.responseMessage(data)
  }

  private carryOut(data: CustomMessageData, age = 0): unknown {
    return commandOf(data)?.run(this.room.owners, data, { room: this.room, age })
  }
}

function commandOf({ type }: CustomMessageData): TeacherCommand | undefined {
  return teacherCommands.find(command => command.type === type)
}
