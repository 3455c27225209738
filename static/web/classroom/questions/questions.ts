import type { Question } from '#common/school/lesson'
import answerVoice from '../../class-window/sounds/begin-answer.mp3'
import taskVoice from '../../class-window/sounds/begin-task.mp3'
import { Watched } from '../../class-window/watched'
import { QuestionType } from '../../shell/vocabulary/classroom'
import { customType } from '../../shell/vocabulary/custom-type'
import type { Connection } from '../connection/connection'
import { sampleOf } from '../connection/lesson'
import type { Media } from '../media/media'
import { CourseWorkSocket } from './course-work-socket'
import { QuestionTimer } from './question-timer'

/** The question that the student is answering, and what the teacher hears of it. */
export class Questions extends Watched {
  current: QuestionTimer | null = null
  /** It has a panel, and that is open. */
  showsPanel = false
  /** Announces a question or task, in these words. */
  prompt = ''
  readonly courseWork: CourseWorkSocket
  private announced = 0

  constructor(
    readonly connection: Connection,
    readonly media: Media,
  ) {
    super()
    this.courseWork = new CourseWorkSocket(connection.socket)
    connection.socket.register(this.courseWork)
  }

  /**
   * The student sees the question, and the teacher hears of it.
   * @param index place among the pauses of the lesson's video, from 1; 0: at none
   * @param pauseTime second of the lesson's video before which it stands
   */
  begin(question: Question, index: number, pauseTime?: number): void {
    this.current?.clearTimer()
    const now = new QuestionTimer(question, sampleOf(this.connection.lesson, question), index, pauseTime)
    this.current = now
    this.current.begin()
    this.media.taskNeedsCamera = now.useCamera
    this.connection.socket.sendVideoInfo({ questionId: question.id })
  }

  /** Says that a question or task follows; settles when the voice has ended. */
  async announce(kind?: string): Promise<void> {
    const own = ++this.announced
    const isTask = kind === QuestionType.freeStyle
    this.prompt = isTask ? '开始操作了！' : '开始回答了！'
    await this.media.voices.announce(isTask ? taskVoice : answerVoice)
    // The voice of the next one has ended this one's.
    if (own === this.announced) this.prompt = ''
  }

  endAnnouncement(): void {
    this.prompt = ''
    this.media.voices.endAnnouncement()
  }

  /** The teacher hears what the student has begun to work on. */
  tellBegin(): void {
    if (!this.current) return
    const { sample, questionData } = this.current
    const title = sample?.name ?? ''
    void this.connection.reports.notice({
      type: customType.nowQuestion,
      title,
      id: questionData.id,
      hidden: true,
    })
  }

  /** The teacher hears how long the student has worked on the question. */
  tellDuration(): void {
    if (!this.current) return
    const { seconds, questionData } = this.current
    void this.connection.reports.notice({
      type: customType.courseHomeworkTime,
      title: '学生做课堂作业的时间',
      value: seconds,
      id: questionData.id,
      hidden: true,
    })
  }

  end(): void {
    this.current?.clearTimer()
  }
}
