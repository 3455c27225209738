import type { Sample } from '#ide/gui/store/project'
import { getLaunchParam } from '../shell/launch-params'
import { createOfflineStore, offlineStore } from '../shell/services/offline-store'

/** An open project as this computer keeps it. */
export interface StoredProject {
  file: Blob
  name: string
  student?: number
  /** Where it opens again; see `placeOf`. */
  place: string
  /** Id of its work on the service, or "". */
  workId: string
  /** It holds edits that no save has brought to the service. */
  unsaved: boolean
  /** The task that it belongs to. */
  sample?: Sample | null
}

const placeFor = (key: string) => ({
  read: () => offlineStore.getItem<StoredProject>(key),
  write: (project: StoredProject) => offlineStore.setItem(key, project),
  remove: () => offlineStore.removeItem(key),
})

/** The project that is open, for a page that is loaded anew. */
export const storedProject = placeFor('projectData')

/** The student's own project, as long as the teacher's is open in its place. */
export const originalProject = placeFor('original_project')

/** A project opens again in its class; outside class only in its own window, when that is loaded anew for the same. */
export function placeOf(roomId: unknown): string {
  if (roomId) return `class ${roomId}`
  const window = sessionStorage.getItem('windowId') ?? crypto.randomUUID()
  sessionStorage.setItem('windowId', window)
  const file = sessionStorage.getItem('project_url')
  return JSON.stringify([window, file, getLaunchParam('project_id'), getLaunchParam('homeworkId')])
}

/** Unsaved projects that open nowhere any more, until they are among their students' works. */
const leftBehind = createOfflineStore('leftBehind')

/** Makes room for the next project. What would be lost with this one waits for `saveLeftBehind`. */
export async function leaveBehind(): Promise<void> {
  const project = (await originalProject.read()) ?? (await storedProject.read())
  if (project?.unsaved) await leftBehind.setItem(crypto.randomUUID(), project)
  await storedProject.remove()
  await originalProject.remove()
}

/** Saves each project that the student has left behind, once. What fails is still there the next time. */
export async function saveLeftBehind(
  student: number | undefined,
  save: (project: StoredProject) => Promise<unknown>,
): Promise<void> {
  for (const [id, project] of await leftBehind.entries<StoredProject>()) {
    if (project.student !== student) continue
    await save(project)
    await leftBehind.removeItem(id)
  }
}
