import { reactive } from 'vue'
import type { FeedbackForm, FeedbackQuestion } from '#common/school/feedback'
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

  /** @param sequenceNumber of the message: one that comes again has the same */
  async ask(sequenceNumber?: number): Promise<void> {
    const { isOffline, lesson } = this.connection
    if (lesson?.course.trial) {
      if (!this.work.workspace.surveysTrial) return
      this.survey = true
      return this.tellOpened()
    }
    if (isOffline || (this.answered && sequenceNumber && sequenceNumber <= this.answered)) return
    const before = this.answered
    this.answered = sequenceNumber
    const reply = await $Ajax.GetFeedback().catch(() => undefined)
    const asked = reply?.data?.items
    if (this.answered !== sequenceNumber) return
    if (!asked) {
      this.answered = before
      return void $vmessage.error('反馈内容获取失败，请联系老师重新获取！')
    }
    const questions = asked.toSorted((one, other) => one.seq_num - other.seq_num)
    const items = questions.map(({ id }) => ({ id, stars: 0, desc: '', tags: [] }))
    this.form = reactive({ questions, items, remark: '' })
    await this.tellOpened()
  }

  /** Fails when the service does not take the answers. */
  async handIn(): Promise<void> {
    const { items, remark } = this.form!
    const { teacher_id, course_id } = this.connection.lesson ?? {}
    await $Ajax.PostFeedback({ teacher_id: Number(teacher_id), course_id: Number(course_id), items, remark })
    this.form = null
  }

  private tellOpened(): Promise<void> {
    return this.connection.reports.notice({ title: '你已成功向该学生发送问卷' })
  }
}
