import type { IdeGui } from '#ide/gui/host/ide-gui'
import type { IdeLoadResult } from '#ide/gui/page'
import { endLogin } from '../shell/end-login'
import { useRootStore } from '../shell/stores/root'

declare global {
  interface Window {
    /** The IDE in the frame reads it when it starts. */
    classInfo?: { nickname?: string; user_id?: number; inClass?: boolean }
    /** The IDE calls it with the outcome of every first project; a damaged one is followed by the default. */
    tavoIdeLoad?(result?: IdeLoadResult): void
    tavoIde?: IdeGui
    /** The IDE calls it when the service no longer accepts its token. */
    tavoLoginEnded?(): void
  }
}

/**
 * Address of an IDE, beside the class client. The IDE takes the project's address as it stands; what follows
 * "&" in it would reach the IDE as further parameters, such as the work that a save replaces.
 */
export function ideAddress(project: string, folder = 'ide'): string {
  const file = project.split('&')[0]
  return `../${folder}/index.html${file ? `?projectId=${file}` : ''}`
}

/** What the IDE finds on this window when it starts. */
export function greetIde(): void {
  const { user } = useRootStore()
  window.classInfo = { nickname: user.nickname || user.name || '', user_id: user.id, inClass: false }
  window.tavoLoginEnded = () => {
    // Only the first of several refused requests finds a token here.
    if (useRootStore().token) endLogin()
  }
}
