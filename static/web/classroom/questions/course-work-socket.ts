import { type HomeworkInfo, type JoinAnswer, SocketEvent } from '#common/school/class-socket'
import type { ClassSocket, SubChannel } from '../connection/class-socket'

/** Tells the teacher's side how the student does with the open question or task. */
export class CourseWorkSocket implements SubChannel {
  readonly homeworkInfo: HomeworkInfo = {
    status: 'default',
    version: -1,
    errorCount: 0,
    checkTaskCardCount: 0,
    reviewVideoCount: 0,
  }

  /** Questions and tasks that are over. */
  private over = 0

  constructor(readonly socket: ClassSocket) {}

  init(): void {
    this.socket.on(SocketEvent.HOMEWORK_INFO, (_, answer) => answer(this.homeworkInfo))
  }

  joinInit({ homework }: JoinAnswer): void {
    Object.assign(this.homeworkInfo, homework, { version: homework?.version || -1 })
  }

  /** Sends the fields, changed or not. A lost message is not repeated: the next one has a higher version. */
  async sendCourseWork(fields: Partial<HomeworkInfo>): Promise<void> {
    const message = { ...fields, version: this.homeworkInfo.version + 1 }
    Object.assign(this.homeworkInfo, message)
    await this.socket.emit(SocketEvent.HOMEWORK_CHANGE, message, false)
  }

  /** Tells of the upload for the open task. What comes after that is over would be taken for the next one's. */
  followUpload(): (fields: Partial<HomeworkInfo>) => Promise<void> {
    const { over } = this
    return async fields => {
      if (over === this.over) await this.sendCourseWork(fields)
    }
  }

  /** One more of what is counted for the open question. */
  count(what: 'checkTaskCardCount' | 'reviewVideoCount'): Promise<void> {
    return this.sendCourseWork({ [what]: this.homeworkInfo[what] + 1 })
  }

  /** The question or task is over. */
  clear(): Promise<void> {
    this.over++
    return this.sendCourseWork({
      status: 'default',
      progress: 0,
      submitTime: 0,
      retry: 0,
      errorCount: 0,
      questionType: '',
      reviewVideoCount: 0,
      checkTaskCardCount: 0,
    })
  }
}
