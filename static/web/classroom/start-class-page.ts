import { askForReload } from '../class-window/ask-for-reload'
import { askSignedIn } from '../shell/entry/sign-in-again'
import { useRootStore } from '../shell/stores/root'
import { useScratchStore } from '../shell/stores/scratch'

/**
 * Loads what every class page needs: the student, the current lesson and the service's configuration. Answers
 * whether the page can go on.
 * @param route name of the class route that the page is on
 */
export async function startClassPage(route: string): Promise<boolean> {
  const scratch = useScratchStore()
  try {
    await askSignedIn(() => {
      const profile = useRootStore().GetUsersProfile()
      return Promise.all([scratch.GET_SERVER_CONFIG(profile), profile, scratch.CHECK_COURSE_TYPE(route)])
    })
    return true
  } catch {
    askForReload()
    return false
  }
}
