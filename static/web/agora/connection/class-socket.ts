import type { Socket } from 'socket.io-client'
import { parseTime } from '#common/clock'
import { deployment } from '#common/deployment'
import { Emitter } from '#common/emitter'
import { classSocketPath } from '#common/school/class-socket'
import {
  type AgoraSocketEvent,
  type AgoraSocketMessage,
  AgoraSocketEvents as events,
  type SecondClassEntry,
  secondClassType,
} from '#common/school/second-class'
import type { AddedSlide, HelpersHistory, PptStroke, TeacherHistory } from '#common/school/slide-board'
import { openSchoolSocket } from '#common/school-socket'
import { useRootStore } from '../../shell/stores/root'
import { WebConfig } from '../../shell/web-config'
import type { Connection } from './connection'

const refusalPause = 5000

/** What the class server tells, one row for each event. Each owner listens to its own. */
type SocketEvents = {
  connect: []
  disconnect: []
  [events.SYNC_ALL_STATUS]: [{ id: string; cache?: string | null }]
  [events.CLASS_OVER]: []
  [events.TEACHER_JOIN]: []
  /** `rest`: seconds left. */
  [events.REST_TIME_UPDATE]: [{ id: string; rest: number }]
  [events.STU_JOIN]: [member: string]
  [events.PPT_CANVAS_UPDATE]: [PptStroke]
  [events.SYNC_PPT_HISTORY]: [TeacherHistory]
  [events.SYNC_HELPERS_HISTORY]: [HelpersHistory]
  [events.HELPER_CANVAS_UPDATE]: [{ id: string }]
  [events.PPT_HELPERS_STATUS]: [{ id: string; status: boolean }]
  [events.PPT_PAGE_CHANGED]: [AddedSlide]
}

/** The page's connection to the class server. It comes back by itself after every loss. */
export class ClassSocket {
  readonly events = new Emitter<SocketEvents>()
  private socket: Socket | undefined

  constructor(readonly connection: Connection) {}

  get isConnected(): boolean {
    return this.socket?.connected ?? false
  }

  open(): void {
    const { classOrigin, testClassOrigin } = deployment()
    const socket = openSchoolSocket(
      (WebConfig.usesTestService ? testClassOrigin : classOrigin) + classSocketPath,
      {
        query: { type: secondClassType },
        auth: answer => answer({ token: useRootStore().token } satisfies SecondClassEntry),
      },
    )
    this.socket = socket
    socket.on('connect', () => {
      this.join()
      this.events.emit('connect')
    })
    socket.on('disconnect', () => {
      this.events.emit('disconnect')
      this.comeBack(socket)
    })
    socket.onAny((event, payload) => this.events.emit(event, payload as never))
    socket.on('connect_error', () => this.comeBack(socket))
  }

  /**
   * The library stays away after a refusal, as with a login that has ended, and when the server has sent it away. The
   * student may have signed in again.
   */
  private comeBack({ active }: Socket): void {
    if (!active) setTimeout(() => this.socket?.connect(), refusalPause)
  }

  /** After the class's end nothing leaves any more. */
  send(event: AgoraSocketEvent, data: object): void {
    const { inClass, me } = this.connection
    const message: AgoraSocketMessage = { id: me.id, role: 'student', data }
    if (inClass) this.socket?.emit(event, message)
  }

  /** Tells how something stands in this class. */
  tell(event: AgoraSocketEvent, fields: object = {}): void {
    this.send(event, { class_id: this.connection.lesson.classId, ...fields })
  }

  /** The same for what comes again anyway: it is not kept for the next connection. */
  tellNow(event: AgoraSocketEvent, fields: object): void {
    if (this.isConnected) this.tell(event, fields)
  }

  /** Each connection begins with it, the first one and every later one. */
  private join(): void {
    const { lesson, startTime, students, teacher } = this.connection
    this.tell(events.STU_JOIN, {
      time: Math.floor(parseTime(startTime) / 1000),
      teacher,
      class_name: lesson.title,
      class_type: lesson.kind,
      students,
    })
  }

  end(): void {
    this.socket?.close()
    this.socket = undefined
  }
}
