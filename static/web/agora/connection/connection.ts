import { reactive } from 'vue'
import type { ClassInfo } from '#common/school/class-info'
import type { AgoraLogin } from '#common/school/class-login'
import type { StudySchedule } from '#common/school/lesson'
import { AgoraSocketEvents, type ClassStudent, type ClassTeacher } from '#common/school/second-class'
import type { Student } from '#common/school/student'
import { Watched } from '../../class-window/watched'
import { $Ajax } from '../../shell/server-api'
import { ClassSocket } from './class-socket'
import { lessonOf, noLesson, startTimeOf, studentRecord, teacherRecord } from './lesson'
import { Messages } from './messages'
import { noted } from './noted'

/** The lesson, everybody in it, and what travels between them. */
export class Connection extends Watched {
  readonly socket = new ClassSocket(this)
  readonly messages = new Messages(this)
  lesson = noLesson
  /** The lesson's room: what is kept of the open work opens again only there. */
  lessonRoom = 0
  /** Booked start as local time, "YYYY-MM-DD HH:MM:SS". */
  startTime = ''
  me = studentRecord({})
  teacher = teacherRecord()
  /** Everybody in the class, the student too. */
  readonly students = reactive<ClassStudent[]>([])
  /** From the first moment of the page, which is there for its class, until the class's end. */
  inClass = true
  /** The class goes on for the student on another page, perhaps of this browser. */
  isElsewhere = false
  /** The page is going away. */
  hasLeft = false
  /** The question for each student whom the class did not have at its start. */
  private readonly latecomers = new Map<string, Promise<void>>()

  constructor() {
    super()
    this.socket.events.on(AgoraSocketEvents.STU_JOIN, member => void this.lookFor(member))
  }

  take(schedule: StudySchedule, { users, room_id }: ClassInfo, own: Student): void {
    this.lesson = lessonOf(schedule)
    this.lessonRoom = room_id ?? 0
    this.me = studentRecord(own)
    this.teacher = teacherRecord(schedule.teacher)
    const students = (users ?? []).map(studentRecord)
    // Whoever stands in no list gets none of the teacher's stars.
    if (!students.some(({ id }) => id === this.me.id)) students.push({ ...this.me })
    this.students.splice(0, Infinity, ...students)
    this.startTime = startTimeOf(schedule)
  }

  /** Messages and class socket open side by side: none waits for the other. */
  open(login: AgoraLogin): Promise<void> {
    this.socket.open()
    return this.messages.open(login)
  }

  /**
   * Nothing for a stranger: anybody can write to the student. A late classmate takes a moment to be known, and so does a
   * teacher who has taken over.
   */
  async memberOf(id: string): Promise<ClassStudent | ClassTeacher | undefined> {
    if (id === this.teacher.id) return this.teacher
    if (!this.studentOf(id)) await (this.latecomers.get(id) ?? this.lookFor(id))
    return id === this.teacher.id ? this.teacher : this.studentOf(id)
  }

  private studentOf(id: string): ClassStudent | undefined {
    return this.students.find(student => student.id === id)
  }

  private lookFor(id: string): Promise<void> {
    const found = this.fetchLatecomer(id)
    this.latecomers.set(id, found)
    return found
  }

  private async fetchLatecomer(member: string): Promise<void> {
    if (this.studentOf(member)) return
    const reply = await noted('同学', $Ajax.GetClassInfo({ params: {} }))
    // The next message asks again. Whoever does not teach now may do so later.
    if (!reply || member.startsWith('t-')) this.latecomers.delete(member)
    const { id: lesson, teacher } = reply?.study_schedule ?? {}
    // Nothing else makes a teacher.
    if (lesson === this.lesson.id && teacher && teacherRecord(teacher).id === member)
      this.teacher = teacherRecord(teacher)
    const found = reply?.users?.map(studentRecord).find(({ id }) => id === member)
    if (found && !this.studentOf(member)) this.students.push(found)
  }
}
