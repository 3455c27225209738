import { createOfflineStore } from '../shell/services/offline-store'

export interface LeftProject {
  archive: Uint8Array
  title: string
  /** Whose it is; missing where nobody was known. */
  student?: string
}

/** Projects that had to make room for another one before the service had them. */
const leftProjects = createOfflineStore('leftPythonProjects')

/** Answers what takes it out again. */
export async function keepLeftProject(project: LeftProject): Promise<() => Promise<void>> {
  const key = crypto.randomUUID()
  await leftProjects.setItem(key, project)
  return () => leftProjects.removeItem(key)
}

/** Saves each of the student's once. What fails is still there the next time. Answers whether all are saved. */
export async function saveLeftProjects(
  student: string,
  save: (project: LeftProject) => Promise<unknown>,
): Promise<boolean> {
  let all = true
  for (const [key, project] of await leftProjects.entries<LeftProject>()) {
    if ((project.student ?? student) !== student) continue
    try {
      await save(project)
      await leftProjects.removeItem(key)
    } catch {
      // One that is always refused must not keep the others waiting.
      all = false
    }
  }
  return all
}
