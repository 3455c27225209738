import { reactive, watch } from 'vue'
import { now } from '#common/clock'
import { Watched } from '../../class-window/watched'
import { $Ajax } from '../../shell/server-api'
import { customType } from '../../shell/vocabulary/custom-type'
import type { Connection } from '../connection/connection'
import { type ExamPaper, keptPaper, loadQuestions } from './exam-paper'

/** The final exam of a level. */
export class Exam extends Watched {
  /** On the student's table. It stays until it has been handed in, also when the class ends before that. */
  paper: ExamPaper | null = null
  /** Its questions have not come. */
  failed = false
  private restored: Promise<void> | undefined

  constructor(readonly connection: Connection) {
    super()
    watch(
      () => this.paper,
      paper => paper && void keptPaper.write(paper).catch(() => {}),
      { deep: true },
    )
  }

  private get lessonId(): number | null {
    return this.connection.lesson?.id ?? null
  }

  /** A page that was loaded anew has its paper back before a new one can come. */
  restore(): Promise<void> {
    this.restored ??= this.takeKept().catch(() => {})
    return this.restored
  }

  private async takeKept(): Promise<void> {
    const kept = await keptPaper.read()
    if (!kept || kept.lesson !== this.lessonId) return
    this.paper = reactive(kept)
    if (kept.visible && !kept.questions) void this.load()
  }

  /** The teacher has sent the paper. @param sequenceNumber of the message: one that comes again has the same */
  async begin(sequenceNumber?: number): Promise<void> {
    await this.restore()
    const last = this.paper?.sequenceNumber
    if (last && sequenceNumber && sequenceNumber <= last) return
    void this.connection.reports.notice({ title: '你已成功向该学生发送期末试卷' })
    if (this.paper?.visible && this.paper.finished === null) {
      // The answers given so far stay.
      this.paper.sequenceNumber = sequenceNumber ?? last
      if (this.failed) await this.load()
      return
    }
    this.paper = reactive({
      lesson: this.lessonId,
      sequenceNumber,
      visible: true,
      questions: null,
      items: [],
      begun: now(),
      finished: null,
    })
    await this.load()
  }

  async load(): Promise<void> {
    const wanted = this.paper
    this.failed = false
    try {
      const questions = await loadQuestions()
      if (wanted) wanted.questions = questions
    } catch {
      if (this.paper === wanted) this.failed = true
    }
  }

  /** Fails when the service does not take the answers. */
  async handIn(): Promise<void> {
    const paper = this.paper!
    const study_schedule_id = Number(this.lessonId)
    await $Ajax.PostExamination({ study_schedule_id, items: paper.items })
    paper.finished = now()
    void this.connection.reports.notice({
      type: customType.finishedExam,
      title: '学生已交卷，可以前往考试成绩查看',
    })
  }
}
