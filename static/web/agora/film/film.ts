import { now } from '#common/clock'
import type { LessonVideo } from '#common/school/lesson'
import { AgoraSocketEvents, type MemberStatus } from '#common/school/second-class'
import { type ClassKey, classKeys } from '../../class-window/class-keys'
import { Watched } from '../../class-window/watched'
import { formatClock } from '../../shell/clock-text'
import { $previewPic } from '../../shell/services/picture-viewer'
import { QuestionType } from '../../shell/vocabulary/classroom'
import type { Connection } from '../connection/connection'
import { questionOf, stopsOf } from '../connection/lesson'
import type { People } from '../people/people'
import type { Questions } from '../questions/questions'
import type { Steering } from '../steering/steering'
import type { Work } from '../workspace/work'
import { beginning, isReached, restoredStop, type Stop, sortStops, stretchStart } from './stops'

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
  /** Something lies over it that ends its playing. */
  readonly isStopped: boolean
  /** @param second from there */
  play(second?: number): void
  /** @param second there */
  pause(second?: number): void
}

interface Above {
  connection: Connection
  steering: Steering
  people: People
  questions: Questions
  work: Work
}

/** The lesson's film: its place and its stops. At a stop it opens a question, awaits its end and plays on. */
export class Film extends Watched {
  /** The last one that the teacher has sent. */
  video: LessonVideo | null = null
  /** The teacher has sent it, and it has not ended yet. */
  isOpen = false
  /** It can be seen. */
  isShown = false
  player: FilmPlayer | null = null
  stops: Stop[] = []
  /** Its player keeps it, and begins there. */
  place = beginning()
  /** Places in `stops`: of the one that comes next, and of the one that the film has come to last. */
  private nextStop = 0
  private lastStop = -1
  /** When the last report of its place has left, in milliseconds. */
  private toldAt = 0

  constructor(readonly above: Above) {
    super()
    const { connection, questions, work } = above
    questions.events.on('rewarded', question => this.passStop(question))
    questions.events.on('answered', () => this.resume(!this.player?.isStopped))
    questions.events.on('closed', () => this.forget(classKeys.mainQuestion))
    work.events.on('handedIn', question => {
      this.passStop(question)
      this.resume()
    })
    connection.socket.events.on(AgoraSocketEvents.TEACHER_JOIN, () => void this.remindTeacher())
    // A line that dies in silence takes reports along, and the teacher's side waits for them.
    connection.socket.events.on('connect', () => {
      if (this.isOpen && questions.isOpen) this.tellQuestion(questions.current?.id)
      else if (this.video && !this.isOpen) this.tellEnd()
    })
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
    this.place = beginning()
    this.nextStop = 0
    this.lastStop = -1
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
    this.forget(classKeys.film)
    this.isOpen = this.isShown = false
  }

  /** The page where the class goes on may need it. */
  private forget(key: ClassKey<string>): void {
    if (!this.above.connection.isElsewhere) key.forget()
  }

  private tellEnd(): void {
    this.above.connection.socket.tell(AgoraSocketEvents.STU_FINISHED_COURSE, { name: this.video?.name })
  }

  play(): void {
    this.place.plays = true
    this.player?.play()
  }

  pause(): void {
    if (this.player) this.player.pause()
    else if (this.isOpen) {
      this.place.plays = false
      this.onPause()
    }
  }

  hide(): void {
    if (this.isShown) this.pause()
    this.isShown = false
  }

  /** The teacher's side follows how far the student is. */
  private tellPlace({ current, total }: FilmProgress): void {
    if (now() - this.toldAt < progressPause) return
    this.toldAt = now()
    const progress = { current, total, course_id: this.video?.id, time: formatClock(current) }
    this.above.connection.socket.tellNow(AgoraSocketEvents.STU_WATCHING_COURSE_VIDEO, progress)
  }

