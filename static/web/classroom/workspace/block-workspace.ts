/*
 * Builds the workspaces for classes that use an IDE in the page's frame. ideWorkspace makes the
 * members both kinds share, all working on one Work, and the exports add their class type, folder
 * and extras. init has to run first, because it is what waits for work.ide to be set; saving and
 * keeping check for themselves whether it is there. Sent samples and started tasks both wait for
 * the IDE socket and then go through openLessonProject, each with its own test of whether the
 * project is still wanted.
 */
import { deployment } from '#common/deployment'
import type { CourseSample, Question } from '#common/school/lesson'
import { playAudio } from '#common/sounds'
import { endLesson } from '../../class-window/class-keys'
import { closeAfterQuestion } from '../../class-window/close-question'
import { ideWindow } from '../../class-window/ide-frame'
import { openLessonProject } from '../../class-window/open-lesson-project'
import { arrives } from '../../class-window/sent-work'
import loadedSound from '../../class-window/sounds/project-loaded.mp3'
import { studentMayChange } from '../../class-window/student-change'
import { closeWindow } from '../../shell/desktop-window'
import { $tracker } from '../../shell/services/tracker'
import { TrackerEvent, TrackerTag } from '../../shell/vocabulary/tracker-event'
import { takeLocalCourseware } from '../connection/local-courseware'
import { awaitIde } from './await-ide'
import type { ClassWorkspace } from './class-workspace'
import type { Work } from './work'

/** An IDE in the page's frame. @param failures that it tells of until even its default project cannot be opened */
function ideWorkspace(work: Work, failures: number): Omit<ClassWorkspace, 'classType'> {
  const { connection, steering, chat, questions } = work.above
  return {
    loadingTimes: { step: 50, work: 0, end: 500 },
    keepingLimit: 60_000,
    remindsAfterClass: true,
    surveysTrial: true,

    async init(ready) {
      // Started here but awaited only below: the call puts the handler in place to which the IDE
      // reports, and that must exist before the report comes.
      const loaded = awaitIde(work, failures)
      work.startLoading()
      work.lookForKept()
      await loaded
      ready()
      await work.finishLoading()
      $tracker.info({ event_id: TrackerEvent.IDE_LOAD, code: 0, message: 'ide加载成功' })
    },
    async leaveWindow(place) {
      // Without an IDE, or with one that cannot save, the window closes without a question.
      if (work.ide?.canSave) await closeAfterQuestion(work.ide, place)
      else await closeWindow()
    },
    studentMayChange: () => studentMayChange(work.ide, connection.inClass),
    async save(options) {
      // The method is async, so the caller gets a rejected promise. keep, in contrast, simply
      // returns when there is no IDE.
      if (!work.ide) throw new Error('no IDE')
      return work.ide.saveProjectOnProgress(options)
    },
    async keep() {
      const { ide } = work
      if (!ide) return
      // The page that is about to go would cut off what is being handed in.
      await arrives(ide.sending, ide)
      await ide.saveLocalProject()
    },

    classEntered: () => takeLocalCourseware(connection),
    async classLeft(isElsewhere) {
      // The other window may be one of this browser.
      if (!isElsewhere) await endLesson()
      // What the student has made there is still open, and perhaps nowhere else.
      void work.ide?.keepAsItIs()
    },
    async openSample({ id, project_url }) {
      if (!project_url) return false
      const { samples } = connection.lesson?.course ?? {}
      // Both ids become strings, so 3 and "3" match. Without a lesson or a matching sample the
      // options hold classWork alone.
      const { operation_guide } = samples?.find(sample => String(sample.id) === String(id)) ?? {}
      const options = { classWork: true, ...(operation_guide && { operation_guide }) }
      await work.ideSocket.untilOwn()
      // inClass is passed as a function, so it can be read again after the wait rather than being
      // fixed when the message came.
      return openLessonProject(work, String(project_url), options, () => connection.inClass)
    },
    videoStarts: () => work.ide?.stopStage(),
    startTask(keepsProject) {
      const { question, sample } = questions.timer!
      work.setMainScratchParams({ name: sample?.name ?? '' })
      // Must be true before openTask is called, since its isWanted counts the project as unwanted
      // without it.
      work.hasTask = true
      work.ide?.leaveFullScreen()
      // Not awaited: the chat and the task are dealt with while the project is still loading.
      if (sample && !keepsProject) void openTask(work, question, sample)
      if (!steering.belongsToTable) chat.isOpen = false
      work.showTask()
    },
  }
}

export function blockWorkspace(work: Work): ClassWorkspace {
  work.above.media.programs = {
    // A getter, so each reading asks for the frame's window at that moment; the IDE may not have
    // loaded yet when the workspace is made.
    get window() {
      return ideWindow()
    },
    stop: () => work.ide?.stopStage(),
  }
  // With 2 failures allowed, the first failed report lowers the count to 1 and the second to 0,
  // which brings up the notice. The robot workspace passes 1, so its first failure already does.
  return {
    ...ideWorkspace(work, 2),
    classType: 'scratch',
    ideFolder: 'ide',
    handsOver: true,
    async videoEnded() {
      // A failed request counts as no submission, and publishable then stays as it was.
      const last = await work.loadLastSubmit().catch(() => undefined)
      if (!last) return
      const { unrewarded } = work
      // A work whose has_issued is false qualifies at once. Otherwise its project must be the
      // unrewarded one: with unrewarded.id 5, a last project 5 becomes publishable, while a
      // project 6 sets it to null.
      const bringsStars = last.has_issued === false || (unrewarded && last.project?.id === unrewarded.id)
      work.publishable = bringsStars ? last : null
    },
  }
}

export const robotWorkspace = (work: Work): ClassWorkspace => ({
  ...ideWorkspace(work, 1),
  classType: 'rovik',
  ideFolder: 'ide_rovik',
  workCover: () => deployment().robotCover,
})

/** Opens the project that the task begins with. What the student has already made of it stays open. */
async function openTask(work: Work, question: Question, sample: CourseSample): Promise<void> {
  await work.ideSocket.untilOwn()
  // Checked only after the wait for the socket. If the open project carries task 70 and question
  // 70 starts, the student's version stays.
  if (work.ide?.openProject.sample?.task === question.id) return log('local')
  const options = {
    classWork: true,
    task: question.id,
    ...(sample.operation_guide && { operation_guide: sample.operation_guide }),
    ...(sample.intro && { description: sample.intro }),
  }
  log('online')
  const { questions } = work.above
  // Question and hasTask are read afresh at each call, so a project that loads slowly can be
  // dropped once the student has moved on.
  const isWanted = () => questions.current?.id === question.id && work.hasTask
  if (await openLessonProject(work, sample.project_url ?? '', options, isWanted))
    playAudio(loadedSound).catch(() => {})
}

function log(model: 'local' | 'online'): void {
  const record = { event_id: TrackerEvent.LOAD_PROJECT_MODEL, tags: [TrackerTag.classRecord], code: 0 }
  $tracker.debug({ ...record, message: '加载工程模式', payload: { model } })
}
