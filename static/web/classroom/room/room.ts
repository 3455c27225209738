import { ideWindow, leaveUnasked, tellIde } from '../../class-window/ide-frame'
import { saveBeforeLeaving } from '../../class-window/save-before-leaving'
import { Watched } from '../../class-window/watched'
import type { ClassRoute } from '../../shell/course-redirect'
import { askToClose, closeHomePage } from '../../shell/desktop-window'
import { $vloading } from '../../shell/services/loading-cover'
import { $msgBox } from '../../shell/services/message-box'
import { $tracker, logInClass } from '../../shell/services/tracker'
import { customType } from '../../shell/vocabulary/custom-type'
import { TrackerEvent, TrackerTag } from '../../shell/vocabulary/tracker-event'
import type { Chat } from '../chat/chat'
import type { Connection } from '../connection/connection'
import type { DeviceCheck } from '../device-check/device-check'
import type { Exam } from '../exam/exam'
import type { Feedback } from '../feedback/feedback'
import type { Film } from '../film/film'
import { $preview } from '../film/film-dialog'
import type { Media } from '../media/media'
import { captureExtension } from '../media/screenshot'
import type { People } from '../people/people'
import type { Questions } from '../questions/questions'
import type { Steering } from '../steering/steering'
import type { Whiteboard } from '../whiteboard/whiteboard'
import type { Work } from '../workspace/work'
import { enterClass } from './class-entry'
import { Commands } from './commands'
import { Dormancy } from './dormancy'
import { startHeartBeat } from './heart-beat'
import { LessonCountDown } from './lesson-count-down'
import { LessonNotice } from './lesson-notice'
import { guardLinks } from './outside-links'
import { autoClose, ReloadRequest } from './reload-request'
import { reportAppProcess, reportComputer } from './report-computer'
import { Rest } from './rest'
import { Statistics } from './statistics'
import { Timetable } from './timetable'
import { startPing } from './website-ping'

/** So long the last messages have to leave. */
const quitPause = 200
/** The last status, and what the student is saying, hold up the end of a class or a page no longer than this. */
const lastWordLimit = 5000
/** And so long for a connection that is away. */
const returnLimit = 10_000

/** The owners above it. */
export interface RoomOwners {
  connection: Connection
  steering: Steering
  media: Media
  deviceCheck: DeviceCheck
  whiteboard: Whiteboard
  chat: Chat
  people: People
  questions: Questions
  work: Work
  film: Film
  exam: Exam
  feedback: Feedback
}

/** The way into the class and out of it, and what the page does as long as it stands. */
export class Room extends Watched {
  readonly notice: LessonNotice
  readonly commands: Commands
  readonly countDown: LessonCountDown
  readonly rest: Rest
  readonly timetable: Timetable
  readonly dormancy: Dormancy
  /** The stars of the lesson are told at its end. */
  lastScene: 'closed' | 'gift' | 'stars' | 'summary' = 'closed'
  /** What runs as long as the page, and what ends it. */
  private readonly duties: (() => void)[]

  constructor(readonly owners: RoomOwners) {
    super()
    const { connection, media, film } = owners
    const { reports } = connection
    this.countDown = new LessonCountDown(connection)
    this.rest = new Rest(owners)
    this.notice = new LessonNotice(this)
    this.commands = new Commands(this)
    this.timetable = new Timetable(this)
    this.dormancy = new Dormancy(media, reports)
    film.events.on('plays', () => this.dormancy.clearTotalTime())
    connection.socket.register(new ReloadRequest(connection.socket, () => this.reload()))
    const statistics = new Statistics(owners)
    this.duties = [startHeartBeat(connection, () => statistics.reportLogs()), guardLinks()]
    this.countDown.events.on('over', () => {
      // Before the login to the class is there the notice would lead nowhere.
      if (this.inClass && connection.messages.tim) this.notice.lessonBegins()
    })
    connection.messages.events.on('kickedOut', () => void this.kickedOut())
  }

  get inClass(): boolean {
    return this.owners.connection.inClass
  }

  /** Opens the student's work, of this class when there is one. */
  async open(route: ClassRoute): Promise<void> {
    const { work } = this.owners
    await work.workspace.init(() => this.takeWindow())
    await enterClass(this, route).finally(() => work.uncover())
  }

  /** The student can work: the window is the class's own, and the main window is not needed any more. */
  private takeWindow(): void {
    const { media, work, connection } = this.owners
    media.reports.begin()
    window._reload = () => void this.reload()
    const { id, name, nickname } = connection.me
    $tracker.addDefaultParams({
      version: globalThis.tavomiDesktop?.facts.version ?? '',
      user_id: id,
      ide_version: work.ide?.getIdeVersion(),
      user_name: name || nickname,
      screenshot: captureExtension() !== null,
    })
    this.dormancy.listen(ideWindow())
    reportComputer().catch(() => {})
    closeHomePage()
  }

