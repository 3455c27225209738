import type { Sample } from '#ide/gui/store/project'
import { fileNameIn } from '#platform/storage/known-files'
import { getLaunchParam } from '../shell/launch-params'
import { createOfflineStore, offlineStore } from '../shell/services/offline-store'
import { findOpenWindows, takeNewName, thisWindow } from './open-windows'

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
  /** Address of what the service has of that work, if the editor says so: each save makes another file. */
  workFile?: string
  /** Id under which it was sent, while no answer has come: the service may have it. */
  givenId?: string
  /** Names of the files that its window knew; see `isFromElsewhere`. */
  files?: string[]
  /** It holds edits that no save has brought to the service. */
  unsaved: boolean
  /** Of the editor that it is made for, if it says so; see `kindOf`. */
  kind?: string
  /** The task that it belongs to. */
  sample?: Sample | null
  /** Of the work that it becomes when it has been left behind. */
  newId?: string
}

const openName = 'projectData'
const originalName = 'original_project'
/** Earlier versions kept one project for all windows, under the name alone. */
const keyOf = (name: string, window: string) => (window ? `${name} ${window}` : name)

/** Whether something in the offline store is a project of some window. */
export const isProject = (key: string): boolean => [openName, originalName].includes(key.split(' ')[0]!)

const placeFor = (name: string) => {
  const key = async () => keyOf(name, await thisWindow())
  return {
    read: async () => offlineStore.getItem<StoredProject>(await key()),
    write: async (project: StoredProject) => offlineStore.setItem(await key(), project),
    remove: async () => offlineStore.removeItem(await key()),
  }
}

/** The project that is open, for a page that is loaded anew. */
export const storedProject = placeFor(openName)

/** The student's own project, as long as the teacher's is open in its place. */
export const originalProject = placeFor(originalName)

/** What a window has kept. */
export interface Kept {
  window: string
  open?: StoredProject
  original?: StoredProject
}

/** What this window has kept, and then what others have left that are closed now. */
export async function keptProjects(): Promise<Kept[]> {
  const own = await thisWindow()
  const isOpen = await findOpenWindows()
  const found = new Map<string, Kept>([[own, { window: own }]])
  for (const [key, project] of await offlineStore.entries<StoredProject>()) {
    if (!isProject(key)) continue
    const [name, window = ''] = key.split(' ')
    if (window !== own && isOpen(window)) continue
    const kept = found.get(window) ?? { window }
    found.set(window, { ...kept, [name === openName ? 'open' : 'original']: project })
  }
  return [...found.values()].filter(({ open, original }) => open || original)
}

/** @param room the class that the page is in, if any */
export async function thisPlace(room: unknown): Promise<Place> {
  return {
    window: await thisWindow(),
    room: room || undefined,
    file: sessionStorage.getItem('project_url') ?? undefined,
    work: getLaunchParam('project_id'),
    homework: getLaunchParam('homeworkId'),
  }
}

/** A demonstration goes on in its class alone. Elsewhere the student's own project is open again. */
export function afterDemonstration({ window, open, original }: Kept, { room }: Place): Kept {
  const goesOn = !original || (open && room !== undefined && original.place.room === room)
  return goesOn ? { window, open, original } : { window, open: original }
}

/** This window goes on with what it or another one has kept. */
export async function takeOver({ window, open, original }: Kept): Promise<void> {
  const isElsewhere = window !== (await thisWindow())
  const wasShown = !original && (await originalProject.read()) !== undefined
  if (open && (isElsewhere || wasShown)) await storedProject.write(open)
  if (wasShown) await originalProject.remove()
  if (!isElsewhere) return
  if (original) await originalProject.write(original)
  await forget(window)
}

async function forget(window: string): Promise<void> {
  for (const name of [openName, originalName]) await offlineStore.removeItem(keyOf(name, window))
}

/**
 * Whether the page goes on with the kept project. Otherwise it shows what the student has opened it for.
 * @param shown the file that it shows of its work: the newest, or its address's where the service has not answered
 */
