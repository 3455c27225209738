import { askForReload } from '../class-window/ask-for-reload'
import { askSignedIn } from '../shell/entry/sign-in-again'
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
      return Promise.all([liveClass.loadServerConfig(profile), profile, liveClass.checkCourseType(route)])
    })
    return true
  } catch {
    askForReload()
    return false
  }
}
