import { now } from '#common/clock'
import type { LessonVideo } from '#common/school/lesson'
import { AgoraSocketEvents, type MemberStatus } from '#common/school/second-class'
import { classKeys } from '../../class-window/class-keys'
import { Watched } from '../../class-window/watched'
import { formatClock } from '../../shell/clock-text'
import { $previewPic } from '../../shell/services/picture-viewer'
import type { Connection } from '../connection/connection'
import { questionOf, stopsOf } from '../connection/lesson'
import type { People } from '../people/people'
import type { Questions } from '../questions/questions'
import type { Steering } from '../steering/steering'
import type { Whiteboard } from '../whiteboard/whiteboard'
import type { Work } from '../workspace/work'
import { isReached, restoredStop, type SavedPlace, type Stop, sortStops, stretchStart } from './stops'

const progressPause = 1000
const returnPlay = 500

/** Where the film is, and its length, in seconds. */
export interface FilmProgress {
  current: number
  total: number
}

/** What shows the film, while it stands on the page. */
export interface FilmPlayer {
  /** It plays, and nothing else has the student's attention. */
  readonly isPlaying: boolean
  /** @param second from there */
  play(second?: number): void
  /** @param second there */
  pause(second?: number): void
}

interface Above {
  connection: Connection
  steering: Steering
  whiteboard: Whiteboard
  people: People
  questions: Questions
  work: Work
}

/** The lesson's film: its place and its stops. At a stop it opens a question, awaits its end and plays on. */
export class Film extends Watched {
  /** The last one that the teacher has sent. */
  video: LessonVideo | null = null
  /** It is loaded. */
  isOpen = false
  /** It can be seen. */
  isShown = false
  player: FilmPlayer | null = null
  stops: Stop[] = []
  /** It begins there: it was interrupted. */
  place: SavedPlace | undefined
  /** Places in `stops`: of the one that comes next, and of the one that has stopped the film last. */
  private next = 0
  private asked = -1
  /** When the last report of its place has left, in milliseconds. */
  private toldAt = 0

  constructor(readonly above: Above) {
    super()
    const { connection, people, questions, steering, whiteboard, work } = above
    whiteboard.events.on('opens', () => this.pause())
    people.table.events.on('joined', () => this.pause())
    questions.events.on('aside', () => this.hide())
    // After slides and round table the teacher or the student plays it.
    questions.events.on('answered', () => this.resume(!whiteboard.isOpen && !steering.atTable))
    work.events.on('handedIn', () => this.resume())
    connection.socket.events.on(AgoraSocketEvents.TEACHER_JOIN, () => void this.tellPlace())
    // A line that dies in silence takes reports along, and the teacher's side waits for them.
    connection.socket.events.on('connect', () => {
      if (this.isOpen && questions.isOpen) this.tellQuestion(questions.current?.id)
      else if (this.video && !this.isOpen) this.tellEnd()
    })
  }

  get isPlaying(): boolean {
    return this.player?.isPlaying ?? false
  }

  /** The teacher has sent it. Nobody would see it at the round table. */
  open(id: unknown): void {
    const { connection, people, questions, steering } = this.above
    const video = connection.lesson.videos.find(video => String(video.id) === String(id))
    if (!video || steering.atTable) return
    // The student's work stays open.
    questions.close()
    classKeys.film.write(String(video.id))
    people.stars.course = video.course_id
    this.video = video
    this.stops = sortStops(stopsOf(connection.lesson, video))
    this.place = undefined
    this.next = 0
    this.asked = -1
    this.isOpen = true
    this.show()
  }

  /** A picture of the chat would lie over it. */
  private show(): void {
    $previewPic.close()
    this.isShown = true
  }

  close(): void {
    const { questions } = this.above
    questions.close()
    classKeys.film.forget()
    this.isOpen = this.isShown = false
  }

  private tellEnd(): void {
    this.above.connection.socket.tell(AgoraSocketEvents.STU_FINISHED_COURSE, { name: this.video?.name })
  }

  play(): void {
    this.player?.play()
  }

  pause(): void {
    this.player?.pause()
  }

  /** The teacher's side follows how far the student is. */
  private tell({ current, total }: FilmProgress): void {
    if (now() - this.toldAt < progressPause) return
    this.toldAt = now()
    const progress = { current, total, course_id: this.video?.id, time: formatClock(current) }
    this.above.connection.socket.tellNow(AgoraSocketEvents.STU_WATCHING_COURSE_VIDEO, progress)
  }

