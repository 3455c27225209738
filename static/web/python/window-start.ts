import { classKeys } from '../class-window/class-keys'
import { getPythonUrlParam, getUrlParam } from '../shell/launch-params'
import { $Ajax } from '../shell/server-api'
import { setHomeWorkInfo, takeHomeworkName } from './homework'
import { saveLeft } from './left-projects'
import { fromWindow } from './load-requests'
import { isHandedIn, useOpenWork } from './open-work'
import { workTitle } from './project-name'
import { projectUse } from './project-notes'
import { usePythonProject } from './project-store'
import { leaveOthersProject, load } from './replace-project'
import { recallWindow, rememberWindow } from './window-memory'

/** Opens what the window was opened for. */
export async function start(): Promise<void> {
  const project = usePythonProject()
  const work = useOpenWork()
  void saveLeft()
  await leaveOthersProject()
  const memory = recallWindow()
  const homeworkParam = getUrlParam('homeworkId') ?? ''
  const isAgain = memory.homeworkId === homeworkParam
  const file = getPythonUrlParam('fileUrl')
  const address = getUrlParam('project_url') || file
  if (file) document.title = getPythonUrlParam('title') ?? '编程'
  // A window that is loaded anew goes on with what the student has made of it.
  if (address && memory.address !== address) {
    // Until its project is there, another one is open, which must not be handed in or stored in its place.
    if (!(await load(fromWindow(address, getPythonUrlParam('name'))))) return
    rememberWindow({ address })
    projectUse.write({ homeworkId: homeworkParam, isOther: false })
    // It has taken the place of a task that the class has left open.
    classKeys.ownTask.forget()
  }
  work.homeworkId = homeworkParam
  work.keepId((isAgain ? memory.projectId : getUrlParam('project_id')) ?? '')
  // What the class has open beside that comes back with the class.
  const { homeworkId = homeworkParam, isOther = false } = projectUse.read()
  work.isOther = isOther || homeworkId !== homeworkParam
  // Until the service says otherwise: a save must not take back what was handed in.
  work.handedIn = Boolean(work.projectId)
  await setHomeWorkInfo(homeworkParam)
  if (!isAgain && !work.isOther) takeHomeworkName()
  const id = work.projectId
  const stored = id && (await $Ajax.GetProject({ id, params: {} }).catch(() => undefined))
  if (!stored || id !== work.projectId) return
  work.handedIn = isHandedIn(stored.project)
  if (!project.config.projectName) project.setProjectName(workTitle(stored.project.name))
}
