import type { Tracker } from '#common/log-tracker'
import type { TabletCapture } from '#ide/audio/loudness'
import type { resampler } from '#ide/audio/resampler'
import type { TabletSpeech } from '#platform/speech/tablet-recogniser'
import type { IdeGui } from './host/ide-gui'
import type { IdeStore } from './store/store'

export interface UserInfo {
  nickname: string
  user_id: string | number
  name: string
  token: string
}

/** Outcome of opening the page's first project. */
export interface IdeLoadResult {
  code: 0 | 1
  message: string
}

/** The tablet app's object on the page. */
export interface TabletBridge extends TabletCapture {
  exports?: Record<string, unknown>
  UIManager?: {
    didFinishedLoadProject?(): void
    /** Spelled so by the tablet app. */
    synNewProjectLisener?(project: string): void
    eventCallback?(event: unknown): void
    /** Leaves the page. */
    pop?(): void
  }
  SpeechRecognizerManager?: TabletSpeech
}

/** Globals of the IDE's page, which hosts and tests share with it. Hosts are updated apart: names stay as they are. */
export interface IdePage {
  userInfo: UserInfo
  /** Id of the open work on the service; written by `openWork` alone. */
  projectInfo: { projectId: string }
  tracker?: Tracker
  store?: IdeStore
  IdeGui?: typeof IdeGui
  /** Set from the first load result on. */
  tavoIde?: IdeGui
  debugEnv?: unknown
  noticeIdeLoaded?(result?: IdeLoadResult): void
  tavomi?: TabletBridge
  /** Called by the map service's script once it is there; programs ask `supportAMap`. */
  amapInit?(): void
  supportAMap?: boolean
  resampler?: typeof resampler
  updatePlugsConfig?(user: UserInfo): void
  customAlert?: (message: string, title?: string, onClick?: () => void) => void
  customConfirm?: (
    message: string,
    title?: string,
    onConfirm?: () => void,
    onClose?: () => void,
    onCancel?: () => void,
  ) => void
}

/** What a page that holds the IDE in a frame may offer it. The same holds for these names. */
export interface HostPage {
  document: Document
  location: Location
  history: History
  tavomi?: TabletBridge
  /** Only windows of the desktop client have it. */
  tavomiDesktop?: object
  NODE_ENV?: string
  version?: string
  classInfo?: { nickname?: string; user_id?: string | number; inClass?: boolean }
  tavoIdeLoad?(result?: IdeLoadResult): void
  /** The service no longer accepts this token; the host lets the student sign in, and answers the new one. */
  tavoLoginEnded?(token: string): Promise<string> | undefined
  /** Keeps what is unsaved of the open project, and has `open` put another one in its place. Calls nothing if it stays. */
  tavoIdeReplaces?(open: () => Promise<void>): Promise<void>
  /** Hears whenever dialogs begin or cease to lie over the IDE: nothing of the host may cover them. */
  tavoIdeDialogs?(areOpen: boolean): void
  /** Hears whether the menu bar shows: the blocks can take its place. */
  tavoIdeBar?(isShown: boolean): void
  toggleDevTools?(): void
  _supportWebGl?(): { webgl?: string; webgl2?: string } | undefined
  _reload?(): void
}

/** The frame that a host page holds the IDE in. */
export interface HostFrame extends Element {
  /** With it the IDE's files load while the host still asks what to open: it starts with the address that comes. */
  tavoIdeAddress?: Promise<string>
}

export const idePage = globalThis as unknown as IdePage

export const isFramed = window.parent !== window

/** The page around the IDE's frame, or the IDE's own page when it stands alone. */
export const hostPage: HostPage = reachable(window.parent) ? window.parent : window

/** The tablet app puts its object on the IDE's page or on the one around it. */
export const tabletBridge = (): TabletBridge | undefined => idePage.tavomi ?? hostPage.tavomi

function reachable(page: Window): boolean {
  try {
    return Boolean(page.location.href)
  } catch {
    return false
  }
}
