import { offlineStore } from '../../shell/services/offline-store'
import { leaveBehind } from './stored-project'

/** What the local storage holds of the class that the student is in; `roomId` names its room. */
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

/** Nothing of another class comes along; of this one, which was only left for a moment, everything stays. */
export async function enterRoom(id: number): Promise<void> {
  if (Number(localStorage.getItem('roomId')) === id) return
  await leaveBehind()
  await clearClassKeys()
  localStorage.setItem('roomId', String(id))
}