  /** The teacher comes back and knows nothing of the film: a moment of it tells the place. */
  private async tellPlace(): Promise<void> {
    this.play()
    await new Promise(done => setTimeout(done, returnPlay))
    this.pause()
  }

  // What the player tells

  onPause(): void {
    this.above.connection.socket.tell(AgoraSocketEvents.STU_PAUSE_VIDEO)
  }

  tick({ current, total }: FilmProgress): void {
    // Behind an open question it goes no further, whoever lets it play.
    const stop = this.isPlaying ? this.stops[this.isShown ? this.next : this.asked] : undefined
    const reached = isReached(stop, current) ? stop : undefined
    // Noticed late, the stop still stands where it belongs: nothing behind it is lost.
    const second = Math.min(current, reached?.second ?? current)
    this.tell({ current: second, total })
    if (!reached) return
    this.player?.pause(second)
    if (!this.isShown) return
    this.asked = this.next++
    this.stopAt(reached.question)
  }

  ended(): void {
    this.close()
    this.above.people.stars.reward = 0
    this.tellEnd()
  }

  // Its stops

  /** It has stopped for this question. */
  stopAt(question: number): void {
    const { connection, questions } = this.above
    this.tellQuestion(question)
    this.isShown = false
    questions.ask(questionOf(connection.lesson, question)!)
  }

  private tellQuestion(question: number | undefined): void {
    this.above.connection.socket.tell(AgoraSocketEvents.STU_DOING_EXERCISE, { question_id: question })
  }

  /** While a task is open, its stretch may be playing once more. */
  private hide(): void {
    if (this.isShown) this.pause()
    this.isShown = false
  }

  /**
   * It goes on behind its question, also when the stretch before that was being played again.
   * @param plays otherwise it stands there until somebody plays it
   */
  private resume(plays = true): void {
    if (!this.isOpen || this.above.questions.isOpen) return
    this.next = Math.max(this.next, this.asked + 1)
    if (plays) this.play()
    this.show()
  }

  /** The student wants to see again what leads to the task, which then opens once more. */
  replay(): void {
    this.above.questions.putAside()
    this.isShown = true
    this.next = Math.max(this.asked, 0)
    this.player?.play(stretchStart(this.stops, this.next))
  }

  showTask(): void {
    this.hide()
    this.above.questions.isAside = false
  }

  /** The teacher goes on, whatever the student has done. */
  skipQuestion(): void {
    if (!this.above.questions.isOpen) return
    this.above.questions.closeDone()
    this.resume()
  }

  /** Opens a question beside any film, as long as nothing else is open. Answers whether it has. */
  private openMainQuestion(id: unknown): boolean {
    const { connection, questions, steering } = this.above
    const question = questionOf(connection.lesson, id)
    if (!question || this.isOpen || questions.isOpen || steering.atTable) return false
    questions.ask(question, { isMain: true })
    return true
  }

  /** The teacher asks it, with the project that it begins with. */
  async askMainQuestion(id: unknown): Promise<void> {
    if (!this.openMainQuestion(id)) return
    classKeys.mainQuestion.write(String(id))
    const { connection, questions, work } = this.above
    const question = questions.current!
    const sample = connection.lesson.samples.find(({ id }) => id === question.content?.sample_id)
    if (sample) await work.openSample(sample, question.id)
  }

  /** After a reload film and task are where the student has left them. */
  restore({ video }: MemberStatus = {}): void {
    if (!this.isOpen) this.reopen(video)
    this.openMainQuestion(classKeys.mainQuestion.read())
  }

  private reopen(status: MemberStatus['video']): void {
    // Its beginning is told to nobody.
    if (!status?.current_time) {
      this.open(classKeys.film.read())
      return
    }
    const { questions } = this.above
    const { current_time, farest_time, next_questions_id, video_id } = status
    this.open(video_id)
    if (!this.isOpen) return
    // Perhaps the teacher has gone on meanwhile.
    const goesOn = classKeys.waitingCommands.read()?.some(({ type }) => type.includes('继续上课'))
    const isPassed = (question: number) =>
      question === next_questions_id && (goesOn || questions.isDone(question))
    const passed = this.stops.find(({ question }) => isPassed(question))
    this.place = {
      current: current_time,
      furthest: passed ? Math.max(farest_time, passed.second + 1) : farest_time,
      question: next_questions_id,
    }
    this.next = restoredStop(this.stops, this.place)
  }
}
