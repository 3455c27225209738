import type { Student } from '#common/school/student'
import { enterRoom } from '../../class-window/class-keys'
import { Watched } from '../../class-window/watched'
import { $tracker } from '../../shell/services/tracker'
import { useRootStore } from '../../shell/stores/root'
import { ClassSocket } from './class-socket'
import { type Conversation, Messages } from './messages'
import { Reports } from './reports'

/** The student's way to the class: its room, its server, and the messages to and from the teacher. */
export class Connection extends Watched {
  /** Set from the entry into a class until its end. */
  roomId: number | null = null
  /** "t-" and the teacher's number; empty without a teacher. */
  teacherId = ''
  readonly socket = new ClassSocket(this)
  readonly messages = new Messages(this)
  readonly reports = new Reports()

  get inClass(): boolean {
    return this.roomId !== null
  }

  get user(): Partial<Student> {
    return useRootStore().user
  }

  /** The student's conversation with the teacher. */
  get teacher(): Conversation {
    return { to: this.teacherId, conversationType: 'C2C' }
  }

  async enter(roomId: number): Promise<void> {
    this.roomId = roomId
    $tracker.addDefaultParams({ room_id: roomId })
    await enterRoom(roomId)
  }

  setTeacher(id: string): void {
    this.teacherId = id
    this.reports.setTeacher(id)
  }
}
