import type { LoadRequest } from '#main/python/load-request'
import { latestRun } from '../class-window/latest-run'
import { newWorkId } from '../class-window/new-work-id'
import { $vmessage } from '../shell/services/toast'
import { useRootStore } from '../shell/stores/root'
import { projectOwner, saveLeftProjects } from './left-projects'
import { newProject } from './load-requests'
import { usePythonProject } from './project-store'
import { askGrant, send } from './send-work'

/** Milliseconds until what could not be saved is tried again. */
const savePause = 20_000

const student = () => String(useRootStore().user.id ?? '')

/** What the student has made before, and not saved, goes to the works. */
export const saveLeft = latestRun(async () => {
  try {
    await saveLeftProjects(student(), newWorkId, async ({ archive, title, workId: projectId = '' }) => {
      const { data: grant } = await askGrant()
      await send('work', { title, projectId, homeworkId: '', handedIn: false, courseId: '' }, grant, archive)
      $vmessage.success(`没有保存的作品“${title || '新作品'}”，已经存到作品中心了`)
    })
  } catch {
    setTimeout(saveLeft, savePause)
  }
})

/** Opens another project in place of this one, which is saved if it has not been. */
export async function load(request: LoadRequest): Promise<boolean> {
  const loaded = await usePythonProject().load(request)
  void saveLeft()
  return loaded
}

/** Somebody else has used this computer: that project waits for its student, and this one begins anew. */
export async function leaveOthersProject(): Promise<void> {
  if (!student()) return
  if ((projectOwner.read() ?? student()) === student() || (await load(newProject)))
    projectOwner.write(student())
}
