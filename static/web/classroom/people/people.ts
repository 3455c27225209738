import { watch } from 'vue'
import { destroyTrack } from '#common/media-access'
import { Watched } from '../../class-window/watched'
import { TrackerEvent } from '../../shell/vocabulary/tracker-event'
import type { Connection } from '../connection/connection'
import { teacherRecord } from '../connection/lesson'
import type { Media } from '../media/media'
import { logMedia, type MemberStream } from '../media/media-events'
import type { RoomStatus } from '../steering/room-status'
import type { Steering } from '../steering/steering'
import { ClassMember } from './class-member'
import { RaisedHand } from './raised-hand'
import { RoundTable } from './round-table/round-table'
import { Stars } from './stars'
import { receivedKinds, type Wanted, wantedOf } from './wanted-streams'

/** The people of the class, which of them the student hears and sees, the raised hand, the stars, and the round table. */
export class People extends Watched {
  members: ClassMember[] = []
  readonly hand: RaisedHand
  readonly stars: Stars
  readonly table: RoundTable
  /** Whoever has sent as a teacher. Sound and picture are announced only once: perhaps before somebody takes over. */
  private readonly teachers = new Map<string, ClassMember>()

  constructor(
    readonly connection: Connection,
    readonly steering: Steering,
    readonly media: Media,
  ) {
    super()
    this.hand = new RaisedHand(steering)
    this.stars = new Stars(steering)
    this.table = new RoundTable(steering)
    this.followMedia()
    media.audience = student => receivedKinds[this.wantedOf(student)]
    watch(
      () => [steering.belongsToTable, this.roomStatus.rList, this.roomStatus.isGroupChat],
      () => media.webrtc?.followAudience(),
    )
  }

  get roomStatus(): RoomStatus {
    return this.steering.roomStatus
  }

  /** Everybody but the teacher; the own student is one of them. */
  get students(): ClassMember[] {
    const teacher = this.connection.teacher?._id
    return this.members.filter(({ _id }) => _id !== teacher)
  }

  get localStudent(): ClassMember | undefined {
    return this.students.find(({ isLocal }) => isLocal)
  }

  get teacher(): ClassMember | undefined {
    return this.members.find(({ id }) => id === this.connection.teacherId)
  }

  /** By the id in the room, or by the plain number. */
  getMember(key: string | number): ClassMember | undefined {
    return this.members.find(({ id }) => id === key) ?? this.members.find(({ _id }) => _id === key)
  }

  init(): void {
    const { me, students, teacher } = this.connection
    const others = students.filter(({ id }) => id !== me.id)
    this.members = [
      ...others.map(student => ({ user: student })),
      { user: me, isLocal: true },
      ...(teacher ? [{ user: teacher, isTeacher: true }] : []),
    ].map(options => new ClassMember(this, options))
  }

  /** Another one has taken over, and is heard and seen in the place of the last one. */
  private followTeacher(): void {
    const { teacher } = this.connection
    const last = this.members.find(({ isTeacher }) => isTeacher)
    if (!teacher || !this.members.length || last?.id === teacher.id) return
    const next = this.senderOf(teacher.id)!
    next.user = teacher
    this.members = [...this.members.filter(member => member !== last), next]
    const { webrtc } = this.media
    if (last) this.teachers.set(last.id, last)
    // The desktop library plays and draws by itself.
    if (last && webrtc?.trtcModel === 'electron') {
      webrtc.muteAudio(last.id)
      webrtc.stopRemoteView(last.id)
    }
    this.followTeacherAudio()
  }

  /** A member, or somebody who may teach from now on. */
  private senderOf(person: string): ClassMember | undefined {
    const known = this.getMember(person) ?? this.teachers.get(person)
    if (known || !person.startsWith('t-')) return known
    const user = teacherRecord({ id: Number(person.slice(2)), name: '' })
    const teacher = new ClassMember(this, { user, isTeacher: true })
    this.teachers.set(person, teacher)
    return teacher
  }

  private followMedia(): void {
    const { connection } = this
    const { events } = this.media
    watch(
      () => connection.teacher,
      () => this.followTeacher(),
      { flush: 'sync' },
    )
    events.on('streamAdded', stream => {
      void connection.lookForTeacher(stream.getUserId())
      const member = this.senderOf(stream.getUserId())
      if (member) member.stream = stream
      this.updateStream(stream)
      this.receive(stream)
    })
    events.on('streamUpdated', stream => this.updateStream(stream))
    events.on('streamRemoved', stream => {
      const member = stream.isRemote() && this.senderOf(stream.getUserId())
      if (member) this.setAvailable(member, false)
    })
    events.on('memberChanged', (kind, id, available) => {
      if (available) void connection.lookForTeacher(id)
      const member = this.senderOf(id)
      if (kind === 'video') member?.setWebRtcVideoStatus(available)
      else member?.setWebRtcAudioStatus(available)
      if (kind === 'audio' && member?.isTeacher) this.followTeacherAudio()
    })
    events.on('left', () => {
      for (const member of [...this.members, ...this.teachers.values()]) this.setAvailable(member, false)
    })
  }

  /** What the student is to see and hear just now of somebody in the room, and a classmate of the student. */
  wantedOf(person: string): Wanted {
    const { isGroupChat, rList } = this.roomStatus
    // Of a table without the student nothing is shown.
    const table = this.steering.belongsToTable ? rList : []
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
    const { teacher } = this.connection
    const { webrtc } = this.media
    if (!teacher || webrtc?.trtcModel !== 'electron') return
    if (this.steering.teacherAudioStatus) webrtc.unmuteAudio(teacher.id)
    else webrtc.muteAudio(teacher.id)
  }

  private setAvailable(member: ClassMember, available: boolean): void {
    member.setWebRtcAudioStatus(available)
    member.setWebRtcVideoStatus(available)
  }

  private updateStream(stream: MemberStream): void {
    const member = stream.isRemote() && this.senderOf(stream.getUserId())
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
    for (const { isLocal, isTeacher, stream } of this.members)
      if (!isLocal && !isTeacher && stream) this.receive(stream)
  }

  stopAllRTC(): void {
    for (const member of this.members) member.stopRTC()
  }

  /** The own picture is captured no longer. */
  letGoOfCamera(): void {
    destroyTrack(this.localStudent?.videoStream)
  }
}
