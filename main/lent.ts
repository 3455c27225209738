/*
 * Decides which capabilities, channels and stores of the main process a page gets. `lends` looks
 * at the origin first: a page of our own gets the entry for its window's name, a page from
 * elsewhere gets `webSite`, whichever window shows it. The channel lists are derived from
 * `senders`, where each channel has exactly one side.
 */
import type { Lent } from '#platform/shell/loaded-page'
import { pageOrigin } from '#platform/shell/page-server'
import type { Capabilities } from './capabilities'
import type { ChannelsToMain } from './channels'

type Sender = 'class' | 'portal'

/**
 * The Record type demands an entry for each channel, so a new one does not compile until its
 * sender is chosen. `class` opens a channel to `webSite` too.
 */
const senders: Record<keyof ChannelsToMain, Sender> = {
  create_homepage: 'class',
  exit_app: 'class',
  close_homepage: 'class',
  close_other_windows: 'class',
  student_change_answer: 'class',
  work_kept: 'class',
  toggle_devTools: 'class',
  set_full_volume: 'class',

  open_scratch: 'portal',
  open_python: 'portal',
  reload_app: 'portal',
  student_leaves: 'portal',
  check_static: 'portal',
  set_update_info: 'portal',
  choice_app_update: 'portal',
  start_download_app: 'portal',
  end_download_app: 'portal',
  download_update_app: 'portal',
  update_app: 'portal',
  mainWindow_download: 'portal',
  cancel_mainWindow_download: 'portal',
}

const channelsOf = (sender: Sender) =>
  Object.entries(senders).flatMap(([channel, who]) => (who === sender ? channel : []))

/**
 * Narrows the names, so that a misspelt capability does not compile.
 */
interface LentHere extends Lent {
  capabilities: readonly (keyof Capabilities)[]
}

/** It has block classes alone: whoever takes it over gets no way to run a program on the computer. */
const webSite: LentHere = {
  capabilities: ['hardware', 'network', 'outside', 'screenshot'],
  channels: channelsOf('class'),
  stores: ['config', 'courseware'],
}

/** A lesson of another kind opens in the same window. */
const classPage: LentHere = {
  capabilities: [...webSite.capabilities, 'python', 'pythonProject', 'arduino'],
  channels: channelsOf('class'),
  stores: [...webSite.stores, 'python'],
}

/**
 * `class` and `python` share one object: what is added to `classPage` reaches both windows.
 */
const ownPages: Record<string, LentHere> = {
  main: {
    capabilities: ['hardware', 'network', 'python', 'courseware', 'installer', 'pageFolders'],
    channels: channelsOf('portal'),
    stores: ['config', 'courseware'],
  },
  class: classPage,
  python: classPage,
  preview: { capabilities: ['arduino'], channels: [], stores: [] },
}

/**
 * For a page of our own in a window without an entry above.
 */
const nothing: Lent = { capabilities: [], channels: [], stores: [] }

/** What the pages of each window use, and no more. */
export const lends = (windowName: string, origin: string): Lent =>
  origin === pageOrigin ? (ownPages[windowName] ?? nothing) : webSite
