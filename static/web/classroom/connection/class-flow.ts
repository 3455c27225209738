import { now } from '#common/clock'
import { randomNum } from '#common/random'
import { classKeys } from '../../class-window/class-keys'
import { customType } from '../../shell/vocabulary/custom-type'
import type { CustomMessageData } from '../chat/chat-message'
import { useChatStore } from '../chat/chat-store'
import { classCommands, lessonCommands } from '../room/class-commands'
import type { ScratchController } from '../room/scratch-controller'
import { CustomMessageCtrl } from './reliable-messages'

/** The conversation of the two clients: the teacher's steers the class, the student's reports what happens. */
export class ClassFlow {
  readonly customMessageCtrl: CustomMessageCtrl
  private hasEntered = false

  /** @param receiverId "t-" and the teacher's id */
  constructor(
    readonly scratchController: ScratchController,
    receiverId: string,
  ) {
    this.customMessageCtrl = new CustomMessageCtrl(receiverId)
  }

  /** The student has entered, and the lesson is where it was left: what the teacher has sent before follows. */
  entered(): void {
    this.hasEntered = true
    const waiting = classKeys.waitingCommands.read() ?? []
    classKeys.waitingCommands.forget()
    for (const data of waiting) this.moveLesson(data)
  }

  private moveLesson(data: CustomMessageData): void {
    if (this.hasEntered) void lessonCommands[data.type]?.(data, this.scratchController)
    else classKeys.waitingCommands.write([...(classKeys.waitingCommands.read() ?? []), data])
  }

  /**
   * Carries out a record of the teacher.
   * @param age seconds since it was sent; after a lost connection or a reload that can be long ago
   */
  receive(data: CustomMessageData, age = 0): void {
    // The line of a sample says that it has been opened, so it comes with the success.
    if (data.type !== customType.samples) this.addSystemMsg(data)
    if (data.type === customType.response) this.customMessageCtrl.checkResponseMessage(data)
    else void classCommands[data.type]?.(data, this.scratchController, age)
    if (Object.hasOwn(lessonCommands, data.type)) this.moveLesson(data)
    this.customMessageCtrl.responseMessage(data)
  }

  addSystemMsg(data: CustomMessageData): void {
    useChatStore().ADD_SYSTEM_MSG({ key: randomNum(10), time: now(), data })
  }

  /** Fails when the teacher's client does not acknowledge it. */
  async sendCustomMessage(data: CustomMessageData): Promise<void> {
    this.addSystemMsg(data)
    await this.customMessageCtrl.sendCustomMessage(data)
  }

  sendQuitAppMsg = () => this.notice({ type: customType.exit, title: '学生退出应用' })
  sendStudentDormancyMsg = () => this.notice({ title: '学生长时间无操作' })
  sendPingMsg = (milliseconds: number) => this.notice({ title: `学生网络不稳定（ping[${milliseconds}ms]）` })
  sendReceiveQuestionnaireMsg = () => this.notice({ title: '你已成功向该学生发送问卷' })
  sendReceiveExamPapaerMsg = () => this.notice({ title: '你已成功向该学生发送期末试卷' })
  sendFinishedExamMsg = () =>
    this.notice({ type: customType.finishedExam, title: '学生已交卷，可以前往考试成绩查看' })
  longTimeNotOptTip = () =>
    this.notice({
      type: customType.studentOperationBehavior,
      title: '学员已经长时间未操作',
      value: 'longTimeNoOperation',
    })

  sendVideoEndMsg = () => {
    const name = this.scratchController.classVideoInfo.data?.name ?? ''
    return this.notice({ title: `视频[${name}]观看结束` })
  }

  /** The student has begun to work on a question. */
  sendNowQuestionMsg = () => {
    const question = this.scratchController.nowQuestion
    if (!question) return
    const { id } = question.questionData
    return this.notice({ type: customType.nowQuestion, title: question.sample?.name ?? '', id, hidden: true })
  }

  /** How long the student has worked on the question. */
  sendDoProjectTotalTime = () => {
    const question = this.scratchController.nowQuestion
    if (!question) return
    const value = (now() - question.nowTime) / 1000
    const { id } = question.questionData
    const type = customType.courseHomeworkTime
    return this.notice({ type, title: '学生做课堂作业的时间', value, id, hidden: true })
  }

  /** Nobody waits for a notice; one that gets lost is not told again. */
  private async notice(data: Partial<CustomMessageData>): Promise<void> {
    const record = { type: customType.systemTypeMsg, isSystem: true, ...data }
    await this.sendCustomMessage(record).catch(console.warn)
  }
}
