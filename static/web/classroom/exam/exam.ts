import { reactive, watch } from 'vue'
import { now } from '#common/clock'
import { thisWindow } from '../../class-window/open-windows'
import { Watched } from '../../class-window/watched'
import { loginLayer } from '../../shell/entry/sign-in-again'
import { $Ajax } from '../../shell/server-api'
import { agrees } from '../../shell/services/message-box'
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
  /** The student is asked whether the window may close. */
  private asks = false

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

  private get awaitsAnswers(): boolean {
    return this.paper?.visible === true && this.paper.finished === null
  }

  /**
   * A page that was loaded anew has its paper back before a new one can come. After the class only what is still to be
   * handed in comes back, and only to its own window: whoever cannot hand it in must be able to work in another one.
   */
  restore(): Promise<void> {
    this.restored ??= this.takeKept().catch(() => {})
    return this.restored
  }

  private async takeKept(): Promise<void> {
    const { inClass, me, reports } = this.connection
    const kept = await keptPaper.read(me.id)
    if (!kept) return
    const { window, ...paper } = kept
    if (inClass && paper.lesson !== this.lessonId) return
    if (!inClass) {
      if (!paper.visible || paper.finished !== null || window !== (await thisWindow())) return
      reports.setTeacher(paper.teacher)
    }
    this.paper = reactive(paper)
    if (paper.visible && !paper.questions) void this.load()
  }

  /** The teacher has sent the paper. @param sequenceNumber of the message: one that comes again has the same */
  async begin(sequenceNumber?: number): Promise<void> {
    await this.restore()
    const last = this.paper?.sequenceNumber
    if (last && sequenceNumber && sequenceNumber <= last) return
    void this.connection.reports.notice({ title: '你已成功向该学生发送期末试卷' })
    if (this.awaitsAnswers) {
      // The answers given so far stay.
      this.paper!.sequenceNumber = sequenceNumber ?? last
      if (this.failed) await this.load()
      return
    }
    this.paper = reactive({
      lesson: this.lessonId,
      student: this.connection.me.id,
      teacher: this.connection.teacherId,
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
    // After the class the page may know the next lesson already.
    const study_schedule_id = Number(paper.lesson)
    await $Ajax.PostExamination({ study_schedule_id, items: paper.items })
    paper.finished = now()
    void this.connection.reports.notice({
      type: customType.finishedExam,
      title: '学生已交卷，可以前往考试成绩查看',
    })
  }

  /**
   * Whether the window may close, or go to another class. Nobody gets the paper back there, nor after the class.
   * @param toOther class
   */
  async mayGo(toOther = false): Promise<boolean> {
    const isKept = this.connection.inClass && !toOther
    // Below the login page nobody can be asked.
    if (isKept || !this.awaitsAnswers || loginLayer.open) return true
    if (this.asks) return false
    this.asks = true
    const msg = toOther
      ? '试卷还没有交，去上别的课后答案就没有了。确认离开吗？'
      : '试卷还没有交，关闭窗口后答案就没有了。确认关闭吗？'
    const goes = await agrees({ title: '提示', msg, danger: true, closeVisible: true, isUnshift: true })
    this.asks = false
    // In a browser the next page can have the same window. In the application the student may still stay, with a paper.
    if (goes && !globalThis.tavomiDesktop) await keptPaper.forget(this.paper!).catch(() => {})
    return goes
  }
}
