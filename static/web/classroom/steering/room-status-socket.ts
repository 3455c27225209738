import {
  type JoinAnswer,
  type RoomStatusData,
  type SignallingStatusItem,
  type SocketAnswer,
  SocketEvent,
} from '#common/school/class-socket'
import { logInClass } from '../../shell/services/tracker'
import { TrackerEvent } from '../../shell/vocabulary/tracker-event'
import type { ClassSocket, SubChannel } from '../connection/class-socket'

/** What takes the records. */
interface Steered {
  /** Of the newest record. */
  version: number
  take(record: RoomStatusData): void
  /** The student is in the room. */
  joined(): void
}

const checkPause = 5000

/** Carries the student's status and the room's lists; only a record that is newer than the last one counts. */
export class RoomStatusSocket implements SubChannel {
  #checkTimer: ReturnType<typeof setInterval> | undefined

  constructor(
    readonly steering: Steered,
    readonly socket: ClassSocket,
  ) {}

  init(): void {
    this.socket.on<RoomStatusData>(SocketEvent.UPDATE_SIGNALLING, (record, answer) => {
      this.initData(record)
      answer()
    })
  }

  joinInit({ roomStatus }: JoinAnswer): void {
    this.initData(roomStatus)
    this.steering.joined()
    this.checkVersion()
  }

  initData(record: RoomStatusData | undefined): void {
    const version = record?.studentStatus?.version
    if (!record || version === undefined || !(version > this.steering.version)) return
    this.steering.take(record)
    logInClass(TrackerEvent.SIGNALLING_INFO, '状态列表信息', { payload: record })
  }

  /** Fails when the server has not taken the changes, also for want of a connection. */
  async updateSignallingStatus(list: SignallingStatusItem[]): Promise<void> {
    const answer = await this.socket.emit<SocketAnswer<RoomStatusData>>(SocketEvent.UPDATE_SIGNALLING, list)
    if (!answer) throw new Error('no connection')
    this.initData(answer.data)
    const version = answer.data?.version ?? 0
    if (version > this.steering.version) this.steering.version = version
  }

  /** A newer record arrives within seconds even when the server's own message was lost. */
  checkVersion(): void {
    clearInterval(this.#checkTimer)
    this.#checkTimer = setInterval(() => this.syncStatus().catch(() => {}), checkPause)
  }

  /** @param force ask for the whole record, as if there were none yet */
  async syncStatus(force = false): Promise<RoomStatusData | undefined> {
    const studentStatusVersion = force ? -1 : this.steering.version
    const question = { studentStatusVersion }
    const record = await this.socket.emit<RoomStatusData>(
      SocketEvent.CHECK_ROOM_VERSION,
      question,
      true,
      null,
    )
    this.initData(record)
    return record
  }

  destroy(): void {
    clearInterval(this.#checkTimer)
  }
}
