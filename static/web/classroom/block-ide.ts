import { shallowRef } from 'vue'
import type { IdeGui } from '#ide/gui/host/ide-gui'
import type { IdeLoadResult } from '#ide/gui/page'
import { closeHomePage } from '../shell/class-window'
import { endLogin } from '../shell/end-login'
import { $tracker } from '../shell/services/tracker'
import { useRootStore } from '../shell/stores/root'
import { TrackerEvent } from '../shell/vocabulary/tracker-event'

declare global {
  interface Window {
    /** The IDE in the frame reads it when it starts. */
    classInfo?: { nickname: string; user_id?: number; inClass: boolean }
    /** The IDE calls it with the outcome of every first project; a damaged one is followed by the default. */
    tavoIdeLoad?(result?: IdeLoadResult): void
    tavoIde?: IdeGui
    /** The IDE calls it when the service no longer accepts its token. */
    tavoLoginEnded?(): void
  }
}

/** The IDE in the page's frame, once its project is open. */
export const openIde = shallowRef<IdeGui>()

/** Address of the block IDE, beside the class client. The IDE takes the project's address as it stands. */
export function ideAddress(project: string): string {
  return `../ide/index.html${project ? `?projectId=${project}` : ''}`
}

/** Greets the IDE that is about to start in the frame, and takes hold of it once its project is open. */
export function receiveIde(frame: () => HTMLIFrameElement | null): void {
  const { user, token } = useRootStore()
  const nickname = user.nickname || user.name || ''
  window.classInfo = { nickname, user_id: user.id, inClass: false }
  window.tavoLoginEnded = () => {
    // Only the first of several refused requests finds a token here.
    if (useRootStore().token) endLogin()
  }
  window.tavoIdeLoad = result => {
    const ideWindow = frame()?.contentWindow
    const ide = ideWindow?.tavoIde
    if (result?.code || !ideWindow || !ide) return
    // The class window asks its own question before it closes.
    ideWindow.onbeforeunload = null
    $tracker.addDefaultParams({
      version: globalThis.tavomiDesktop?.facts.version ?? '',
      user_id: user.id,
      ide_version: ide.getIdeVersion(),
      user_name: user.name || nickname,
    })
    $tracker.info({ event_id: TrackerEvent.IDE_LOAD, code: 0, message: 'ide加载成功' })
    ide.setUserInfo({ nickname })
    ide.setToken(token)
    closeHomePage()
    openIde.value = ide
  }
}
