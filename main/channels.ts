import type { LinkDownloadState } from '#platform/shell/downloads'
import type { FolderReport } from './page-folders/script-sums'
import type { NewVersionInfo } from './update/update-info'

/**
 * Every message between a page and the main process. They are one-way with positional arguments; an answer travels
 * on a channel of its own. Pages import only the types: `import type { … } from '#main/channels'`. The portal comes
 * with the main process; the class client is also updated alone, and so meets older and newer ones.
 */

/** Whether a class opens from the application's own folder or from the school's web site. */
export type ClassMode = 'local' | 'online'

/** What a class or Python window is to show; it is opened again with the same. */
export type ClassRequest = [mode: ClassMode, onlineUrl: string, localUrl: string, guide?: boolean]

export type DownloadState = 'completed' | 'cancelled' | 'interrupted'

export interface PageFolderReport {
  webFolderInfo: FolderReport | null
  ideFolderInfo: FolderReport | null
  isErr: boolean
}

export interface ChannelsToMain {
  // Sent by the class client: these stay as they are.

  /** Shows the main window, or opens it. */
  create_homepage: [ignored?: false]
  /** Ends the application, whatever is open. */
  exit_app: []
  /** Closes the main window, but not after a token start or a launch with the guide. */
  close_homepage: []
  /** Closes every window but the one that sends it; they may ask first. */
  close_other_windows: []
  /** Whether the page lets another student take its place. */
  student_change_answer: [agreed: boolean]
  /** Everything that is open can be opened again. */
  work_kept: []
  toggle_devTools: []
  set_full_volume: [ignored?: []]

  // Sent by the portal alone: these may be renamed.

  open_scratch: ClassRequest
  open_python: ClassRequest
  /** Starts the application again. */
  reload_app: []
  /** The student signs out on the home page: the class windows are to close first, while their work can be saved. */
  student_leaves: []
  check_static: []
  set_update_info: [info: Partial<NewVersionInfo> | undefined]
  choice_app_update: []
  start_download_app: []
  /** The download of the new version ends, for now. */
  end_download_app: []
  download_update_app: []
  update_app: []
  /** Only the main window may ask, and only for files in the folder of a course. */
  mainWindow_download: [address: string, savePath: string]
  cancel_mainWindow_download: []
}

export interface ChannelsToPages {
  // Sent to the class client, too: these stay as they are.

  /** An open request found the class or Python window open. */
  open_window: []
  /** The student wants to close a class or Python window whose gate is shut; the page asks its questions. */
  window_close_request: []
  /**
   * The window is to close, since its student makes room for another; the page may ask first, and answers. With a
   * token, somebody has signed in on the home page, who may turn out to be the same.
   */
  student_change: [token?: string]
  /** The application ends, and asks nobody: the page keeps what is open, and answers. */
  keep_work: []
  /** A link on the page led to a file: its name, then where it lies. */
  linkDownload: [state: LinkDownloadState, file: string]

  // Sent to the portal alone: these may be renamed.

  /** The main window is asked to close. */
  mainWindow_close: []
  /** The main window is no longer minimised. */
  app_restore: []
  /** No class window holds up the student who wants to sign out. */
  student_may_leave: []
  staticInfo: [report: PageFolderReport]
  ideOrWebMd5Unusual: []
  appCanUpdate: []
  /** What the student reads of it. */
  appUpdateErr: [text: string]
  notUpdate: []
  appDownloadProgress: [progress: { percent: number; transferred: number }]
  updateDownloaded: []
  downstate: [state: DownloadState, address: string]
}
