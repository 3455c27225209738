import type { Student } from '#common/school/student'
import { enterRoom } from '../../class-window/class-keys'
import { Watched } from '../../class-window/watched'
import { $tracker } from '../../shell/services/tracker'
import { useLiveClassStore } from '../../shell/stores/live-class'
import { useRootStore } from '../../shell/stores/root'
import { ClassSocket } from './class-socket'
import { type Conversation, Messages } from './messages'
import { Reports } from './reports'

/** The student's way to the class: its room, its server, and the messages to and from the teacher. */
export class Connection extends Watched {
  /** "t-" and the teacher's number; empty without a teacher. */
  teacherId = ''
  readonly socket = new ClassSocket(this)
  readonly messages = new Messages(this)
  readonly reports = new Reports()

  constructor() {
    super()
    // The last class page of this window may have made way in the middle of its class.
    this.leave()
  }

  get roomId(): number | null {
    return useLiveClassStore().roomId
  }

  get inClass(): boolean {
    return useLiveClassStore().inClass
  }

  get user(): Partial<Student> {
    return useRootStore().user
  }

  /** The student's conversation with the teacher. */
  get teacherChat(): Conversation {
    return { to: this.teacherId, conversationType: 'C2C' }
  }

  async enter(roomId: number): Promise<void> {
    useLiveClassStore().roomId = roomId
    $tracker.addDefaultParams({ room_id: this.knownRoom })
    await enterRoom(roomId)
  }

  /** As the service knows it: a class in a room of the school has no number there. */
  get knownRoom(): number | null {
    return this.roomId && Math.max(0, this.roomId)
  }

  leave(): void {
    useLiveClassStore().roomId = null
  }

  setTeacher(id: string): void {
    this.teacherId = id
    this.reports.setTeacher(id)
  }
}
