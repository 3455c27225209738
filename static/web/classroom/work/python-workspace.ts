/*
 * Turns the class's events into messages on the event bus for the Python editor, and keeps the
 * controller's mode in step with them. Samples, homework and tasks each set the mode first and
 * then emit a load event whose callback settles a promise. Two stored keys, for the homework and
 * for the student's own task, are forgotten or written along the way, so that a task already begun
 * is not loaded over.
 */
import { getBrowserInfo } from '#common/browser-info'
import type { PythonSample } from '#common/school/lesson'
import { classKeys } from '../../class-window/class-keys'
import { $EventBus } from '../../shell/services/event-bus'
import { $vmessage } from '../../shell/services/toast'
import { useScratchStore } from '../../shell/stores/scratch'
import { handleSwitchStream } from '../media/switch-stream'
import { usesCamera } from '../questions/question-timer'
import type { PythonController } from '../room/python-controller'
import { classController } from '../room/scratch-controller'
import type { ClassWorkspace } from './class-workspace'

/**
 * The cast is not checked at run time, so these methods may run only while the class has a Python
 * controller.
 */
const pythonController = () => classController() as PythonController

/** The Python editor, which knows no class: it hears by the event bus what is to open and what has passed. */
export const pythonWorkspace: ClassWorkspace = {
  listsTasks: true,
  classEntered: () => pythonController().setSwitchPatterne({ mode: 'classRoom' }),
  classBegins() {
    // Who has not used the portal's device check is new here.
    const isNew = localStorage.getItem('firstCheckDevice') === null
    if (isNew && globalThis.tavomiDesktop) $EventBus.emit('beginnerGuide:show')
  },
  classLeft() {
    // A page in classRoom mode loses that mode here, while one in afterClass keeps it together
    // with its homework.
    const controller = pythonController()
    // The student may finish what is to be done after class.
    if (controller.switchPatterne !== 'afterClass') controller.setSwitchPatterne({})
  },

  async openSample(data) {
    const controller = pythonController()
    const { id, name, project_url, workType } = data as Partial<PythonSample> & { workType?: string }
    if (usesCamera(name)) letGoOfCamera()
    if (workType === 'afterHomeWork') {
      const isKnown = useScratchStore().afterHomeWorksList.some(task => String(task.id) === String(id))
      // A homework that is not on the course's list stops here, before the mode or the stored keys
      // are touched.
      if (!isKnown) return refuse('接收老师工程文件失败')
      classKeys.ownTask.forget()
      classKeys.homework.forget()
      return openHomework(id!)
    }
    // Read first and passed along, because setSwitchPatterne turns the button off when it is not
    // given.
    const { submitHomeworkButton } = controller
    controller.setSwitchPatterne({ mode: 'classRoom', submitHomeworkButton })
    if (!project_url) return refuse('接收老师工程文件失败')
    classKeys.homework.forget()
    // The sample replaces what was open. If ownTask still held "70", starting question 70 again
    // would skip loading its project and leave the sample in the editor.
    classKeys.ownTask.forget()
    const opened = openProject(data as unknown as PythonSample)
    $EventBus.emit('break-point', data as unknown as PythonSample)
    return opened
  },
  workPassed(data) {
    $EventBus.emit('work-passed', data)
    if (data.workType === 'afterHomeWork') $EventBus.emit('submit-homework', true)
  },
  // Neither looks at the course's list nor forgets the stored keys, unlike a homework that the
  // teacher sends.
  reopenHomework: id => void openHomework(id),

  videoPlays: () => $EventBus.emit('video-timeupdate-python'),
  videoEnded: () => $EventBus.emit('video-end-python'),
  startTask(keepsProject) {
    const controller = pythonController()
    // With no current question both names are undefined, so this case is refused just like a
    // sample without a project.
    const { questionData, sample } = controller.nowQuestion ?? {}
    if (!questionData || !sample?.project_url) return void refuse('接收工程文件失败')
    const task = sample as PythonSample
    if (usesCamera(task.name) && getBrowserInfo().system === 'win') letGoOfCamera()
    controller.setSwitchPatterne({ mode: 'classRoom' })
    classKeys.homework.forget()
    const question = String(questionData.id)
    // A page that was loaded anew comes here again, with what the student has made of the task.
    if (!keepsProject && classKeys.ownTask.read() !== question)
      void openProject(task).then(() => classKeys.ownTask.write(question))
    $EventBus.emit('break-point', { ...task, isMainQuesiton: questionData.location === 'MAIN' })
    // Has to follow setSwitchPatterne, which was called above without the button and so turned it
    // off.
    controller.setSubmitHomeworkButton(true)
  },
}

function refuse(text: string): false {
  $vmessage.error(text)
  return false
}

/**
 * Whoever listens to the event must call the function it is given. Until then the promise stays
 * pending, and startTask does not write its ownTask key.
 */
function openProject(sample: PythonSample): Promise<true> {
  return new Promise(done => $EventBus.emit('load-project', sample, () => done(true)))
}

function openHomework(id: number | string): Promise<true> {
  pythonController().setSwitchPatterne({ mode: 'afterClass', homeWorkId: id })
  return new Promise(done => $EventBus.emit('load-homeWork', id, () => done(true)))
}

/** The student's program needs the camera: the teacher sees the screen instead. */
function letGoOfCamera(): void {
  const controller = pythonController()
  $EventBus.emit('destroy-local-stream')
  // The local preview is stopped only in the electron model; the switch to the screen is asked for
  // in either case and not awaited.
  if (controller.webrtc?.trtcModel === 'electron') controller.webrtc.stopLocalPreview()
  void handleSwitchStream({ value: 'screen' }, controller)
}
