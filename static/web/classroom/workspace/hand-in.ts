import { now } from '#common/clock'
import type { HomeworkInfo } from '#common/school/class-socket'
import type { SaveReply } from '#ide/gui/works/save-options'
import { classKeys } from '../../class-window/class-keys'
import { AnalyticsEvent } from '../../shell/services/analytics'
import { logInClass } from '../../shell/services/tracker'
import { customType } from '../../shell/vocabulary/custom-type'
import { TrackerEvent } from '../../shell/vocabulary/tracker-event'
import type { Connection } from '../connection/connection'
import type { CustomMessageData } from '../connection/custom-message'
import type { Work } from './work'

/** Milliseconds after each try to reach the teacher; after the last one nothing follows. */
const pauses = [1000, 2000, 4000, 8000, 0]
/** Of what the IDE does to save a work, the stage that sends the project's file. */
const sendingFile = 4

/** Hands in what the student has made of the open task. Fails when the work could not be saved. */
export async function handIn(work: Work): Promise<void> {
  const { connection, chat, questions } = work.above
  const { sample } = questions.timer ?? {}
  const { name } = work.mainScratchParams
  const report = questions.courseWork.followUpload()
  const tell = (fields: Partial<HomeworkInfo>) => void report(fields)

  /** @param fraction of the file that has left this computer */
  function showProgress(fraction: number): void {
    // Without the dust of the multiplication, which would count as one more.
    const progress = Math.ceil(Number((100 * fraction).toFixed(4)))
    work.uploadProgress = progress
    if (progress % 4 === 0) tell({ status: 'uploading', progress })
  }

  tell({ status: 'uploading', progress: 0, submitTime: now() })
  chat.isOpen = true
  try {
    const reply = (await work.save({
      type: connection.isOffline ? 'NORMAL' : 'COURSE_SUBMIT',
      relation_id: sample?.id,
      operation_guide: sample?.operation_guide,
      description: sample?.intro ?? '',
      noNeedRes: false,
      onUploadProgress: (stage, done) => stage === sendingFile && showProgress(done),
    })) as SaveReply
    tell({ status: 'success' })
    logInClass(TrackerEvent.COURSE_COMMIT, '作业提交成功', { payload: { sequence: reply.sequence ?? 0 } })
    const { scratch_url, projects_url, cover_url } = reply.project
    const message = {
      type: customType.homework,
      name,
      project_url: work.workspace.classType === 'scratch' ? scratch_url : projects_url,
      cover_url: work.workspace.workCover?.() ?? cover_url,
      sampleName: sample?.name,
    }
    void pointTeacherTo(message, connection)
  } catch (failure) {
    tell({ status: 'fail' })
    AnalyticsEvent.handInFailed()
    throw failure
  } finally {
    work.uploadProgress = undefined
  }
}

/** Tells tasks and homeworks apart. */
const taskOf = ({ workType, sampleName }: CustomMessageData) => `${workType}:${sampleName}`

/** The newest message about each. */
const newest = new Map<string, CustomMessageData>()

/** What the teacher does not know yet, for a page that is loaded anew; of each task one message. */
function keepUntold(task: string, ...message: CustomMessageData[]): void {
  const others = (classKeys.untoldWorks.read() ?? []).filter(other => taskOf(other) !== task)
  classKeys.untoldWorks.write([...others, ...message])
}

/**
 * Tells the teacher of a work that was handed in: again when the teacher's client does not acknowledge it, until the same
 * task is handed in anew. Never fails.
 */
export async function pointTeacherTo(message: CustomMessageData, { reports }: Connection): Promise<void> {
  const task = taskOf(message)
  newest.set(task, message)
  keepUntold(task, message)
  // It waits for the teacher's name.
  if (!reports.customMessageCtrl) return
  for (const pause of pauses) {
    try {
      await reports.send(message)
      if (newest.get(task) === message) keepUntold(task)
      return
    } catch {
      logInClass(TrackerEvent.COURSE_COMMIT, '课堂作业提交失败', { code: 1 })
    }
    await new Promise(done => setTimeout(done, pause))
    if (newest.get(task) !== message) return
  }
}

/** The teacher is known now. The page before this one may have been loaded anew, or closed, before the teacher was told. */
export function tellOfHandedIn(connection: Connection): void {
  for (const message of classKeys.untoldWorks.read() ?? []) void pointTeacherTo(message, connection)
}
