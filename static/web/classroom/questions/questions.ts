import { Emitter } from '#common/emitter'
import type { Question } from '#common/school/lesson'
import answerVoice from '../../class-window/sounds/begin-answer.mp3'
import taskVoice from '../../class-window/sounds/begin-task.mp3'
import tipVoice from '../../class-window/sounds/tip.mp3'
import { Watched } from '../../class-window/watched'
import { $vloading } from '../../shell/services/loading-cover'
import { agrees } from '../../shell/services/message-box'
import { QuestionType } from '../../shell/vocabulary/classroom'
import { customType } from '../../shell/vocabulary/custom-type'
import type { Connection } from '../connection/connection'
import { sampleOf } from '../connection/lesson'
import type { Media } from '../media/media'
import type { People } from '../people/people'
import { rewardFor, type Verdict } from './answers'
import { CourseWorkSocket } from './course-work-socket'
import { QuestionTimer } from './question-timer'

type QuestionEvents = {
  /** The stars for this one are booked: nobody is asked it again. Their praise may still be seen. */
  rewarded: [question: number]
  /** The student is done with it: the lesson goes on. */
  answered: []
  closed: []
}

/** Praises the student; settles when that is over. */
type Praise = (stars: number, firstTry: boolean) => Promise<void>

/** The open question, and what comes of it. */
export class Questions extends Watched {
  readonly events = new Emitter<QuestionEvents>()
  current: Question | null = null
  /** The time of the question asked last, with the project for it: the teacher may pass that long after. */
  timer: QuestionTimer | null = null
  /** What is announced just now. */
  announces: 'question' | 'task' | undefined
  /** The film that explains an answer; empty while none is shown. */
  explanation = ''
  /** That film fills the screen. */
  fillsScreen = false
  readonly courseWork: CourseWorkSocket
  private afterExplanation = () => {}
  private announced = 0
  /** Wrong answers to the open question. */
  private errorCount = 0

  constructor(
    readonly connection: Connection,
    readonly media: Media,
    readonly people: People,
  ) {
    super()
    this.courseWork = new CourseWorkSocket(connection.socket)
    connection.socket.register(this.courseWork)
  }

  get isOpen(): boolean {
    return this.current !== null
  }

  /**
   * The student sees the question, and the teacher hears of it.
   * @param index place among the pauses of the lesson's video, from 1; 0: at none
   * @param pauseTime second of the lesson's video before which it stands
   */
  ask(
    question: Question,
    { index = 0, pauseTime }: { index?: number; pauseTime?: number | undefined } = {},
  ): void {
    this.timer?.clearTimer()
    const sample = sampleOf(this.connection.lesson, question)
    this.timer = new QuestionTimer(question, sample, index, pauseTime)
    this.timer.begin()
    this.current = question
    this.errorCount = 0
    this.media.taskNeedsCamera = this.timer.useCamera
    this.connection.socket.sendVideoInfo({ questionId: question.id })
  }

  /** The teacher hears of the answer. A right one brings stars, and then the lesson goes on. */
  async answer({ right, ...report }: Verdict, praise: Praise): Promise<void> {
    const { index } = this.timer!
    const record = { ...report, type: customType.videoQuestionAnswer, index, answerStatus: right ? 1 : 0 }
    this.connection.reports.send(record).catch(() => {})
    if (!right) {
      this.errorCount++
      return
    }
    void this.courseWork.clear()
    await this.reward(praise, this.timer!, this.errorCount)
  }

  /** The teacher may lead on meanwhile: the stars come all the same, and the rest is for an open question only. */
  private async reward(praise: Praise, timer: QuestionTimer, errorCount: number): Promise<void> {
    const { id } = timer.question
    const isOpen = () => this.isOpen && this.timer === timer
    if (isOpen()) $vloading.show('提交作业中')
    try {
      const { data } = await this.people.stars.book(rewardFor(!errorCount), `question-${id}`)
      // Now, not when the praise is over: who loads the page anew would be asked, and rewarded, once more.
      this.events.emit('rewarded', id)
      if (!isOpen()) return
      $vloading.hide()
      await praise(data.give_integrals_num, !errorCount)
    } catch {
      if (isOpen()) $vloading.hide()
      const question = { title: '获取积分失败', msg: '请点击确认按钮重新获取', confirmButtonText: '确认' }
      if (await agrees(question)) return this.reward(praise, timer, errorCount)
    }
    if (isOpen()) this.finish()
  }

  /** Helps after a wrong answer. */
  giveTip(): void {
    const { answer, type } = this.current!
    // The school's own hints take their time.
    void this.media.voices.announce(answer?.tip_voice || tipVoice, { limit: 60_000 })
    const { errorCount } = this
    void this.courseWork.sendCourseWork({ errorCount, status: 'default', questionType: type })
  }

  /** @param film about the chosen answer @param then it has been seen, or cannot be */
  explain(film: string, then = () => {}): void {
    this.explanation = film
    this.fillsScreen = false
    this.afterExplanation = then
  }

  explained(): void {
    const { afterExplanation } = this
    this.explain('')
    afterExplanation()
  }

  close(): void {
    void this.courseWork.clear()
    this.endAnnouncement()
    this.current = null
    this.explain('')
    this.events.emit('closed')
  }

  finish(): void {
    this.close()
    this.events.emit('answered')
  }

  /** Says that a question or task follows; settles when the voice has ended. */
  async announce(kind?: string): Promise<void> {
    const own = ++this.announced
    const isTask = kind === QuestionType.freeStyle
    this.announces = isTask ? 'task' : 'question'
    await this.media.voices.announce(isTask ? taskVoice : answerVoice)
    // The voice of the next one has ended this one's.
    if (own === this.announced) this.announces = undefined
  }

  private endAnnouncement(): void {
    this.announces = undefined
    this.media.voices.endAnnouncement()
  }

  /** The teacher hears what the student has begun to work on. */
  tellBegin(): void {
    if (!this.timer) return
    const { sample, question } = this.timer
    const title = sample?.name ?? ''
    void this.connection.reports.notice({
      type: customType.nowQuestion,
      title,
      id: question.id,
      hidden: true,
    })
  }

  /** The teacher hears how long the student has worked on the question. */
  tellDuration(): void {
    if (!this.timer) return
    const { seconds, question } = this.timer
    void this.connection.reports.notice({
      type: customType.courseHomeworkTime,
      title: '学生做课堂作业的时间',
      value: seconds,
      id: question.id,
      hidden: true,
    })
  }

  end(): void {
    this.timer?.clearTimer()
  }
}
