import { reactive } from 'vue'
import type { IdeGui } from '#ide/gui/host/ide-gui'
import type { HostPage } from '#ide/gui/page'
import { endLogin, signInAgain } from '../shell/entry/sign-in-again'
import { useRootStore } from '../shell/stores/root'

declare global {
  interface Window {
    /** The IDE in the frame reads it when it starts. */
    classInfo?: HostPage['classInfo']
    /** The IDE calls it with the outcome of every first project; a damaged one is followed by the default. */
    tavoIdeLoad?: HostPage['tavoIdeLoad']
    /** The IDE tells with it whether dialogs lie over it. */
    tavoIdeDialogs?: HostPage['tavoIdeDialogs']
    /** And with this one whether its menu bar shows. */
    tavoIdeBar?: HostPage['tavoIdeBar']
    /** The student opens another project in the IDE itself. */
    tavoIdeReplaces?: HostPage['tavoIdeReplaces']
    tavoIde?: IdeGui
    /** The IDE calls it when the service no longer accepts this token. Answers the one of the next login. */
    tavoLoginEnded?: HostPage['tavoLoginEnded']
    /** Opens or closes the developer tools; the IDE has a hidden gesture for it. */
    toggleDevTools?(): void
    /** What the computer's graphics can do; the IDE asks when it can draw nothing. */
    _supportWebGl?(): Record<string, string>
  }
}

/** Dialogs of the IDE. What lies over its frame makes way for them. */
export const ideDialogs = reactive({ areOpen: false })

/**
 * Address of an IDE, beside the class client. The IDE takes the project's address as it stands; what follows
 * "&" in it would reach the IDE as further parameters.
 * @param work the stored work that the file is; a save replaces it
 */
export function ideAddress(project: string, folder = 'ide', work = ''): string {
  const file = project.split('&')[0]
  return `../${folder}/index.html${file ? `?project_id=${encodeURIComponent(work)}&projectId=${file}` : ''}`
}

/** What the IDE finds on this window when it starts. */
export function greetIde(): void {
  const { user } = useRootStore()
  window.classInfo = { nickname: user.nickname || user.name || '', user_id: user.id, inClass: false }
  window.tavoIdeDialogs = areOpen => void (ideDialogs.areOpen = areOpen)
  // For the styles: what stands in the bar finds another place.
  window.tavoIdeBar = isShown => void (document.body.dataset.ideBar = isShown ? 'shown' : 'gone')
  window.tavoLoginEnded = async refused => {
    const { token } = useRootStore()
    // Of several refused requests only the first ends the login; others may come when there is a new one.
    if (!token) return signInAgain()
    return token === refused ? endLogin() : token
  }
}

/** What the IDE in the frame may ask of the class window. Resolves when the answers are known. */
export async function offerToIde(): Promise<void> {
  const desktop = globalThis.tavomiDesktop
  if (!desktop) return
  window.toggleDevTools = () => desktop.send('toggle_devTools')
  const graphics = await desktop.capabilities.hardware.graphics().catch(() => ({}))
  window._supportWebGl = () => graphics
}

/** The page has come into a class, or out of it. */
export function tellIde(fields: { inClass: boolean }): void {
  window.classInfo = { ...window.classInfo, ...fields }
}

/** The frame that the IDE runs in, and its window. */
export const ideFrame = () => document.querySelector<HTMLIFrameElement>('#ideIframe')
export const ideWindow = () => ideFrame()?.contentWindow ?? null
/** Who has written to the teacher, and closes the chat, goes on with the program or the blocks. */
export const giveIdeKeys = () => ideFrame()?.focus({ preventScroll: true })

/** The IDE always asks before it is left. A window of the application asks by itself, a browser for unsaved work. */
export function askForUnsavedWork(ide: () => Pick<IdeGui, 'openProject'> | null): void {
  const own = ideWindow()
  const hasUnsavedWork = () => ide()?.openProject.unsaved || undefined
  if (own) own.onbeforeunload = globalThis.tavomiDesktop ? null : hasUnsavedWork
}

/** The page is loaded anew on purpose. */
export function leaveUnasked(): void {
  const own = ideWindow()
  if (own) own.onbeforeunload = null
}

/** What is being typed in a field of the IDE is meant for the project that is open now. */
export function leaveField(): void {
  const field = ideWindow()?.document.activeElement as HTMLElement | null | undefined
  field?.blur()
}

/** The side panel lies over the right edge of the IDE, which then shows nothing of its own there. */
export function coverIde(isCovered: boolean): void {
  const page = ideFrame()?.contentDocument
  const width = getComputedStyle(ideFrame() ?? document.body).getPropertyValue('--side-panel')
  page?.documentElement.style.setProperty('--ide-covered', isCovered ? width : '0px')
}
