import type { GroupChatMember, PublicStatus } from '#common/school/class-socket'
import type { Teacher } from '#common/school/lesson'
import type { Student } from '#common/school/student'
import type { ClassMember as Member } from '../../shell/classroom-controller'
import { $EventBus } from '../../shell/services/event-bus'
import { useScratchStore } from '../../shell/stores/scratch'
import { TrackerEvent } from '../../shell/vocabulary/tracker-event'
import { logMedia, type MemberStream } from '../media/media-events'
import type { ScratchController } from '../room/scratch-controller'
import { wantedOf } from './wanted-streams'

interface MemberOptions {
  user: Partial<Student> | (Omit<Teacher, 'id'> & { _id: number; id: string })
  isLocal?: boolean
  isTeacher?: boolean
}

/** Somebody in the class, with what can be heard and seen of them. */
export class ClassMember implements Member {
  readonly user: MemberOptions['user']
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
    readonly scratchController: ScratchController,
    { user, isLocal = false, isTeacher = false }: MemberOptions,
  ) {
    this.user = user
    this.isLocal = isLocal
    this.isTeacher = isTeacher
  }

  /** The person's id in the room and in the messages. */
  get id(): string {
    return this.isTeacher ? String(this.user.id) : `u-${this.user.id}`
  }

  get _id(): number {
    return this.isTeacher ? (this.user as { _id: number })._id : Number(this.user.id)
  }

  get groupChatStatus(): GroupChatMember | undefined {
    return this.scratchController.roomStatus.groupChatList.find(({ id }) => id === this._id)
  }

  get publicStatus(): Omit<PublicStatus, 'id'> {
    const found = this.scratchController.roomStatus.publicList.find(({ id }) => id === this._id)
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
    if (!this.isClassmate) return
    const { classRoom, webrtc } = this.scratchController
    const wanted = classRoom.wantedOf(this.id)
    if (webrtc?.trtcModel === 'electron' && wanted === 'nothing') this.setWebRtcAudioStatus(false)
    if (!this.stream) return
    classRoom.receive(this.stream)
    if (wanted !== 'nothing') return
    logMedia('info', 'trtc_subscribe', `取消订阅远端流:${this.id}`, { type: 'unsubscribe' })
  }
}

/** The people of the class, and which of them the student hears and sees. */
export class ClassRoom {
  members: ClassMember[] = []
  private off: (() => void)[] = []

  constructor(readonly scratchController: ScratchController) {}

  /** Everybody but the teacher; the own student is one of them. */
  get students(): ClassMember[] {
    const teacher = this.scratchController.receiver?._id
    return this.members.filter(({ _id }) => _id !== teacher)
  }

  get localStudent(): ClassMember | undefined {
    return this.students.find(({ isLocal }) => isLocal)
  }

  get teacher(): ClassMember | undefined {
    return this.members.find(({ id }) => id === this.scratchController.receiver?.id)
  }

  /** By the id in the room, or by the plain number. */
  getMember(key: string | number): ClassMember | undefined {
    return this.members.find(({ id }) => id === key) ?? this.members.find(({ _id }) => _id === key)
  }

  init(): void {
    const controller = this.scratchController
    const { user, receiver } = controller
    const others = useScratchStore().onlineStudentList.filter(({ id }) => id !== user.id)
    this.members = others.map(student => new ClassMember(controller, { user: student }))
    this.members.push(new ClassMember(controller, { user, isLocal: true }))
    if (receiver) this.members.push(new ClassMember(controller, { user: receiver, isTeacher: true }))
    this.initListeners()
  }

  private initListeners(): void {
    this.release()
    this.off = [
      $EventBus.on('stream-added', stream => {
        const member = this.getMember(stream.getUserId())
        if (member) member.stream = stream
        this.updateStream(stream)
        this.receive(stream)
      }),
      $EventBus.on('stream-updated', stream => this.updateStream(stream)),
      $EventBus.on('stream-removed', stream => {
        const member = stream.isRemote() && this.getMember(stream.getUserId())
        if (member) this.setAvailable(member, false)
      }),
      $EventBus.on('change_trtc_status', (kind, id, available) => {
        const member = this.getMember(id)
        if (kind === 'video') member?.setWebRtcVideoStatus(available)
        else member?.setWebRtcAudioStatus(available)
        if (kind === 'audio' && member?.isTeacher) this.followTeacherAudio()
      }),
      $EventBus.on('exit-room', () => {
        for (const member of this.members) this.setAvailable(member, false)
      }),
    ]
  }

  /** What the student is to see and hear just now of somebody in the room. */
  wantedOf(person: string) {
    const { isGroupChat, roundTableModel, rList } = this.scratchController.roomStatus
    // Of a table without the student nothing is shown.
    const table = roundTableModel ? rList : []
    return wantedOf(person, { own: this.localStudent?.id, isGroupChat, rList: table })
  }

  receive(stream: MemberStream): void {
    const wanted = this.wantedOf(stream.getUserId())
    if (wanted === 'all') stream.$subscribe()
    else if (wanted === 'voice') stream.$subscribe({ audio: true, video: false })
    else stream.$unsubscribe()
  }

  /** The desktop library plays the teacher by itself, so it may receive the voice only while the microphone is on. */
  followTeacherAudio(): void {
    const { webrtc, receiver, teacherAudioStatus } = this.scratchController
    if (!receiver || webrtc?.trtcModel !== 'electron') return
    if (teacherAudioStatus) webrtc.unmuteAudio(receiver.id)
    else webrtc.muteAudio(receiver.id)
  }

  private setAvailable(member: ClassMember, available: boolean): void {
    member.setWebRtcAudioStatus(available)
    member.setWebRtcVideoStatus(available)
  }

  private updateStream(stream: MemberStream): void {
    const member = stream.isRemote() && this.getMember(stream.getUserId())
    if (!member) return
    member.setWebRtcAudioStatus(stream.hasAudio())
    member.setWebRtcVideoStatus(stream.hasVideo())
    const [picture, voice] = [stream.getVideoTrack(), stream.getAudioTrack()]
    member.videoStream = picture ? new MediaStream([picture]) : null
    member.audioStream = voice ? new MediaStream([voice]) : null
    for (const [track, name] of [
      [picture, '视频'],
      [voice, '音频'],
    ] as const) {
      if (!track) continue
      const tell = (change: string, code: number) => () =>
        logMedia('info', TrackerEvent.TRACK_MUTE, `${member.user.id}的${name}流${change}`, { code })
      track.onmute = tell('mute', 1)
      track.onunmute = tell('unmute', 0)
    }
  }

  /** Group voice chat: everybody is heard, and only teacher and round table are seen. */
  subscribeOtherStudentAudio(): void {
    if (this.scratchController.webrtc?.trtcModel === 'electron')
      for (const member of this.members) member.setWebRtcAudioStatus(true)
    else
      for (const { isLocal, isTeacher, stream } of this.members)
        if (!isLocal && !isTeacher && stream) this.receive(stream)
  }

  stopAllRTC(): void {
    for (const member of this.members) member.stopRTC()
  }

  release(): void {
    for (const off of this.off.splice(0)) off()
  }
}
