import { now } from '#common/clock'
import { Emitter } from '#common/emitter'
import { RoomChangeType, type RoomStatusData, type SignallingStatusItem } from '#common/school/class-socket'
import { Watched } from '../../class-window/watched'
import { useRootStore } from '../../shell/stores/root'
import { ClassModel, RaiseHandState, StudentStatusKey } from '../../shell/vocabulary/classroom'
import type { Connection } from '../connection/connection'
import { RoomStatus } from './room-status'
import { SignallingSocket } from './signalling-socket'
import { applyStudentStatus, initialStudentStatus, type StudentStatus } from './student-status'

/** The status's fields stand on the owner itself. */
const WithStudentStatus = class extends Watched {
  constructor() {
    super()
    Object.assign(this, initialStudentStatus())
  }
} as new () => StudentStatus

/** What teacher and server set: locks, the raised hand, the microphone, and the room's lists. */
export class Steering extends WithStudentStatus {
  readonly events = new Emitter<{ microphone: [on: boolean] }>()
  readonly roomStatus: RoomStatus
  teacherAudioVolume = 0.5
  /** Of the last whole record: answers to the student's own reports count on, and tell nothing else. */
  recordVersion = -1
  /** Carries the records. */
  readonly channel: SignallingSocket
  /** What the teacher has told last, also at the round table, where the microphone follows the queue. */
  private mayBeHeard = true
  private raiseHandTimer: ReturnType<typeof setInterval> | undefined

  constructor(readonly connection: Connection) {
    super()
    this.roomStatus = new RoomStatus(connection)
    this.channel = new SignallingSocket(this, connection.socket)
    connection.socket.register(this.channel)
    connection.messages.events.on('ready', ready => void this.tellMessaging(ready))
  }

  /** The class has voices only. */
  get voicesOnly(): boolean {
    return this.classModel === ClassModel.audio
  }

  /** The page has its button for loading it anew. */
  get canRefresh(): boolean {
    return this.connection.inClass && (useRootStore().shell === 'electron' || this.roomStatus.roundTableModel)
  }

  /** A newer record of the server. */
  take(record: RoomStatusData): void {
    const { roomStatus } = this
    this.recordVersion = record.studentStatus!.version
    roomStatus.take(record)
    const own = roomStatus.publicList.find(({ id }) => id === roomStatus.myId)
    this.integrals = own?.integrals ?? 0
    this.roleType = own?.roleType ?? 0
    this.integralsSkip = own?.integralsSkip ?? null
    if (!this.connection.inClass) roomStatus.rList = []

    const status = record.studentStatus!
    applyStudentStatus(this, status)
    this.mayBeHeard = status.studentAudioStatus ?? this.mayBeHeard
    this.setStudentAudioStatus(roomStatus.roundTableModel ? roomStatus.isInRUnicomList : this.mayBeHeard)
    this.startRaiseHandTime()
  }

  joined(): void {
    void this.tellMessaging(this.connection.messages.ready)
  }

  setStudentAudioStatus(on: boolean): void {
    if (on === this.studentAudioStatus) return
    this.studentAudioStatus = on
    this.events.emit('microphone', on)
  }

  /** Counts `raiseHandTime` up from `raisedAt`, while the hand is up. */
  startRaiseHandTime(): void {
    if (this.raiseHandStatus !== RaiseHandState.start) return
    clearInterval(this.raiseHandTimer)
    const count = () => {
      this.raiseHandTime = Math.max(0, Math.round(now() / 1000 - this.raisedAt))
    }
    count()
    this.raiseHandTimer = setInterval(count, 1000)
  }

  /** Fails when the server has not taken the changes, also for want of a connection. */
  async sendUpdateStatus(list: SignallingStatusItem[]): Promise<void> {
    const userId = `u-${this.connection.user.id}`
    await this.channel.updateSignallingStatus(list.map(item => ({ ...item, userId })))
  }

  /** The hand goes up at once, and down again when the server has not seen it. */
  async setRaiseHandStatus(state: RaiseHandState): Promise<void> {
    const raised = () => state === RaiseHandState.start && this.raiseHandStatus === state
    this.raiseHandStatus = state
    try {
      await this.tell(RoomChangeType.RSC, StudentStatusKey.raiseHandStatus, state)
    } catch (failure) {
      if (raised()) this.raiseHandStatus = RaiseHandState.disconnect
      throw failure
    }
    if (raised()) this.raisedAt = now() / 1000
    this.startRaiseHandTime()
  }

  /** Asks for the microphone at the round table. */
  robMick(): Promise<void> {
    return this.tell(RoomChangeType.RRC, StudentStatusKey.addGroupRaise, [this.roomStatus.myId])
  }

  cancelRobMick(): Promise<void> {
    return this.tell(RoomChangeType.RRC, StudentStatusKey.removeGroupRaise, [this.roomStatus.myId])
  }

  tell(type: RoomChangeType, operation: StudentStatusKey, data: unknown): Promise<void> {
    return this.sendUpdateStatus([{ type, operation, data }])
  }

  /** What does not get through is told again at the next join. */
  private async tellMessaging(ready: boolean): Promise<void> {
    const state = ready ? 'Login' : 'Logout'
    await this.tell(RoomChangeType.RSC, StudentStatusKey.imState, state).catch(() => {})
  }

  unlock(): void {
    this.lock = false
    this.videoLock = false
  }

  end(): void {
    clearInterval(this.raiseHandTimer)
  }
}
