import { offlineStore } from '../shell/services/offline-store'
import { useRootStore } from '../shell/stores/root'
import { leaveBehind } from './stored-project'

/** What the local storage holds of the class that the student is in; `roomId` and `roomStudent` name both. */
const classKeys = [
  'classVideoInfo',
  'projectData',
  'inRoundTableModel',
  'raiseHandsButton',
  'cancelCacheCourseware',
  'mainQuestionId',
  'projectDataInQuestionId',
  'homeworkId',
]

export async function clearClassKeys(): Promise<void> {
  for (const key of classKeys) localStorage.removeItem(key)
  await offlineStore.clear()
}

const student = () => String(useRootStore().user.id)

/** Whether this student was in this class last: brother and sister may sit in the same one. */
export function wasInRoom(id: number | undefined): boolean {
  return Number(localStorage.getItem('roomId')) === id && localStorage.getItem('roomStudent') === student()
}

/** Nothing of another class comes along; of this one, which was only left for a moment, everything stays. */
export async function enterRoom(id: number): Promise<void> {
  if (wasInRoom(id)) return
  await leaveBehind()
  await clearClassKeys()
  localStorage.setItem('roomId', String(id))
  localStorage.setItem('roomStudent', student())
}
