import type { CoursewareEntry } from '#common/courseware'
import type { ClassInfo } from '#common/school/class-info'
import type { ClientConfig } from '#common/school/client-config'
import type { StudySchedule, Teacher } from '#common/school/lesson'
import type { Student } from '#common/school/student'
import { enterRoom } from '../../class-window/class-keys'
import { Watched } from '../../class-window/watched'
import { $Ajax } from '../../shell/server-api'
import { $tracker } from '../../shell/services/tracker'
import { useRootStore } from '../../shell/stores/root'
import { ClassSocket } from './class-socket'
import { type ClassTeacher, teacherRecord } from './lesson'
import { type Conversation, Messages } from './messages'
import { Reports } from './reports'

/** The lesson, everybody in it, and what travels between them. */
export class Connection extends Watched {
  readonly socket = new ClassSocket(this)
  readonly messages = new Messages(this)
  readonly reports = new Reports()
  /** The one that the student attends or waits for. */
  lesson: StudySchedule | null = null
  /** The lesson's room. */
  lessonRoom: number | undefined
  /** The same while the student is in class. */
  roomId: number | null = null
  /** The class is in a room of the school: without devices, film server or place in the timetable. */
  isOffline = false
  /** Known from the entry into the class on. */
  teacher: ClassTeacher | null = null
  /** What the portal has downloaded of the lesson. */
  courseware: Partial<CoursewareEntry> = {}
  /** How the service wants this client to run. */
  config: ClientConfig = { default_project_url: '', trtc_model: 'web' }
  private users: Student[] = []
  /** What the timetable says about somebody unknown is on its way. */
  private looking: Promise<ClassInfo | undefined> | undefined

  /** From the entry into the class until its end. */
  get inClass(): boolean {
    return this.roomId !== null
  }

  get me(): Partial<Student> {
    return useRootStore().user
  }

  /** Everybody in the class, the signed-in student first. */
  get students(): Student[] {
    const own = this.users.find(({ id }) => id === this.me.id)
    return own ? [own, ...this.users.filter(student => student !== own)] : this.users
  }

  /** "t-" and the teacher's number; empty without a teacher. */
  get teacherId(): string {
    return this.teacher?.id ?? ''
  }

  /** The student's conversation with the teacher. */
  get teacherChat(): Conversation {
    return { to: this.teacherId, conversationType: 'C2C' }
  }

  /** Takes over what the service tells of the current lesson. */
  take({ study_schedule, users, room_id }: ClassInfo): void {
    this.isOffline = false
    this.lesson = study_schedule.id ? (study_schedule as StudySchedule) : null
    if (!this.lesson) return
    this.lessonRoom = room_id
    this.users = users ?? this.users
  }

  /** The lesson that the student waits for may have been moved. */
  followLesson({ id, book_time }: Partial<StudySchedule>): void {
    if (this.lesson?.id === id && book_time) this.lesson = { ...this.lesson!, book_time }
  }

  async enter(): Promise<void> {
    this.roomId = this.lessonRoom ?? 0
    $tracker.addDefaultParams({ room_id: this.knownRoom })
    await enterRoom(this.roomId)
  }

  /** As the service knows it: a class in a room of the school has no number there. */
  get knownRoom(): number | null {
    return this.roomId && Math.max(0, this.roomId)
  }

  leave(): void {
    this.roomId = null
  }

  /**
   * The school may have given the lesson another teacher since the student's entry. Undefined when there is nothing to
   * ask; otherwise settles when it is known whether this is the one. Nothing but the timetable makes a teacher.
   * @param person who writes or sends
   */
  lookForTeacher(person: string): Promise<void> | undefined {
    if (!person.startsWith('t-') || person === this.teacherId || this.isOffline) return
    return this.askForTeacher(person)
  }

  private async askForTeacher(person: string): Promise<void> {
    this.looking ??= $Ajax
      .GetClassInfo({ params: {} })
      .catch(() => undefined)
      .finally(() => (this.looking = undefined))
    const { id, teacher } = (await this.looking)?.study_schedule ?? {}
    if (!teacher || !this.lesson || id !== this.lesson.id) return
    if (person === this.teacherId || person !== teacherRecord(teacher).id) return
    this.lesson = { ...this.lesson, teacher, teacher_id: teacher.id }
    this.setTeacher(teacher)
  }

  setTeacher(teacher: Teacher | undefined): void {
    this.teacher = teacher ? teacherRecord(teacher) : null
    this.reports.setTeacher(this.teacherId)
  }
}
