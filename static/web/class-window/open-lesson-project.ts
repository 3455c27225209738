import { computed, ref, watch } from 'vue'
import type { Sample } from '#ide/gui/store/project'
import { agrees } from '../shell/services/message-box'
import type { IdeHandle } from './ide-adapter'

/** The page of a class, as far as its lesson's projects need it. */
export interface LessonPage {
  readonly ide: IdeHandle | null
  loadProject(address: string, sample?: Sample): Promise<void>
}

/** Number of the project that was sent last: older ones are not loaded again. */
const latest = ref(0)

/**
 * Opens a project that the teacher has sent. After a failure the student chooses to load it again or to work on
 * without it, as long as it is still wanted.
 * @param isWanted reads only what the page watches
 * @returns whether it is open, and still wanted
 */
export async function openUntilItIs(load: () => Promise<unknown>, isWanted = () => true): Promise<boolean> {
  const own = ++latest.value
  const wanted = computed(() => own === latest.value && isWanted())
  const question = new AbortController()
  const stopWatching = watch(wanted, on => on || question.abort(), { flush: 'sync' })
  const again = () =>
    agrees({
      title: '载入失败',
      msg: '老师发来的作品没有打开',
      confirmButtonText: '重新载入',
      cancelButtonText: '先不载入',
      signal: question.signal,
    })
  try {
    while (wanted.value) {
      try {
        await load()
        return wanted.value
      } catch (failure) {
        if (failure instanceof StudentStays || !wanted.value || !(await again())) return false
      }
    }
    return false
  } finally {
    stopWatching()
  }
}

/** Opens a project of the lesson; what the student has not saved of the open one goes to the student's works. */
export function openLessonProject(
  page: LessonPage,
  address: string,
  sample: Sample,
  isWanted?: () => boolean,
): Promise<boolean> {
  return openUntilItIs(() => takePlaceOfOwn(page, address, sample), isWanted)
}

/** The open work is safe nowhere, and the student wants to keep it. */
class StudentStays extends Error {}

/** Opens a project of the school in place of the student's, whose unsaved changes go to the student's works. */
export async function takePlaceOfOwn(page: LessonPage, address: string, sample?: Sample): Promise<void> {
  if (page.ide && !(await page.ide.makeRoom())) throw new StudentStays()
  await page.loadProject(address, sample)
  await page.ide?.leaveLocalProject().catch(() => {})
  await page.ide?.saveLocalProject().catch(() => {})
}
