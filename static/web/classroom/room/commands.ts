import { now } from '#common/clock'
import type { ImMessage } from '#platform/messaging/messaging'
import { classKeys } from '../../class-window/class-keys'
import { LessonCommands } from '../../class-window/lesson-commands'
import { $msgBox } from '../../shell/services/message-box'
import { $preview } from '../../shell/services/preview'
import { logInClass } from '../../shell/services/tracker'
import { QuestionType } from '../../shell/vocabulary/classroom'
import { customType } from '../../shell/vocabulary/custom-type'
import { TrackerEvent } from '../../shell/vocabulary/tracker-event'
import { type CustomMessageData, customData } from '../connection/custom-message'
import { takeScreenshot } from '../media/screenshot'
import { handleSwitchStream } from '../media/switch-stream'
import type { Room, RoomOwners } from './room'

/** @param age seconds since it was sent */
type Command = (data: CustomMessageData, room: Room, age?: number) => void | Promise<void>

const autoClose = 5

/** What the teacher's client can make this one do at once, by the type of the record. Many types only give a line. */
const classCommands: Partial<Record<string, Command>> = {
  [customType.refresh]: (_data, room) => refresh(room),
  [customType.cancelCacheCourseware](_data, room) {
    classKeys.withoutCourseware.write(true)
    return refresh(room)
  },
  [customType.screenshot]: (_data, { owners }) => sendScreenshot(owners),
  [customType.switchStream]: (data, { owners }) => handleSwitchStream(data, owners.media),
  [customType.examPaper]: ({ sequenceNumber }, { owners }) => owners.exam.begin(sequenceNumber),
  [customType.questionnaire]: ({ sequenceNumber }, { owners }) => owners.feedback.ask(sequenceNumber),
  [customType.beginClass](_data, { notice, countDown }) {
    countDown.cutShort()
    notice.lessonBegins()
    logInClass(TrackerEvent.CLASS_STATUS, '开始上课', { sub_event_id: 'class_begin' })
  },
  async [customType.studentDevice]({ value }, { owners }) {
    if (value !== 'check') return
    await owners.deviceCheck.run(true)
    // The check may have had the camera.
    await owners.media.webrtc?.init(true)
  },
  [customType.classOver]: (_data, room) => room.endClass(),
  [customType.teacherAudioVolume]({ value }, { owners }) {
    owners.steering.teacherAudioVolume = Number(value)
  },
  [customType.recess]({ recessNumber }, { rest }, age = 0) {
    const end = now() + (60 * Number(recessNumber) - age) * 1000
    rest.until(end)
  },
  [customType.cancelRecess]: (_data, { rest }) => rest.end(),

  [customType.video]({ id }, { countDown }) {
    countDown.cutShort()
    logInClass(TrackerEvent.VIDEO_MSG, '收到视频消息', { payload: { id } })
  },
}

/** What moves the lesson. It waits until the student has entered, after a reload too: the lesson is back by then. */
const lessonCommands: Partial<Record<string, Command>> = {
  [customType.video](data, { owners: { film, chat } }) {
    // The film closes it; a page that is loaded anew must not come back to it.
    classKeys.mainQuestion.forget()
    const { classVideoInfo } = film
    if (classVideoInfo.data?.id !== data.id) {
      film.pause(false)
      const video = { ...data, url: null }
      Object.assign(classVideoInfo, { data: video, currentTime: 0, limitTime: 0, questionId: null })
      film.saveClassVideoData()
    }
    $preview.close()
    void film.init()
    chat.isOpen = true
  },
  [customType.videoPlay]({ status }, { owners: { film } }) {
    if (status) $preview.play()
    else $preview.pause()
    if (status) film.play()
    else film.pause()
  },
  [customType.continueClass]({ status }, { owners }) {
    const { film, questions, work } = owners
    if (!status) return film.hide()
    leaveQuestion(owners)
    if (questions.current?.questionData.type === QuestionType.freeStyle) {
      work.passed.close()
      questions.tellDuration()
    }
    film.show()
  },
  [customType.checkWork](data, { owners }) {
    const { film, questions, work } = owners
    const { value, workType } = data
    work.workspace.workPassed?.(data)
    const stars = Number(value ?? 0)
    if (workType === 'afterHomeWork') {
      work.passed.praise(stars, false)
      logInClass(TrackerEvent.PASS_WORK, '收到课后作业通过消息')
      return
    }
    leaveQuestion(owners)
    logInClass(TrackerEvent.PASS_WORK, '收到作业通过消息')
    // Without a question, the first one may have been about to come: the film has made room for it.
    if (questions.current?.questionData.type !== QuestionType.freeStyle) film.show()
    else if (!film.classVideoStatus) {
      work.passed.praise(stars)
      questions.tellDuration()
    }
  },
  [customType.mainQuestion]: ({ id }, { owners }) => owners.film.askMainQuestion(id),
  async [customType.samples](data, { owners }) {
    if (await owners.work.workspace.openSample(data)) owners.chat.addSystemMsg(data)
  },
}

/** Carries out what the teacher's client sends. */
export class Commands {
  private readonly lesson = new LessonCommands<CustomMessageData>(
    data => void lessonCommands[data.type]?.(data, this.room),
  )

  constructor(readonly room: Room) {
    room.owners.connection.messages.events.on('message', message => this.hear(message))
  }

  /** Anybody in the class can write; only the teacher commands. */
  private hear(message: ImMessage): void {
    const data = customData(message)
    if (!data || message.from !== this.room.owners.connection.teacherId) return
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
    if (data.type === customType.response) customMessageCtrl?.checkResponseMessage(data)
    else void classCommands[data.type]?.(data, this.room, age)
    if (Object.hasOwn(lessonCommands, data.type)) this.lesson.take(data)
    customMessageCtrl?.responseMessage(data)
  }
}

async function refresh(room: Room): Promise<void> {
  await $msgBox.alert({ title: '提示', msg: '老师将要刷新你的界面', autoClose }).catch(() => {})
  await room.reload()
}

/** The teacher has moved on: the open question closes, and the video is where it was left. */
function leaveQuestion({ film, chat }: Pick<RoomOwners, 'film' | 'chat'>): void {
  classKeys.mainQuestion.forget()
  $preview.close()
  film.save2Local()
  chat.isOpen = true
  film.hideAllQuestion()
  film.passStop()
}

async function sendScreenshot({ connection, chat }: Pick<RoomOwners, 'connection' | 'chat'>): Promise<void> {
  try {
    const picture = await takeScreenshot()
    logInClass(TrackerEvent.GET_SCREEN_SHOT, '获取截屏成功')
    const file = new File([picture], '截屏.jpg', { type: 'image/jpeg' })
    await chat.sendFile(file, connection.teacherId)
  } catch {
    logInClass(TrackerEvent.GET_SCREEN_SHOT, '获取截屏失败', { code: 1 })
    const report = {
      title: '没有装截屏插件',
      value: 'noScreenshot',
      type: customType.screenshot,
      isSystem: true,
    }
    await connection.messages.sendRecord(report, connection.teacherChat)
  }
}
