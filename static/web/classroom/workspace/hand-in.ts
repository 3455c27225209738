import type { HomeworkInfo } from '#common/school/class-socket'
import type { SaveReply } from '#ide/gui/session/save'
import { AnalyticsEvent } from '../../shell/services/analytics'
import { logInClass } from '../../shell/services/tracker'
import { customType } from '../../shell/vocabulary/custom-type'
import { TrackerEvent } from '../../shell/vocabulary/tracker-event'
import type { CustomMessageData } from '../connection/custom-message'
import type { Work } from './work'

/** So often the message to the teacher is sent again. */
const repeats = 4
/** Of what the IDE does to save a work, the stage that sends the project's file. */
const sendingFile = 4

/** Hands in what the student has made of the open task. */
export class CourseWorkCtrl {
  /** Repeated messages of this submission. */
  retry = 0

  constructor(readonly work: Work) {}

  /** Fails when the work could not be saved. */
  async submitCourseWork(): Promise<void> {
    const { connection, chat, questions } = this.work.above
    const { sample } = questions.timer ?? {}
    const { name } = this.work.mainScratchParams
    this.retry = 0
    this.tell({ status: 'uploading', progress: 0, submitTime: Date.now() })
    chat.isOpen = true
    try {
      const reply = (await this.work.save({
        type: connection.isOffline ? 'NORMAL' : 'COURSE_SUBMIT',
        relation_id: sample?.id,
        operation_guide: sample?.operation_guide,
        description: sample?.intro ?? '',
        noNeedRes: false,
        onUploadProgress: (stage, done) => stage === sendingFile && this.showProgress(done),
      })) as SaveReply
      this.tell({ status: 'success' })
      logInClass(TrackerEvent.COURSE_COMMIT, '作业提交成功', { payload: { sequence: reply.sequence ?? 0 } })
      const { scratch_url, projects_url, cover_url } = reply.project
      void this.sendCourseWorkMsg({
        type: customType.homework,
        name,
        project_url: this.work.workspace.classType === 'scratch' ? scratch_url : projects_url,
        cover_url: this.work.workspace.workCover?.() ?? cover_url,
        sampleName: sample?.name,
      })
    } catch (failure) {
      this.tell({ status: 'fail' })
      AnalyticsEvent.handInFailed()
      throw failure
    } finally {
      this.work.uploadProgress = undefined
    }
  }

  /** @param fraction of the file that has left this computer */
  showProgress(fraction: number): void {
    // Without the dust of the multiplication, which would count as one more.
    const progress = Math.ceil(Number((100 * fraction).toFixed(4)))
    this.work.uploadProgress = progress
    if (progress % 4 === 0) this.tell({ status: 'uploading', progress })
  }

  /** Points the teacher to the work, again when the teacher's client does not acknowledge it. */
  async sendCourseWorkMsg(message: CustomMessageData): Promise<void> {
    try {
      await this.work.above.connection.reports.send(message)
    } catch {
      logInClass(TrackerEvent.COURSE_COMMIT, '课堂作业提交失败', { code: 1 })
      if (this.retry >= repeats) return
      this.retry++
      await this.sendCourseWorkMsg(message)
    }
  }

  private tell(fields: Partial<HomeworkInfo>): void {
    void this.work.above.questions.courseWork.sendCourseWork(fields)
  }
}
