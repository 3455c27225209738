import { now } from '#common/clock'
import type { LessonVideo } from '#common/school/lesson'
import { AgoraSocketEvents, type MemberStatus } from '#common/school/second-class'
import { classKeys } from '../../class-window/class-keys'
import { Watched } from '../../class-window/watched'
import { $previewPic } from '../../shell/services/picture-viewer'
import type { Connection } from '../connection/connection'
import { questionOf } from '../connection/lesson'
import type { Media } from '../media/media'
import type { People } from '../people/people'
import type { Questions } from '../questions/questions'
import type { Whiteboard } from '../whiteboard/whiteboard'
import type { Work } from '../workspace/work'
import { type SavedPlace, sortStops } from './stops'

const progressPause = 1000
const returnPlay = 500

/** What a position of the film tells. */
export interface FilmProgress {
  /** In seconds. */
  current: number
  total: number
  /** `current` as the clock shows it. */
  time: string
}

/** What shows the film, while it stands on the page. */
export interface FilmPlayer {
  play(): void
  pause(): void
  /** The question is done: its stop lets the film pass. */
  goOn(plays: boolean): void
  /** Plays the stretch up to the last question once more, which then opens again. */
  replay(): void
}

interface Above {
  connection: Connection
  media: Media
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
  /** Where the next one begins: it was interrupted there. */
  private place: SavedPlace | undefined
  /** When the last report of its place has left, in milliseconds. */
  private toldAt = 0

  constructor(readonly above: Above) {
    super()
    const { connection, media, people, questions, whiteboard, work } = above
    whiteboard.events.on('opens', () => this.pause())
    people.table.events.on('joined', () => this.pause())
    questions.events.on('aside', () => this.hide())
    // After slides and round table the teacher or the student plays it.
    questions.events.on('answered', () => this.resume(!whiteboard.isOpen && !media.atTable))
    work.events.on('handedIn', () => this.resume())
    connection.socket.events.on(AgoraSocketEvents.TEACHER_JOIN, () => void this.tellPlace())
    // A line that dies in silence takes reports along, and the teacher's side waits for them.
    connection.socket.events.on('connect', () => {
      if (this.isOpen && questions.isOpen) this.tellQuestion(questions.current?.id)
      else if (this.video && !this.isOpen) this.tellEnd()
    })
  }

  /** The teacher has sent it. */
  open(id: unknown): void {
    const { connection, media, people, questions } = this.above
    const video = connection.lesson.videos.find(video => String(video.id) === String(id))
    if (!video || this.isOpen || media.atTable) return
    // The student's work stays open.
    questions.close()
    classKeys.film.write(String(video.id))
    people.stars.course = video.course_id
    this.video = video
    this.isOpen = true
    this.show()
  }

  /** A picture of the chat would lie over it. */
  private show(): void {
    $previewPic.close()
    this.isShown = true
  }

  /** The place where it goes on, once. */
  takePlace(): SavedPlace | undefined {
    const { place } = this
    this.place = undefined
    return place
  }

  close(): void {
    const { questions } = this.above
    questions.close()
    classKeys.film.forget()
    this.isOpen = this.isShown = false
  }

  ended(): void {
    this.close()
    this.above.people.stars.reward = 0
    this.tellEnd()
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

  /** Tells the teacher's side how far the student is. */
  tell({ current, time, total }: FilmProgress): void {
    if (now() - this.toldAt < progressPause) return
    this.toldAt = now()
    const progress = { current, total, course_id: this.video?.id, time }
    this.above.connection.socket.tellNow(AgoraSocketEvents.STU_WATCHING_COURSE_VIDEO, progress)
  }

  paused(): void {
    this.above.connection.socket.tell(AgoraSocketEvents.STU_PAUSE_VIDEO)
  }

  /** The teacher comes back and knows nothing of the film: a moment of it tells the place. */
  private async tellPlace(): Promise<void> {
    this.play()
    await new Promise(done => setTimeout(done, returnPlay))
    this.pause()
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

  /** It goes on behind its question. @param plays otherwise it stands there until somebody plays it */
  private resume(plays = true): void {
    if (!this.isOpen || this.above.questions.isOpen) return
    this.player?.goOn(plays)
    this.show()
  }

  /** The student wants to see again what leads to the task. */
  replay(): void {
    this.above.questions.putAside()
    this.isShown = true
    this.player?.replay()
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
    const { connection, media, questions } = this.above
    const question = questionOf(connection.lesson, id)
    if (!question || this.isOpen || questions.isOpen || media.atTable) return false
    questions.ask(question, true)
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
    const { connection, questions } = this.above
    const { current_time, farest_time, next_questions_id, video_id } = status
    const { pauses = [] } = connection.lesson.videos.find(({ id }) => String(id) === String(video_id)) ?? {}
    // Perhaps the teacher has gone on meanwhile.
    const goesOn = classKeys.waitingCommands.read()?.some(({ type }) => type.includes('继续上课'))
    const isPassed = (question: number) =>
      question === next_questions_id && (goesOn || questions.isDone(question))
    const passed = sortStops(pauses).find(({ question }) => isPassed(question))
    this.open(video_id)
    if (!this.isOpen) return
    this.place = {
      current: current_time,
      furthest: passed ? Math.max(farest_time, passed.second + 1) : farest_time,
      question: next_questions_id,
    }
  }
}
