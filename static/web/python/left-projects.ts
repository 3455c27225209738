import { createOfflineStore } from '../shell/services/offline-store'
import { report } from './report'

interface LeftProject {
  archive: Uint8Array
  title: string
  /** Whose it is; missing where nobody was known. */
  student?: string
  /** Of the work that it becomes, once one has been asked for. */
  workId?: string
}

/** Projects that had to make room for another one before the service had them. */
const leftProjects = createOfflineStore('leftPythonProjects')
const studentKey = 'pythonProjectStudent'

/** Id of the student whose project is open on this computer. */
export const projectOwner = {
  read: () => localStorage.getItem(studentKey) ?? undefined,
  write: (student: string) => localStorage.setItem(studentKey, student),
}

/** @param workId of a save that is still running, or whose answer was lost: the project becomes no second work */
export async function leaveProject(
  pack: () => Promise<Uint8Array>,
  title: string,
  workId: string,
): Promise<void> {
  try {
    const left: LeftProject = { archive: await pack(), title, student: projectOwner.read(), workId }
    await leftProjects.setItem(crypto.randomUUID(), left)
  } catch (error) {
    // A class cannot wait for it.
    report('保留项目失败', { info: String(error) })
  }
}

/** Saves each of the student's once. What fails is still there the next time. */
export async function saveLeftProjects(
  student: string,
  newId: () => Promise<string>,
  save: (project: LeftProject) => Promise<unknown>,
): Promise<void> {
  for (const [key, project] of await leftProjects.entries<LeftProject>()) {
    if ((project.student ?? student) !== student) continue
    // When the answer to a save is lost, the next try changes this work instead of making a second one.
    project.workId ||= await newId()
    await leftProjects.setItem(key, project)
    await save(project)
    await leftProjects.removeItem(key)
  }
}
