/*
 * Builds two class workspaces around an IDE: one shared object answers the class's events, and
 * each export copies it and adds a single member. The object keeps no state of its own, since its
 * methods look up the current controller when they are called. A project arrives either as a
 * sample the teacher sends or as the start of a task. Both ways wait for the IDE socket before
 * they go through openLessonProject.
 */
import { nextTick } from 'vue'
import { deployment } from '#common/deployment'
import type { CourseSample, Question } from '#common/school/lesson'
import { palyAudio } from '#common/sounds'
import { openLessonProject } from '../../class-window/open-lesson-project'
import loadedSound from '../../class-window/sounds/project-loaded.mp3'
import { $EventBus } from '../../shell/services/event-bus'
import { $tracker } from '../../shell/services/tracker'
import { useScratchStore } from '../../shell/stores/scratch'
import { TrackerEvent, TrackerTag } from '../../shell/vocabulary/tracker-event'
import { useLocalCourseware } from '../film/local-courseware'
import { classController, type ScratchController } from '../room/scratch-controller'
import type { ClassWorkspace } from './class-workspace'

/** An IDE in the page's frame. */
const ideWorkspace: ClassWorkspace = {
  classEntered: ({ course }) => useLocalCourseware(course),
  async classLeft() {
    const controller = classController()!
    // If this rejects, neither the save nor the polling below is reached. The save itself is not
    // awaited, and its failure is swallowed.
    await controller.checkLocalStorage()
    // What the student has made there is still open, and perhaps nowhere else.
    void controller.ideGui?.saveLocalProject().catch(() => {})
    controller.systemTip.pollingCheckClass(true)
  },
  async openSample({ id, project_url }) {
    if (!project_url) return false
    const { samples } = useScratchStore()
    // Ids are compared as strings, so an id of 3 in the message finds a sample whose id is "3". A
    // sample that is not found leaves operation_guide undefined, and the spread below then adds no
    // key.
    const { operation_guide } = samples.find(sample => String(sample.id) === String(id)) ?? {}
    const options = { classWork: true, ...(operation_guide && { operation_guide }) }
    const controller = classController()!
    await controller.socket?.ideSocket.untilOwn()
    return openLessonProject(controller, String(project_url), options, () => controller.inClass)
  },
  videoStarts: () => classController()?.ideGui?.stopStage(),
  videoEnded: () => $EventBus.emit('scratch:getLastSubmit'),
  startTask(keepsProject) {
    const controller = classController()!
    const { questionData, sample } = controller.nowQuestion!
    controller.setMainScrathParams({ name: sample?.name ?? '' })
    // Comes before openTask, whose isWanted reads this button.
    controller.setSubmitHomeworkButton(true)
    if (sample && !keepsProject) void openTask(controller, questionData, sample)
    if (!controller.roomStatus.roundTableModel) controller.setImVisible(false)
    void nextTick().then(() => $EventBus.emit('taskCard:showTaskCardInfo'))
  },
}

export const blockWorkspace: ClassWorkspace = { ...ideWorkspace, handsOver: true }
export const robotWorkspace: ClassWorkspace = { ...ideWorkspace, workCover: () => deployment().robotCover }

/** Opens the project that the task begins with. What the student has already made of it stays open. */
async function openTask(
  controller: ScratchController,
  question: Question,
  sample: CourseSample,
): Promise<void> {
  await controller.socket?.ideSocket.untilOwn()
  // When question 70 starts and the open project already carries task 70, nothing is loaded over
  // it.
  if (controller.ideGui?.openProject.sample?.task === question.id) return log('local')
  const options = {
    classWork: true,
    task: question.id,
    ...(sample.operation_guide && { operation_guide: sample.operation_guide }),
    ...(sample.intro && { description: sample.intro }),
  }
  log('online')
  // Handed over as a function because the student may move to another question, or the button may
  // go off, while the project is still on its way.
  const isWanted = () =>
    controller.nowQuestion?.questionData.id === question.id && controller.submitHomeworkButton
  if (await openLessonProject(controller, sample.project_url ?? '', options, isWanted))
    palyAudio(loadedSound).catch(() => {})
}

function log(model: 'local' | 'online'): void {
  const record = { event_id: TrackerEvent.LOAD_PROJECT_MODEL, tags: [TrackerTag.classRecord], code: 0 }
  $tracker.debug({ ...record, message: '加载工程模式', payload: { model } })
}