  /** From the entry into a class on, as long as the page. */
  pingWebsite(): void {
    const { media, connection } = this.owners
    this.duties.push(startPing(media.deviceStatus, connection.reports))
  }

  /** Unless the page has gone by then. */
  runLater(run: () => void, pause: number): void {
    const timer = setTimeout(run, pause)
    this.duties.push(() => clearTimeout(timer))
  }

  /** The student has come in: the lesson goes on where it was, and then with what the teacher has sent meanwhile. */
  restore(): void {
    this.owners.film.restore()
    this.commands.lessonIsBack()
  }

  /** The window is about to close in class. */
  async quitClass(): Promise<void> {
    const { connection, media } = this.owners
    void connection.reports.notice({ type: customType.exit, title: '学生退出应用' })
    media.leave()
    $tracker.info({ event_id: TrackerEvent.EXIT_APP, tags: [TrackerTag.classRecord], code: 0 }, true)
    await new Promise(done => setTimeout(done, quitPause))
  }

  /** The teacher begins, perhaps before the booked time. */
  begin(): void {
    this.countDown.cutShort()
    this.notice.lessonBegins()
    logInClass(TrackerEvent.CLASS_STATUS, '开始上课', { sub_event_id: 'class_begin' })
  }

  /** The teacher wants it: the student is told first. */
  async refresh(): Promise<void> {
    const notice = { title: '提示', msg: '老师将要刷新你的界面', autoClose, isUnshift: true }
    await $msgBox.alert(notice).catch(() => {})
    await this.reload()
  }

  /** Loads the window anew, with the open work as it is. If that cannot be kept, the student decides. */
  async reload(): Promise<void> {
    const { connection, media, work } = this.owners
    void reportAppProcess()
    // At once: nobody presses twice, or begins something.
    $vloading.show('作品保存中')
    await this.awaitLastWord()
    // What the teacher sends from here on is for the new page.
    await connection.messages.logout()
    if ((await saveBeforeLeaving(() => work.keep(), { isLast: true })) === undefined)
      return connection.messages.login()
    $vloading.show('作品保存中')
    media.leave()
    leaveUnasked()
    location.reload()
  }

  /** The student wants to close the window: asks about an open paper, class and open work first. */
  async leaveWindow(): Promise<void> {
    const { exam, work } = this.owners
    if (await exam.mayGo()) await work.workspace.leaveWindow(this)
  }

  async studentMayChange(): Promise<boolean> {
    const { exam, work } = this.owners
    return (await exam.mayGo()) && work.workspace.studentMayChange()
  }

  /** At its end, or when the student has signed in elsewhere, where the class goes on. */
  async leaveClass(isElsewhere = false): Promise<void> {
    const { connection, steering, media, deviceCheck, chat, people, questions, work } = this.owners
    this.dormancy.removeListener()
    steering.unlock()
    chat.isOpen = false
    people.letGoOfCamera()
    if (isElsewhere) people.table.close()
    else people.table.leave()
    media.leave()
    await connection.socket.end()
    steering.roomStatus.rList = []
    questions.end()
    people.hand.end()
    connection.leave()
    await connection.messages.logout()
    tellIde({ inClass: false })
    this.notice.cancel()
    deviceCheck.end()
    await work.workspace.classLeft?.(isElsewhere)
    if (work.workspace.remindsAfterClass) this.timetable.follow(true)
  }

  /** A voice note that the student is speaking ends here, and is sent. */
  private async awaitLastWord(...others: Promise<unknown>[]): Promise<void> {
    const notes = [...this.owners.chat.notes].map(finish => finish())
    const limit = new Promise(done => setTimeout(done, lastWordLimit))
    await Promise.race([Promise.allSettled([...others, ...notes]), limit])
  }

  /** The lesson is over. */
  async endClass(): Promise<void> {
    const { connection, film, questions, steering, work } = this.owners
    work.passed.close()
    film.hide()
    questions.close()
    $preview.close()
    await this.awaitLastWord(steering.channel.syncStatus(true))
    // The status tells of the lesson's stars, and comes with each entry into the room.
    await connection.socket.whenInRoom(returnLimit)
    await this.leaveClass()
    logInClass(TrackerEvent.CLASS_STATUS, '下课', { sub_event_id: 'class_end' })
  }

  private async kickedOut(): Promise<void> {
    await this.leaveClass(true)
    await $msgBox.alert({ title: '提示', msg: '账号在其他地方登录，请关闭页面' })
    if (globalThis.tavomiDesktop) askToClose()
  }

  /** The page goes, and with it all that runs for it. */
  release(): void {
    const { connection, media, people, questions, work } = this.owners
    questions.end()
    people.hand.end()
    this.dormancy.removeListener()
    for (const end of this.duties) end()
    this.countDown.stop()
    this.rest.stop()
    this.timetable.stop()
    work.release()
    void connection.socket.end()
    media.leave()
  }
}
