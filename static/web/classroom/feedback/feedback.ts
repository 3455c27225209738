import { reactive } from 'vue'
import type { FeedbackForm, FeedbackQuestion } from '#common/school/feedback'
import { classKeys } from '../../class-window/class-keys'
import { Watched } from '../../class-window/watched'
import { $Ajax } from '../../shell/server-api'
import { $vmessage } from '../../shell/services/toast'
import type { Connection } from '../connection/connection'
import type { Work } from '../workspace/work'

/** What the teacher asks about the lesson. */
export class Feedback extends Watched {
  /** On the student's table, with the answers so far. */
  form: (Pick<FeedbackForm, 'items' | 'remark'> & { questions: FeedbackQuestion[] }) | null = null
  /** The survey of a trial lesson is open. */
  survey = false
  /** Of the newest message whose questions have come. */
  private answered: number | undefined

  constructor(
    readonly connection: Connection,
    readonly work: Work,
  ) {
    super()
  }

  /** A page that was loaded anew asks again. The teacher knows already that the form has come. */
  async restore(): Promise<void> {
    const asked = classKeys.feedback.read()
    if (asked !== undefined) await this.open(asked)
  }

  /** @param sequenceNumber of the message: one that comes again has the same */
  async ask(sequenceNumber?: number): Promise<void> {
    const { isOffline, lesson } = this.connection
    if (lesson?.course.trial) {
      if (!this.work.workspace.surveysTrial) return
      this.survey = true
      return this.tellOpened()
    }
    if (isOffline || (this.answered && sequenceNumber && sequenceNumber <= this.answered)) return
    if (await this.open(sequenceNumber)) await this.tellOpened()
  }

  /** Answers whether the form has come. */
  private async open(sequenceNumber: number | undefined): Promise<boolean> {
    const before = this.answered
    this.answered = sequenceNumber
    const reply = await $Ajax.GetFeedback().catch(() => undefined)
    const asked = reply?.data?.items
    if (this.answered !== sequenceNumber) return false
    if (!asked) {
      this.answered = before
      void $vmessage.error('反馈内容获取失败，请联系老师重新获取！')
      return false
    }
    const questions = asked.toSorted((one, other) => one.seq_num - other.seq_num)
    const items = questions.map(({ id }) => ({ id, stars: 0, desc: '', tags: [] }))
    this.form = reactive({ questions, items, remark: '' })
    classKeys.feedback.write(sequenceNumber ?? 0)
    return true
  }

  /** Fails when the service does not take the answers. */
  async handIn(): Promise<void> {
    const { items, remark } = this.form!
    const { teacher_id, course_id } = this.connection.lesson ?? {}
    await $Ajax.PostFeedback({ teacher_id: Number(teacher_id), course_id: Number(course_id), items, remark })
    this.form = null
    classKeys.feedback.forget()
  }

  private tellOpened(): Promise<void> {
    return this.connection.reports.notice({ title: '你已成功向该学生发送问卷' })
  }
}
