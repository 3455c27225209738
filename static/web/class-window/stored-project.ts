import type { Sample } from '#ide/gui/store/project'
import { getLaunchParam } from '../shell/launch-params'
import { createOfflineStore, offlineStore } from '../shell/services/offline-store'

/** A page that a project is open in. */
export interface Place {
  /** The window, which is the same after a reload. */
  window: string
  /** The class that it is in. */
  room?: unknown
  /** What it was opened for: a project file, a work or a homework. */
  file?: string
  work?: string
  homework?: string
}

/** An open project as this computer keeps it. */
export interface StoredProject {
  file: Blob
  name: string
  student?: number
  place: Place
  /** Id of its work on the service, or "". */
  workId: string
  /** It holds edits that no save has brought to the service. */
  unsaved: boolean
  /** The task that it belongs to. */
  sample?: Sample | null
  /** Of the work that it becomes when it has been left behind. */
  newId?: string
}

const placeFor = (key: string) => ({
  key,
  read: () => offlineStore.getItem<StoredProject>(key),
  write: (project: StoredProject) => offlineStore.setItem(key, project),
  remove: () => offlineStore.removeItem(key),
})

/** The project that is open, for a page that is loaded anew. */
export const storedProject = placeFor('projectData')

/** The student's own project, as long as the teacher's is open in its place. */
export const originalProject = placeFor('original_project')

/** @param room the class that the page is in, if any */
export function thisPlace(room: unknown): Place {
  const window = sessionStorage.getItem('windowId') ?? crypto.randomUUID()
  sessionStorage.setItem('windowId', window)
  return {
    window,
    room: room || undefined,
    file: sessionStorage.getItem('project_url') ?? undefined,
    work: getLaunchParam('project_id'),
    homework: getLaunchParam('homeworkId'),
  }
}

/** Whether the page goes on with the kept project. Otherwise it shows what the student has opened it for. */
export function opensAgain({ place, workId, unsaved }: StoredProject, page: Place): boolean {
  if (place.homework !== page.homework) return false
  const sameFile = page.file === place.file
  const sameClass = page.room !== undefined && page.room === place.room
  const otherClass = page.room !== undefined && place.room !== undefined && !sameClass
  // The same window, loaded anew or on its way into the class, which drops the name of the work.
  const goesOn = page.work === place.work || (page.room !== undefined && !page.work)
  if (page.window === place.window && sameFile && goesOn) return !otherClass
  // Elsewhere the work may have been saved since, to another file.
  if (page.work) return unsaved && page.work === workId && (sameClass || sameFile)
  return sameClass && !page.file
}

/** Unsaved projects that open nowhere any more, until they are among their students' works. */
const leftBehind = createOfflineStore('leftBehind')

/**
 * Makes room for the next project. What would be lost with this one waits for `saveLeftBehind`.
 * @returns under which id it waits, if it is the project that was open
 */
export async function leaveBehind(): Promise<string | undefined> {
  const original = await originalProject.read()
  const project = original ?? (await storedProject.read())
  const id = crypto.randomUUID()
  if (project?.unsaved) await leftBehind.setItem(id, project)
  await storedProject.remove()
  await originalProject.remove()
  return project?.unsaved && !original ? id : undefined
}

/** Saves each project that the student has left behind, once. What fails is still there the next time. */
export async function saveLeftBehind(
  student: number | undefined,
  newId: () => Promise<string>,
  save: (project: StoredProject, id: string) => Promise<unknown>,
): Promise<void> {
  for (const [id, project] of await leftBehind.entries<StoredProject>()) {
    if (project.student !== student) continue
    // The page may be loaded anew before the answer comes.
    project.newId ||= await newId()
    await leftBehind.setItem(id, project)
    await save(project, id)
    await leftBehind.removeItem(id)
  }
}
