import { Emitter } from '#common/emitter'
import {
  newStatus,
  RoomChangeType,
  type RoomStatusData,
  type SignallingStatusItem,
} from '#common/school/class-socket'
import { Watched } from '../../class-window/watched'
import { useRootStore } from '../../shell/stores/root'
import { ClassModel, StudentStatusKey } from '../../shell/vocabulary/classroom'
import type { Connection } from '../connection/connection'
import { RoomStatus } from './room-status'
import { RoomStatusSocket } from './room-status-socket'

type SteeringEvents = {
  /** A newer record has come, and what it sets here is set. */
  record: [RoomStatusData]
  microphone: [on: boolean]
}

/** What a record of the class server sets here, under its own names. The microphone goes its own way. */
const copiedFields = [
  'version',
  'lock',
  'videoLock',
  'busyStatus',
  'teacherCameraSetTopStatus',
  'teacherCameraStatus',
  'teacherAudioStatus',
  'classModel',
] as const

/** What teacher and class server set: locks, microphones, cameras, and the room's lists. */
export class Steering extends Watched {
  readonly events = new Emitter<SteeringEvents>()
  readonly roomStatus: RoomStatus
  /** Of the newest record, or of the newest answer to what was told here. */
  version = -1
  /** The student's screen is locked. */
  lock: boolean = newStatus.lock
  /** The controls of the lesson's film are. */
  videoLock: boolean = newStatus.videoLock
  /** The teacher talks to somebody else. */
  busyStatus: boolean = newStatus.busyStatus
  /** The teacher's picture lies over the page. */
  teacherCameraSetTopStatus: boolean = newStatus.teacherCameraSetTopStatus
  teacherCameraStatus: boolean = newStatus.teacherCameraStatus
  teacherAudioStatus: boolean = newStatus.teacherAudioStatus
  teacherAudioVolume = 1
  classModel: number = newStatus.classModel
  studentAudioStatus: boolean = newStatus.studentAudioStatus
  /** The student sits at the round table. */
  atTable = false
  /** Carries the records. */
  readonly channel: RoomStatusSocket
  /** What the teacher has told last, also at the round table, where the microphone follows the queue. */
  private mayBeHeard = true

  constructor(readonly connection: Connection) {
    super()
    this.roomStatus = new RoomStatus(connection)
    this.channel = new RoomStatusSocket(this, connection.socket)
    connection.socket.register(this.channel)
    connection.messages.events.on('ready', ready => void this.tellMessaging(ready))
  }

  /** The student has a place at the round table: sits there, or is invited. */
  get belongsToTable(): boolean {
    return this.roomStatus.rList.includes(this.roomStatus.myId)
  }

  /** The class has voices only. */
  get voicesOnly(): boolean {
    return this.classModel === ClassModel.audio
  }

  /** The page has its button for loading it anew. */
  get canRefresh(): boolean {
    return this.connection.inClass && (useRootStore().shell === 'electron' || this.belongsToTable)
  }

  /** A newer record of the server. */
  take(record: RoomStatusData): void {
    const { roomStatus } = this
    roomStatus.take(record)
    if (!this.connection.inClass) roomStatus.rList = []
    const status = record.studentStatus!
    for (const field of copiedFields) if (field in status) Object.assign(this, { [field]: status[field] })
    this.mayBeHeard = status.studentAudioStatus ?? this.mayBeHeard
    this.setStudentAudioStatus(this.belongsToTable ? roomStatus.isInRUnicomList : this.mayBeHeard)
    this.events.emit('record', record)
  }

  joined(): void {
    void this.tellMessaging(this.connection.messages.ready)
  }

  private setStudentAudioStatus(on: boolean): void {
    if (on === this.studentAudioStatus) return
    this.studentAudioStatus = on
    this.events.emit('microphone', on)
  }

  /** Fails when the server has not taken the changes, also for want of a connection. */
  async sendUpdateStatus(list: SignallingStatusItem[]): Promise<void> {
    const userId = `u-${this.connection.me.id}`
    await this.channel.updateSignallingStatus(list.map(item => ({ ...item, userId })))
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
}