  /** The teacher comes back and knows nothing of the film: a moment of it tells the place. */
  private async remindTeacher(): Promise<void> {
    if (!this.player) return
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
    const stop = this.player?.isPlaying ? this.stops[this.isShown ? this.nextStop : this.lastStop] : undefined
    const reached = isReached(stop, current) ? stop : undefined
    // Noticed late, the stop still stands where it belongs: nothing behind it is lost.
    const second = Math.min(current, reached?.second ?? current)
    this.tellPlace({ current: second, total })
    if (!reached) return
    this.player?.pause(second)
    if (!this.isShown) return
    this.lastStop = this.nextStop++
    this.stopAt(reached.question)
  }

  ended(): void {
    this.close()
    this.above.people.stars.reward = 0
    this.tellEnd()
  }

  // Its stops

  /** It has stopped for this question. */
  stopAt(id: number): void {
    const { connection, questions, work } = this.above
    const question = questionOf(connection.lesson, id)!
    this.tellQuestion(id)
    this.isShown = false
    classKeys.doneQuestion.forget()
    // Beside the stage alone there is no chat, where some are answered, and nothing to work with.
    work.ide?.leaveFullScreen()
    questions.ask(question)
    if (question.type === QuestionType.freeStyle) work.startTask()
  }

  private tellQuestion(question: number | undefined): void {
    this.above.connection.socket.tell(AgoraSocketEvents.STU_DOING_EXERCISE, { question_id: question })
  }

  /**
   * It goes on behind its question, also when the stretch before that was being played again.
   * @param plays otherwise it stands there until somebody plays it
   */
  private resume(plays = true): void {
    if (!this.isOpen || this.above.questions.isOpen) return
    this.nextStop = Math.max(this.nextStop, this.lastStop + 1)
    if (plays) this.play()
    this.show()
  }

  /** The student wants to see again what leads to the task, which then opens once more. */
  replay(): void {
    this.above.work.hideTask()
    this.isShown = true
    this.nextStop = Math.max(this.lastStop, 0)
    this.player?.play(stretchStart(this.stops, this.nextStop))
  }

  /**
   * The student is done with this question. The class server hears of it with the film's next position; a page that is
   * loaded anew before knows it from here.
   */
  private passStop(question: number): void {
    classKeys.doneQuestion.write(String(question))
  }

  /** The teacher goes on, whatever the student has done. */
  skipQuestion(): void {
    const { questions } = this.above
    if (!questions.current) return
    this.passStop(questions.current.id)
    questions.close()
    this.resume()
  }

  /** Opens a question beside any film, as long as nothing else is open: a task, whatever its kind. Answers whether it has. */
  private openMainQuestion(id: unknown): boolean {
    const { connection, questions, steering, work } = this.above
    const question = questionOf(connection.lesson, id)
    if (!question || this.isOpen || questions.isOpen || steering.atTable) return false
    questions.ask(question)
    work.startTask()
    return true
  }

  /** With the project that it begins with, unless that is open already. */
  async askMainQuestion(id: unknown): Promise<void> {
    if (!this.openMainQuestion(id)) return
    classKeys.mainQuestion.write(String(id))
    const { connection, questions, work } = this.above
    const question = questions.current!
    const sample = connection.lesson.samples.find(({ id }) => id === question.content?.sample_id)
    if (sample) await work.openSample(sample, question.id)
  }

  /** After a reload film and task are where the student has left them. */
  take({ video }: MemberStatus = {}): void {
    if (!this.isOpen) this.reopen(video)
    void this.askMainQuestion(classKeys.mainQuestion.read())
  }

  private reopen(status: MemberStatus['video']): void {
    // Its beginning is told to nobody.
    if (!status?.current_time) {
      this.open(classKeys.film.read())
      return
    }
    const { current_time, farest_time, next_questions_id, video_id } = status
    this.open(video_id)
    if (!this.isOpen) return
    // Perhaps the teacher has gone on meanwhile.
    const goesOn = classKeys.waitingCommands.read()?.some(({ type }) => type.includes('继续上课'))
    const isPassed = (question: number) =>
      question === next_questions_id && (goesOn || classKeys.doneQuestion.read() === String(question))
    const passed = this.stops.find(({ question }) => isPassed(question))
    this.place.currentTime = current_time
    this.place.limitTime = passed ? Math.max(farest_time, passed.second + 1) : farest_time
    this.nextStop = restoredStop(this.stops, this.place, next_questions_id)
  }
}
