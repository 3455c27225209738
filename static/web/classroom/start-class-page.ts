import { askForReload } from '../class-window/ask-for-reload'
import { askSignedIn } from '../shell/entry/sign-in-again'
import { getUrlParam } from '../shell/launch-params'
import { useLiveClassStore } from '../shell/stores/live-class'
import { useRootStore } from '../shell/stores/root'

/**
 * Loads what every class page needs: the student, the current lesson and the service's configuration. Answers
 * whether the page can go on.
 * @param route name of the class route that the page is on
 */
export async function startClassPage(route: string): Promise<boolean> {
  const liveClass = useLiveClassStore()
  try {
    await askSignedIn(() => {
      const profile = useRootStore().loadProfile()
      return Promise.all([liveClass.loadServerConfig(profile), profile, loadLesson(route)])
    })
    return true
  } catch {
    askForReload()
    return false
  }
}

/** The page of a class in a room of the school stays what it is: the timetable would lead it to another lesson. */
async function loadLesson(route: string): Promise<void> {
  const liveClass = useLiveClassStore()
  const isInRoom = route !== 'pythonClass' && Number.parseInt(getUrlParam('offline_class_id') ?? '', 10) > 0
  if (!isInRoom || !(await liveClass.loadOfflineClass())) await liveClass.checkCourseType(route)
}
