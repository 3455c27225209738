import type { Socket } from 'socket.io-client'
import { deployment } from '#common/deployment'
import { Emitter } from '#common/emitter'
import {
  classSocketPath,
  type JoinAnswer,
  type JoinOption,
  type SocketAnswer,
  SocketEvent,
  type VideoInfo,
} from '#common/school/class-socket'
import { openSchoolSocket } from '#common/school-socket'
import { $tracker } from '../../shell/services/tracker'
import { useRootStore } from '../../shell/stores/root'
import { clientVersion } from '../../shell/version'
import { TrackerEvent } from '../../shell/vocabulary/tracker-event'
import { WebConfig } from '../../shell/web-config'

/** Whose connection it is, and to which room. */
interface Place {
  /** Unset outside class. */
  readonly roomId: number | null
  readonly inClass: boolean
  readonly me: { id?: number }
}

/** One subject on the class socket: it registers its own events and takes its own member of a join's answer. */
export interface SubChannel {
  init?(): void
  joinInit?(answer: JoinAnswer): void
  /** What it puts back, such as the student's own project, is back before the class's traces are cleared. */
  destroy?(): void | Promise<void>
}

type Handler<Payload> = (payload: Payload, answer: (reply?: unknown) => void) => void

const answerTimeout = 15_000
const joinPause = 3000
const videoPause = 1000
/** After more failures than this the connection goes on by long polling, for good. */
const toleratedFailures = 10

/** The student's connection to the class server. */
export class ClassSocket {
  socket: Socket | null = null
  /** The server has taken the student into the room. */
  status = false
  /** `joined`: it has, and every subject has its part of the answer. */
  readonly events = new Emitter<{ joined: [] }>()
  /** Connections that were lost or failed in class. */
  initErrorCount = 0
  readonly videoInfo: VideoInfo = {
    totalSeconds: 0,
    questionId: null,
    currTime: 0,
    videoId: 0,
    pause: null,
    end: false,
    courseware: { level: 0, secondLevel: 0, title: '' },
    inReviewVideo: false,
    manualPauseTime: null,
    buffer: 0,
    version: -1,
  }
  /** In the order in which they register their events and take the answer of a join. */
  readonly #subChannels: SubChannel[] = []
  /** What the server was told of the video in this class: with a connection that died in silence any of it was lost. */
  #told: Partial<VideoInfo> = {}
  #joinTimer: ReturnType<typeof setTimeout> | undefined
  #videoTimer: ReturnType<typeof setTimeout> | undefined
  /** The message that waits for `#videoTimer`, and the changes since. */
  #nextVideoInfo: Partial<VideoInfo> = {}
  #laterVideoInfo: Partial<VideoInfo> = {}

  constructor(readonly place: Place) {}

  /** Each subject of the class brings its own part. */
  register(...channels: SubChannel[]): void {
    this.#subChannels.push(...channels)
  }

  /** What a join says, with the token of the moment: the student may have signed in again since the last one. */
  get option(): JoinOption {
    const { me, roomId } = this.place
    return {
      roomId,
      token: useRootStore().token,
      userId: `u-${me.id}`,
      role: 'audience',
      version: clientVersion,
      appid: 1,
    }
  }

