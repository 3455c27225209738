import type { LoadRequest } from '#main/python/load-request'
import { knowFile } from '#platform/storage/known-files'
import { classKeys } from '../class-window/class-keys'
import { givesUp } from '../class-window/lost-work-question'
import { keepLeftProject, saveLeft, saveLeftProject, student } from './left-projects'
import { newProject } from './load-requests'
import { report } from './log-fault'
import { unnamed } from './project-name'
import { projectFile, projectOwner, projectUse } from './project-notes'
import { usePythonProject } from './project-store'
import { latestUpload } from './send-work'

/** Keeps the open project, which makes room for another. Answers whether it may go. */
async function leaveProject(pack: () => Promise<Uint8Array>): Promise<boolean> {
  const project = usePythonProject()
  const title = project.config.projectName
  const changes = project.changeCount()
  const owner = projectOwner.read()
  try {
    const left = { archive: await pack(), title, student: owner }
    try {
      const forget = await keepLeftProject(left)
      void latestUpload().then(uploaded => (uploaded === changes ? forget() : undefined))
    } catch (error) {
      // The computer has no room, but the service may have.
      if (owner !== undefined && owner !== student()) throw error
      await saveLeftProject(left)
    }
    return true
  } catch (error) {
    report('保留项目失败', { info: String(error) })
    return givesUp(`“${title || unnamed}”没有存下来。打开别的作品，它就找不回来了。`)
  }
}

/**
 * Opens another project in place of this one, which is saved if it has not been.
 * @param givenUp number of changes after which the student has agreed to lose this one
 */
export async function load(request: LoadRequest, givenUp?: number): Promise<boolean> {
  const project = usePythonProject()
  const loaded = await project.load(
    request,
    async pack => project.changeCount() === givenUp || leaveProject(pack),
  )
  if (loaded) {
    projectUse.write({ homeworkId: '' })
    const address = request.type === 4 || request.type === 5 ? request.res : ''
    projectFile.write(address)
    knowFile(address)
  }
  void saveLeft()
  return loaded
}

/** Somebody else has used this computer: that project waits for its student, and this one begins anew. */
export async function leaveOthersProject(): Promise<void> {
  if (!student()) return
  if ((projectOwner.read() ?? student()) !== student()) {
    if (!(await load(newProject))) return
    // Whose task it was may come back to the class: the empty project must not be taken for it.
    classKeys.ownTask.forget()
  }
  projectOwner.write(student())
}
