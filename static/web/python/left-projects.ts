import { refusalOf } from '#common/http'
import { latestRun } from '../class-window/latest-run'
import { onlyHere } from '../class-window/open-windows'
import { createOfflineStore } from '../shell/services/offline-store'
import { $vmessage } from '../shell/services/toast'
import { useRootStore } from '../shell/stores/root'
import { newestWorks } from './open-work'
import { unnamed } from './project-name'
import { askGrant, latestUpload, send } from './send-work'

/** Milliseconds until what could not be saved is tried again. */
const savePause = 20_000
/** A project that is refused each time must not be sent without end: the pause grows up to this. */
const longestPause = 600_000

export const student = () => String(useRootStore().user.id ?? '')

export interface LeftProject {
  archive: Uint8Array
  title: string
  /** Whose it is; missing where nobody was known. */
  student?: string
  /** Where the last try has sent it. */
  address?: string
}

/** Projects that had to make room for another one before the service had them. */
const leftProjects = createOfflineStore('leftPythonProjects')

/** Answers what takes it out again. */
export async function keepLeftProject(project: LeftProject): Promise<() => Promise<void>> {
  const key = crypto.randomUUID()
  await leftProjects.setItem(key, project)
  return () => leftProjects.removeItem(key)
}

/** The answer to the last try may have been lost. */
async function hasArrived({ address }: LeftProject): Promise<boolean> {
  return address !== undefined && (await newestWorks()).some(({ scratch_url }) => scratch_url === address)
}

/** @param onTry hears where it is being sent */
export async function saveLeftProject(
  project: LeftProject,
  onTry?: (address: string) => void,
): Promise<void> {
  const { archive, title } = project
  if (!(await hasArrived(project))) {
    const { data: grant } = await askGrant()
    const state = { title, projectId: '', homeworkId: '', handedIn: false, courseId: '' }
    await send('work', state, grant, archive, undefined, onTry)
  }
  $vmessage.success(`没有保存的作品“${title || unnamed}”，已经存到作品中心了`)
}

const notSignedIn = new Error('Nobody is signed in')

/** Saves each of the student's once. What fails is still there the next time. Answers the failures. */
async function saveEach(): Promise<unknown[]> {
  const root = useRootStore()
  // The service keeps a work for somebody who is signed in.
  if (!root.token) return [notSignedIn]
  const left = await leftProjects.entries<LeftProject>()
  // The workspace by itself has not asked who that is.
  if (left.length && !student()) await root.loadProfile()
  const own = student()
  if (!own) return [notSignedIn]
  const failures: unknown[] = []
  for (const [key, project] of left) {
    if ((project.student ?? own) !== own) continue
    try {
      await saveLeftProject(project, address => void leftProjects.setItem(key, { ...project, address }))
      await leftProjects.removeItem(key)
    } catch (failure) {
      // One that is always refused must not keep the others waiting.
      failures.push(failure)
    }
  }
  return failures
}

let pause = savePause
let timer: ReturnType<typeof setTimeout> | undefined

const savedElsewhere = new Error('Another window is at it')

/** What the student has made before, and not saved, goes to the works: once, however many windows there are. */
export const saveLeft = latestRun(async () => {
  // It may bring there what has just been left.
  await latestUpload()
  let failures: unknown[] = [savedElsewhere]
  await onlyHere('leftPythonProjects', async () => {
    failures = await saveEach().catch(failure => [failure])
  })
  const isRefused = failures.length > 0 && failures.every(refusalOf)
  pause = isRefused ? Math.min(2 * pause, longestPause) : savePause
  clearTimeout(timer)
  if (failures.length) timer = setTimeout(saveLeft, pause)
})