  open(): void {
    const { classOrigin, testClassOrigin } = deployment()
    this.socket = openSchoolSocket(
      (WebConfig.usesTestService ? testClassOrigin : classOrigin) + classSocketPath,
    )
    this.on(SocketEvent.CONNECT, () => {
      const polling = this.initErrorCount > toleratedFailures
      if (!polling) this.initErrorCount = 0
      logConnection(0, `socket连接成功(${polling ? 'polling' : 'websocket'})`)
      this.joinRoom()
    })
    this.on(SocketEvent.DISCONNECT, reason => {
      this.status = false
      if (!this.place.inClass) return
      this.reconnect()
      // The library stays away when the server has sent it.
      if (reason === 'io server disconnect') {
        // The next try of a refused join would cancel it.
        clearTimeout(this.#joinTimer)
        this.#joinTimer = setTimeout(() => this.socket?.connect(), joinPause)
      }
      logConnection(1, 'socket断开连接', TrackerEvent.SOCKET_DISCONNECT)
    })
    this.on(SocketEvent.CONNECT_ERROR, () => {
      if (!this.place.inClass) return
      this.reconnect()
      const polling = this.initErrorCount > toleratedFailures
      logConnection(1, `socket连接失败${polling ? '(转为polling模式)' : ''}`)
    })
    this.on<SocketAnswer | undefined>(SocketEvent.ERROR, failure =>
      logConnection(failure?.code ?? 1, `socket异常:${failure?.message ?? ''}`),
    )
    this.on(SocketEvent.VIDEO_INFO, (_, answer) => answer(this.videoInfo))
    for (const channel of this.#subChannels) channel.init?.()
  }

  /** Events that the server wants answered bring the function to answer with. */
  on<Payload>(event: string, handler: Handler<Payload>): void {
    this.socket?.on(event, handler)
  }

  /**
   * Sends an event; before `open` and after `end` it does nothing, and there is no answer.
   * @param ack wait for the server's answer; a refusal fails with it
   * @param timeout milliseconds after which a missing answer is a failure; null: as long as the connection lasts
   */
  async emit<Answer = SocketAnswer>(
    event: string,
    data: unknown,
    ack = true,
    timeout: number | null = answerTimeout,
  ): Promise<Answer | undefined> {
    const { socket } = this
    if (!socket) return
    if (!ack) {
      // What is sent while disconnected would wait, and arrive in a heap with the next connection.
      if (socket.connected) socket.emit(event, data)
      return
    }
    if (!socket.connected) throw new Error('disconnected')
    const sender = timeout === null ? socket : socket.timeout(timeout)
    const answer = await sender.emitWithAck(event, data)
    if (answer?.code) throw answer
    return answer
  }

  /** Joins the room, again and again until the server agrees. A newer connection joins for itself. */
  async joinRoom(): Promise<void> {
    clearTimeout(this.#joinTimer)
    const connection = this.socket?.id
    if (!connection) return
    try {
      const answer = await this.join()
      const data = answer?.data ?? {}
      this.videoInfo.version = data.video?.version || -1
      this.status = true
      if (Object.keys(this.#told).length) void this.#tellVideo(this.#told)
      for (const channel of this.#subChannels) channel.joinInit?.(data)
      this.events.emit('joined')
    } catch {
      if (this.socket?.id === connection) this.#joinTimer = setTimeout(() => this.joinRoom(), joinPause)
    }
  }

  /** Waits for a connection that is away, if there ever was one, until the student is in the room again. */
  async whenInRoom(limit: number): Promise<void> {
    if (!this.socket || this.status) return
    await new Promise<void>(done => {
      const end = this.events.once('joined', done)
      setTimeout(() => done(end()), limit)
    })
  }

  join(): Promise<SocketAnswer<JoinAnswer> | undefined> {
    return this.emit<SocketAnswer<JoinAnswer>>(SocketEvent.JOIN, this.option)
  }

  /** Counts a lost or failed connection; the library connects again by itself. */
  reconnect(): void {
    if (this.initErrorCount > toleratedFailures && this.socket) this.socket.io.opts.transports = ['polling']
    else this.initErrorCount++
  }

  /** Sends the fields at once; while the student is out of the room they wait like those of `sendVideoInfo`. */
  async sendVideo(fields: Partial<VideoInfo>): Promise<void> {
    if (!this.socket) throw new Error('no connection')
    if (!this.status) return this.sendVideoInfo(fields)
    // What waits is older.
    for (const field of Object.keys(fields) as (keyof VideoInfo)[]) {
      delete this.#nextVideoInfo[field]
      delete this.#laterVideoInfo[field]
    }
    await this.#tellVideo(fields)
  }

  async #tellVideo(fields: Partial<VideoInfo>): Promise<void> {
    const message = { ...fields, version: this.videoInfo.version + 1 }
    Object.assign(this.videoInfo, message)
    Object.assign(this.#told, fields)
    await this.emit(SocketEvent.VIDEO, message, false)
  }

  /** Sends what has changed, at most once a second; what changes meanwhile goes with the next message. */
  sendVideoInfo(fields: Partial<VideoInfo>): void {
    if (this.#videoTimer) {
      Object.assign(this.#laterVideoInfo, fields)
      return
    }
    const changed = Object.entries(fields).filter(
      ([field, value]) => value !== this.videoInfo[field as keyof VideoInfo],
    )
    if (!this.socket || !changed.length) return
    this.#nextVideoInfo = Object.fromEntries(changed)
    this.#videoTimer = setTimeout(() => {
      this.#videoTimer = undefined
      const [next, later] = [this.#nextVideoInfo, this.#laterVideoInfo]
      this.#nextVideoInfo = {}
      this.#laterVideoInfo = {}
      if (Object.keys(next).length) this.sendVideo(next)
      this.sendVideoInfo(later)
    }, videoPause)
  }

  /** Leaves the room. The promise waits for what the sub-channels put back. */
  async end(): Promise<void> {
    clearTimeout(this.#joinTimer)
    clearTimeout(this.#videoTimer)
    this.socket?.off().close()
    this.socket = null
    this.status = false
    this.#told = {}
    await Promise.allSettled(this.#subChannels.map(channel => channel.destroy?.()))
  }
}

function logConnection(code: number, message: string, event_id: string = TrackerEvent.SOCKET_CONNECT): void {
  const record = { event_id, code, message, tags: ['socket'] }
  if (code) $tracker.error(record)
  else $tracker.info(record)
}
