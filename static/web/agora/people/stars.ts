import { AgoraSocketEvents, type ClassStatusCache } from '#common/school/second-class'
import { classKeys } from '../../class-window/class-keys'
import { Watched } from '../../class-window/watched'
import type { RewardKind } from '../../shell/vocabulary/classroom'
import type { Connection } from '../connection/connection'
import type { DeviceCheck } from '../device-check/device-check'

const reportPause = 500
const grantPause = 1500

const pause = () => new Promise(done => setTimeout(done, grantPause))

/** The stars of the lesson: those of the student, and who gets some. */
export class Stars extends Watched {
  /** What the student has won in the lesson; a new star counts when it has arrived. */
  shown = 0
  /** So many are being handed out for an answer. */
  reward = 0
  /** Who gets stars from the teacher just now. */
  receivers: string[] = []
  /** The course that a reward belongs to; before the first film, the questions name it. */
  course: unknown
  /** The count includes what the student had before the page was loaded. */
  private isKnown = false
  /** Of the count, those that this computer has kept from before. */
  private kept = 0
  /** Won, and still on their way to the count. */
  private coming = 0
  /** The next status is wanted for their sake alone. */
  asksForOthers = false
  private reporting: ReturnType<typeof setTimeout> | undefined

  constructor(
    readonly connection: Connection,
    readonly deviceCheck: DeviceCheck,
  ) {
    super()
  }

  /** The student is in class again, with what this computer has kept. */
  takeKept(): void {
    this.shown = this.kept = classKeys.stars.read() ?? 0
  }

  private set(count: number): void {
    if (count === this.shown) return
    this.shown = count
    this.report()
  }

  /** They count from here on, also for a page that is loaded anew before they have come to the count. */
  win(stars: number): void {
    this.coming += stars
    classKeys.stars.write(this.shown + this.coming)
  }

  /** They have come to the count. */
  add(stars = 1): void {
    this.coming = Math.max(0, this.coming - stars)
    this.set(this.shown + stars)
  }

  /** The new count leaves when it has stood still. */
  report(): void {
    clearTimeout(this.reporting)
    this.reporting = setTimeout(() => {
      // Before the device check the page does not know what the student had: a smaller count would be kept.
      if (!this.deviceCheck.wasDone) return
      const { me, socket, students } = this.connection
      const own = students.find(({ id }) => id === me.id)
      if (own) own.star = this.shown
      socket.tell(AgoraSocketEvents.STU_RECEIVED_REWARDS, { count: this.shown })
    }, reportPause)
  }

  /** The teacher's side books them. */
  async book(kind: RewardKind): Promise<void> {
    const { lesson, me, messages } = this.connection
    const course = this.course ?? lesson.questions[0]?.course_id
    await messages.deliverReply('米优星', String(kind), me.id, String(lesson.classId), String(course))
  }

  /** The teacher gives stars. @param ids members, with commas between them */
  async grant(ids = '', amount = '1'): Promise<void> {
    const { me, students } = this.connection
    const members = ids.split(',')
    const granted = students.filter(({ id }) => members.includes(id))
    const isGranted = granted.some(({ id }) => id === me.id)
    const stars = Number(amount) || 0
    if (isGranted) this.win(stars)
    this.receivers = []
    await pause()
    this.receivers = [...this.receivers, ...members]
    for (const student of granted) student.star += stars
    if (isGranted) this.add(stars)
    await pause()
    this.receivers = []
  }

  /** The class server tells of them only when it is asked. */
  askForOthers(): void {
    const { lesson, socket } = this.connection
    this.asksForOthers = true
    socket.send(AgoraSocketEvents.SYNC_ALL_STATUS, { id: lesson.classId })
  }

  /** What the others have won elsewhere. */
  takeOthers(cache: ClassStatusCache): void {
    const { me, students } = this.connection
    this.asksForOthers = false
    for (const student of students)
      if (student.id !== me.id) student.star = Math.max(student.star, cache[student.id]?.star ?? 0)
  }

  /** What the class server knows. */
  take(cache: ClassStatusCache): void {
    const { me, students } = this.connection
    for (const student of students) student.star = cache[student.id]?.star ?? student.star
    const known = cache[me.id]?.star ?? 0
    // What came since the page was loaded comes on top of it.
    const since = this.isKnown ? 0 : this.shown - this.kept
    this.isKnown = true
    this.set(Math.max(known + since, this.shown))
  }
}
