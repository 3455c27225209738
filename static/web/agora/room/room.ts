import { nextTick } from 'vue'
import { parseTime } from '#common/clock'
import { AgoraSocketEvents, type ClassStatusCache } from '#common/school/second-class'
import { BeginNotice } from '../../class-window/begin-notice'
import { closeAfterQuestion } from '../../class-window/close-question'
import { CountDown } from '../../class-window/count-down'
import { leaveUnasked } from '../../class-window/ide-frame'
import { saveBeforeLeaving } from '../../class-window/save-before-leaving'
import { studentMayChange } from '../../class-window/student-change'
import { Watched } from '../../class-window/watched'
import { askToClose, closeWindow } from '../../shell/desktop-window'
import { $vloading } from '../../shell/services/loading-cover'
import { $msgBox } from '../../shell/services/message-box'
import type { Chat } from '../chat/chat'
import type { Connection } from '../connection/connection'
import type { DeviceCheck } from '../device-check/device-check'
import type { Film } from '../film/film'
import type { Media } from '../media/media'
import type { People } from '../people/people'
import type { Questions } from '../questions/questions'
import type { Steering } from '../steering/steering'
import type { Whiteboard } from '../whiteboard/whiteboard'
import type { Work } from '../workspace/work'
import { awaitStatus, enterClass } from './class-entry'
import { Commands } from './commands'
import { Rest } from './rest'
import { followTimetable } from './timetable'

/** So long the last messages have to leave. */
const quitPause = 200
/** What the student is saying holds up a page no longer than this. */
const lastWordLimit = 5000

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
}

/** The way into the class and out of it, and what the page takes over that is loaded anew. */
export class Room extends Watched {
  readonly notice = new BeginNotice()
  readonly commands: Commands
  readonly countDown = new CountDown()
  readonly rest: Rest
  /** Asks the class server how the lesson stands, and takes it over. */
  readonly askStatus: () => void
  private endFollowing = () => {}
  /** What is told here concerns no page that follows. */
  private readonly gone = new AbortController()

  constructor(readonly owners: RoomOwners) {
    super()
    this.commands = new Commands(this)
    this.rest = new Rest(owners)
    this.askStatus = awaitStatus(this)
    owners.connection.socket.events.on(AgoraSocketEvents.CLASS_OVER, () => this.endClass())
    owners.connection.messages.events.on('kickedOut', () => void this.kickedOut())
  }

  // The way in

  /** Opens the student's work, of this class when there is one. */
  open(): void {
    const { work } = this.owners
    const ideLoaded = work.awaitIde()
    work.startLoading()
    work.opened = Promise.all([enterClass(this), ideLoaded]).then(([opens]) =>
      opens ? work.openKept() : undefined,
    )
  }

  /** The lesson is known: the student waits for its start. */
  awaitStart(): void {
    this.endFollowing = followTimetable(this)
    this.countToStart()
  }

  /** Also when the lesson has been moved. */
  countToStart(): void {
    this.notice.isTold = true
    const start = () => parseTime(this.owners.connection.startTime)
    this.countDown.begin(start, () => (this.notice.isTold = true))
  }

  /** The teacher begins, perhaps before the booked time. */
  begin(): void {
    if (!this.countDown.left) return
    this.countDown.stop()
    this.notice.isTold = true
  }

  /** How the lesson stands, after each device check: a page that was loaded anew gets it back in this order. */
  async takeStatus(cache: ClassStatusCache): Promise<void> {
    const { connection, film, people, whiteboard } = this.owners
    const own = cache[connection.me.id]
    if (own?.class_is_begin) this.begin()
    people.stars.take(cache)
    film.take(own)
    // The slides pause it, and it stands on the page only now.
    await nextTick()
    whiteboard.take(own)
    await people.table.take(cache)
    this.commands.lessonIsBack()
  }

  // The way out

  /** The lesson is over. The IDE stays open; nothing leaves on the class socket any more. */
  endClass(): void {
    const { connection, deviceCheck, film, media, people, whiteboard } = this.owners
    if (!connection.inClass) return
    // The last strokes leave before the socket falls silent.
    whiteboard.close()
    connection.inClass = false
    media.teacher.end()
    this.notice.cancel()
    this.countDown.stop()
    this.rest.stop()
    film.close()
    deviceCheck.end()
    people.table.leave()
    void media.leave()
    void connection.messages.client?.leaveChannel()
  }

  private async kickedOut(): Promise<void> {
    const { connection } = this.owners
    if (!connection.inClass) return
    connection.isElsewhere = true
    this.endClass()
    connection.socket.end()
    const { signal } = this.gone
    // The student may come back into class here.
    await $msgBox.alert({ title: '提示', msg: '账号在其他地方登录，请关闭页面', signal })
    if (globalThis.tavomiDesktop) askToClose()
  }

  /** The page is about to go, also to be loaded anew. Once, on all sides. */
  async sayGoodbye(): Promise<void> {
    const { connection, whiteboard } = this.owners
    const { lesson, messages, socket } = connection
    if (connection.hasLeft) return
    connection.hasLeft = true
    whiteboard.finish()
    void messages.client?.logout()
    if (socket.isConnected) socket.send(AgoraSocketEvents.STU_LEAVE, { id: lesson.classId })
    await new Promise(done => setTimeout(done, quitPause))
  }

  /** Loads the page anew, with the open project as it is. If that cannot be kept, the student decides. */
  async reload(): Promise<void> {
    const { chat, work } = this.owners
    const { ide } = work
    $vloading.show('作品保存中')
    const limit = new Promise(done => setTimeout(done, lastWordLimit))
    await Promise.race([chat.finishNotes(), limit])
    if (ide && (await saveBeforeLeaving(() => ide.saveLocalProject(), { isLast: true })) === undefined) return
    leaveUnasked()
    await this.sayGoodbye()
    location.reload()
  }

  /** The student wants to close the window: asks about class and open work first. */
  leaveWindow(): void {
    const { connection, work } = this.owners
    const place = { inClass: connection.inClass, quitClass: () => this.sayGoodbye() }
    if (work.ide) void closeAfterQuestion(work.ide, place)
    else closeWindow()
  }

  studentMayChange(): Promise<boolean> {
    return studentMayChange(this.owners.work.ide, this.owners.connection.inClass)
  }

  /** The page goes, and with it all that runs for it. */
  release(): void {
    const { connection, deviceCheck, media, people, work } = this.owners
    void this.sayGoodbye()
    this.gone.abort()
    this.endFollowing()
    this.countDown.stop()
    deviceCheck.end()
    people.table.end()
    media.end()
    work.release()
    connection.socket.end()
  }
}
