import { pageOrigin } from '#platform/shell/page-server'
import type { Shell } from '#platform/shell/shell'
import type { ShellWindow } from '#platform/shell/shell-window'
import type { ChannelsToPages } from './channels'
import type { Globals } from './desktop'
import type { LaunchValues } from './launch-values'

/** What the main process knows of its launches and windows, as long as it runs. */
export interface LaunchState extends LaunchValues {
  /** A token came with a launch. Never cleared. */
  tokenStart: boolean
  /** The guide value of the last class or Python window created. */
  guide: boolean
  /** Windows are being closed to be opened again: the last one to close does not end the application. */
  reopening: boolean
  /** Failed loads of the Python window. Never reset. */
  loadFailures: number
  /** Requests to open the main window, and scheme addresses handled. */
  openCount: number
}

export interface Application {
  readonly shell: Shell
  readonly launch: LaunchState
  mainWindow?: ShellWindow
  classWindow?: ShellWindow
  pythonWindow?: ShellWindow
  /** What the page of each class or Python window wrote last as `scratchData`: one that leaves frees only itself. */
  readonly gates: Map<ShellWindow, Globals['scratchData']>
  /** Whether the school takes this login token. */
  knowsToken(token: string): Promise<boolean>
  /** Starts the application again with the same arguments and ends this process. */
  relaunch(): Promise<void>
  /** Closes every window without asking, and ends. */
  end(): Promise<void>
}

export function newLaunchState(values: LaunchValues): LaunchState {
  return {
    ...values,
    tokenStart: values.token !== '',
    guide: false,
    reopening: false,
    loadFailures: 0,
    openCount: 0,
  }
}

/** Sends on a typed channel. */
export function sendTo<Channel extends keyof ChannelsToPages>(
  window: ShellWindow | undefined,
  channel: Channel,
  ...args: ChannelsToPages[Channel]
): void {
  window?.send(channel, ...args)
}

export function getGlobal<Name extends keyof Globals>({ shell }: Application, name: Name) {
  return shell.bridge.getGlobal(name) as Globals[Name] | undefined
}

export function setGlobal<Name extends keyof Globals>(
  { shell }: Application,
  name: Name,
  value: Globals[Name],
) {
  shell.bridge.setGlobal(name, value)
}

export function pageAddress(path: string, query: string): string {
  return `${pageOrigin}/${path}?${query}`
}
