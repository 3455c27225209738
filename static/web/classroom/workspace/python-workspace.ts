import { getBrowserInfo } from '#common/browser-info'
import type { PythonSample } from '#common/school/lesson'
import { classKeys } from '../../class-window/class-keys'
import { closeAfterQuestion, type OpenWork } from '../../class-window/close-question'
import { workMayGo } from '../../class-window/student-change'
import type { PythonProjects } from '../../python/editor-calls'
import { closeWindow } from '../../shell/desktop-window'
import { $EventBus } from '../../shell/services/event-bus'
import { $vmessage } from '../../shell/services/toast'
import { usesCamera } from '../media/uses-camera'
import type { ClassWorkspace } from './class-workspace'
import type { Work } from './work'

/** The Python editor, which knows no class. It hands over what it does with projects once it stands on the page. */
export function pythonWorkspace(work: Work): ClassWorkspace {
  const { connection, media, questions } = work.above

  function refuse(text: string): false {
    $vmessage.error(text)
    return false
  }

  /** Until then there is nothing of the student's that could get lost, and nobody waits. */
  const withEditor = async (act: (editor: PythonProjects) => Promise<unknown>) => {
    if (work.pythonProjects) await act(work.pythonProjects)
  }

  const editorStands = new Promise<void>(done => work.events.on('editorStands', done))
  const editorIsReady = new Promise<void>(done => work.events.on('editorReady', done))
  const write = () => withEditor(editor => editor.write())
  /** The project's folder stays on this computer in any case. */
  const openWork: OpenWork = {
    saveProjectOnProgress: () => work.save(),
    saveLocalProject: write,
    async clearLocalProject() {
      await write()
      work.pythonProjects?.letGo()
    },
  }

  async function openHomework(id: number | string): Promise<boolean> {
    work.setPythonMode({ mode: 'afterClass', homeWorkId: id })
    return (await work.pythonProjects?.openHomework(id)) ?? false
  }

  return {
    classType: 'python',
    loadingTimes: { step: 20, work: 1800, end: 200 },
    // What is being sent has 15 s.
    keepingLimit: 20_000,
    listsTasks: true,

    async init(ready) {
      await editorStands
      work.startLoading()
      ready()
      await work.finishLoading()
      await editorIsReady
    },
    async leaveWindow(place) {
      const editor = work.pythonProjects
      // Without it nothing can be saved, and nothing is lost: the project waits in its folder as it is.
      if (!editor) await closeWindow()
      else if (await editor.mayLeave()) await closeAfterQuestion(openWork, place)
    },
    async studentMayChange() {
      const editor = work.pythonProjects
      if (!editor) return true
      if (!(await editor.mayLeave())) return false
      return !(connection.inClass || editor.isUnsaved()) || workMayGo(openWork)
    },
    save: () => withEditor(editor => editor.save()),
    keep: write,

    classEntered: () => work.setPythonMode({ mode: 'classRoom' }),
    classBegins() {
      // Who has not used the portal's device check is new here.
      const isNew = localStorage.getItem('firstCheckDevice') === null
      if (isNew && globalThis.tavomiDesktop) work.beginnerGuide.begin()
    },
    classLeft() {
      // The student may finish what is to be done after class.
      if (work.pythonMode !== 'afterClass') work.setPythonMode({})
    },

    async openSample(data) {
      const { id, name, project_url, workType } = data as Partial<PythonSample> & { workType?: string }
      if (usesCamera(name)) media.lendCamera()
      else media.takeCameraBack()
      if (workType === 'afterHomeWork') {
        const isKnown = connection.lesson?.course.homeworks?.some(task => String(task.id) === String(id))
        if (!isKnown) return refuse('接收老师工程文件失败')
        classKeys.ownTask.forget()
        classKeys.homework.forget()
        return openHomework(id!)
      }
      const { hasTask } = work
      work.setPythonMode({ mode: 'classRoom', hasTask })
      if (!project_url) return refuse('接收老师工程文件失败')
      classKeys.homework.forget()
      classKeys.ownTask.forget()
      const opened = work.pythonProjects?.openSample(data as unknown as PythonSample)
      $EventBus.emit('break-point', data as unknown as PythonSample)
      return (await opened) ?? false
    },
    workPassed(data) {
      $EventBus.emit('work-passed', data)
      if (data.workType === 'afterHomeWork') void work.pythonProjects?.finishHomework()
    },
    reopenHomework: id => void openHomework(id),

    videoEnded: () => void $EventBus.emit('video-end-python'),
    startTask(keepsProject) {
      const { question, sample } = questions.timer ?? {}
      if (!question || !sample?.project_url) return void refuse('接收工程文件失败')
      const task = sample as PythonSample
      if (usesCamera(task.name) && getBrowserInfo().system === 'win') media.lendCamera()
      else media.takeCameraBack()
      work.setPythonMode({ mode: 'classRoom', hasTask: true })
      classKeys.homework.forget()
      const id = String(question.id)
      // A page that was loaded anew comes here again, with what the student has made of the task.
      if (!keepsProject && classKeys.ownTask.read() !== id)
        void work.pythonProjects?.openSample(task).then(opened => opened && classKeys.ownTask.write(id))
      $EventBus.emit('break-point', { ...task, isMainQuestion: question.location === 'MAIN' })
    },
  }
}
