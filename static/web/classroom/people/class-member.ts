import type { GroupChatMember, PublicStatus, RoomLists } from '#common/school/class-socket'
import type { Student } from '#common/school/student'
import { Watched } from '../../class-window/watched'
import type { ClassMember as Member } from '../../shell/media/classroom-rtc'
import type { ClassTeacher } from '../connection/lesson'
import { logMedia, type MemberStream } from '../media/media-events'
import type { Wanted } from './wanted-streams'

/** What a member reads of the class. */
interface Class {
  readonly roomStatus: Pick<RoomLists, 'groupChatList' | 'publicList'>
  wantedOf(person: string): Wanted
  receive(stream: MemberStream): void
}

interface MemberOptions {
  user: Partial<Student> | ClassTeacher
  isLocal?: boolean
  isTeacher?: boolean
}

/** Somebody in the class, with what can be heard and seen of them. */
export class ClassMember extends Watched implements Member {
  user: MemberOptions['user']
  readonly isLocal: boolean
  readonly isTeacher: boolean
  /** The voice can be received; of the student's own it has been captured. */
  webRtcAudioStatus = false
  webRtcVideoStatus = false
  /** With the web library alone: what the member sends. */
  stream: MemberStream | null = null
  videoStream: MediaStream | null = null
  audioStream: MediaStream | null = null

  constructor(
    readonly people: Class,
    { user, isLocal = false, isTeacher = false }: MemberOptions,
  ) {
    super()
    this.user = user
    this.isLocal = isLocal
    this.isTeacher = isTeacher
  }

  /** The person's id in the room and in the messages. */
  get id(): string {
    return this.isTeacher ? String(this.user.id) : `u-${this.user.id}`
  }

  get _id(): number {
    return this.isTeacher ? (this.user as ClassTeacher)._id : Number(this.user.id)
  }

  private get groupChatStatus(): GroupChatMember | undefined {
    return this.people.roomStatus.groupChatList.find(({ id }) => id === this._id)
  }

  get lacksCamera(): boolean {
    const { auto_check_camera, autoCheckCamera } = this.groupChatStatus ?? {}
    return (auto_check_camera ?? autoCheckCamera) === 0
  }

  get lacksMicrophone(): boolean {
    const { auto_check_mic, autoCheckMic } = this.groupChatStatus ?? {}
    return (auto_check_mic ?? autoCheckMic) === 0
  }

  get publicStatus(): Omit<PublicStatus, 'id'> {
    const found = this.people.roomStatus.publicList.find(({ id }) => id === this._id)
    return found ?? { integrals: 0, roleType: null, integralsSkip: null }
  }

  private get isClassmate(): boolean {
    return !this.isLocal && !this.isTeacher
  }

  setWebRtcAudioStatus(available: boolean): void {
    this.webRtcAudioStatus = available
  }

  setWebRtcVideoStatus(available: boolean): void {
    this.webRtcVideoStatus = available
  }

  /** Receives a classmate as at the round table. */
  connectRTC(): void {
    if (this.isClassmate) this.stream?.$subscribe()
  }

  /** Receives a classmate no longer, unless round table or group voice chat go on without the other. */
  stopRTC(): void {
    if (!this.isClassmate || !this.stream) return
    const { people } = this
    people.receive(this.stream)
    if (people.wantedOf(this.id) !== 'nothing') return
    logMedia('info', 'trtc_subscribe', `取消订阅远端流:${this.id}`, { type: 'unsubscribe' })
  }
}
