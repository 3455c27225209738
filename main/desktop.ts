import type { PageBridge } from '#platform/shell/page-bridge'
import type { Capabilities } from './capabilities'
import type { ChannelsToMain, ChannelsToPages } from './channels'

/**
 * Values of the main process that every window reads and writes; they outlive pages and windows. Only `globalStore` and
 * `clockOffset` are the portal's alone.
 */
export interface Globals {
  /** The portal's run-wide record, from the first opening of the main window on. */
  globalStore: { globalStore: Record<string, unknown> }
  /**
   * A class or Python window refuses to close while its own page has last written false. With `guardsStudent` the page
   * also wants to be asked before somebody else signs in.
   */
  scratchData: { closeScratchFlag: boolean; guardsStudent?: boolean }
  /** The class client takes the test servers. */
  isTestEnvironment: boolean
  electronVersion: string
  /** Milliseconds by which the school's time is ahead of the computer's, once the portal has asked. */
  clockOffset: number
  /** Address of the folder `static`, without a slash at its end. */
  __static: string
}

/** Class pages read the version, the system and the address of the courseware. */
export interface DesktopFacts {
  /** Version of the application. */
  version: string
  /** An installation can update itself; a clone of the repository cannot. */
  installation: boolean
  /** This account may do so: another one of the computer may own the folder. */
  replaceable: boolean
  /** False on macOS when the application runs from elsewhere, where it cannot be replaced. */
  inApplicationsFolder: boolean
  os: 'win32' | 'darwin' | 'linux'
  /** Address under which pages find the files of `courseware` in the user-data folder. */
  coursewareAddress: string
}

/**
 * The main process as the application's own pages see it: `globalThis.tavomiDesktop`. It is missing in frames, in
 * the web build and in the tablet app. The class client is also updated alone: what it uses of this keeps its name, as
 * each part says.
 */
export type Desktop = PageBridge<ChannelsToMain, ChannelsToPages, Globals, Capabilities, DesktopFacts>

declare global {
  var tavomiDesktop: Desktop | undefined
}