export function opensAgain(
  { place, workId, workFile, unsaved }: StoredProject,
  page: Place,
  shown = '',
): boolean {
  if (place.homework !== page.homework) return false
  const sameFile = page.file === place.file
  const sameClass = page.room !== undefined && page.room === place.room
  const otherClass = page.room !== undefined && place.room !== undefined && !sameClass
  // The same window, loaded anew or on its way into the class, which drops the name of the work.
  const goesOn = page.work === place.work || (page.room !== undefined && !page.work)
  // The work has been saved in another window or on another computer: a save of what is kept would take that back.
  const isKnown = [page.file, workFile].map(fileNameIn).includes(fileNameIn(shown))
  const isOlder = workId === page.work && shown !== '' && !isKnown
  if (page.window === place.window && sameFile && goesOn) return !otherClass && (unsaved || !isOlder)
  // Elsewhere the work may have been saved since, to another file.
  const isItsFile = [place.file, workFile || place.file].map(fileNameIn).includes(fileNameIn(page.file))
  if (page.work) return unsaved && page.work === workId && (sameClass || (isItsFile && !isOlder))
  return sameClass && !page.file
}

/** Unsaved projects that open nowhere any more, until they are among their students' works. */
const leftBehind = createOfflineStore('leftBehind')
/** Those of closed windows that a full computer cannot move: they stay where they are, under the window's name. */
const unmoved = new Map<string, StoredProject>()

/** An unsaved project that no window keeps any more. */
export const leaveProjectBehind = (project: StoredProject) => leftBehind.setItem(crypto.randomUUID(), project)

/**
 * Makes room for the next project. What would be lost with what a window has kept waits for `saveLeftBehind`. Fails where
 * this computer has no room for it a second time.
 * @returns under which id it waits, if it is the project that was open
 */
async function leaveBehind({ window, open, original }: Kept): Promise<string | undefined> {
  const project = original ?? open
  const id = crypto.randomUUID()
  if (project?.unsaved) await leftBehind.setItem(id, project)
  await forget(window)
  unmoved.delete(window)
  return project?.unsaved && !original ? id : undefined
}

/** With what this window has kept. On a full computer it stays in its place, and this window takes another. */
export async function leaveOwnBehind(): Promise<string | undefined> {
  try {
    const [open, original] = [await storedProject.read(), await originalProject.read()]
    return await leaveBehind({ window: await thisWindow(), open, original })
  } catch (error) {
    console.warn('What this window has kept stays where it is', error)
    takeNewName()
  }
}

/** Closed windows, with the time since when. */
let closed = new Map<string, number>()

/**
 * With what windows have kept that do not come back: one that is loaded anew is closed for a while, too. The look after
 * the one that finds it closed comes late enough, also when it comes a little early.
 */
export async function leaveClosedBehind(patience = 15_000): Promise<void> {
  const own = await thisWindow()
  const others = (await keptProjects()).filter(({ window }) => window !== own)
  const now = performance.now()
  closed = new Map(others.map(({ window }) => [window, closed.get(window) ?? now]))
  for (const kept of others) {
    const { window, open, original } = kept
    if (now - closed.get(window)! < patience) continue
    await leaveBehind(kept).catch(() => {
      const project = original ?? open
      if (project?.unsaved && !unmoved.has(window)) unmoved.set(window, project)
    })
  }
}

/** How many rounds a project rests that could not be saved: twice as many after every try. */
const resting = new Map<string, { rounds: number; left: number }>()

function rests(id: string): boolean {
  const rest = resting.get(id)
  return rest !== undefined && rest.left-- > 0
}

function restMore(id: string): void {
  const rounds = 2 * (resting.get(id)?.rounds ?? 0.5)
  resting.set(id, { rounds, left: rounds })
}

/**
 * Saves each project that the student has left behind, once. What fails is still there the next time, and holds up no
 * other.
 */
export async function saveLeftBehind(
  isWanted: (project: StoredProject) => Promise<boolean>,
  newId: () => Promise<string>,
  save: (project: StoredProject, id: string) => Promise<unknown>,
): Promise<void> {
  const kept = await leftBehind.entries<StoredProject>().catch(() => [])
  for (const [id, project] of [...kept, ...unmoved]) {
    if (!(await isWanted(project)) || rests(id)) continue
    // The page may be loaded anew before the answer comes.
    project.newId ||= await newId()
    if (!unmoved.has(id)) await leftBehind.setItem(id, project).catch(() => {})
    try {
      await save(project, id)
      if (unmoved.delete(id)) await forget(id)
      else await leftBehind.removeItem(id)
    } catch (error) {
      console.warn('A project that was left behind could not be saved', error)
      restMore(id)
    }
  }
}
