/*
 * Fetches http and https addresses into files below the user data folder. start() keeps an
 * AbortController in `running` while its fetch lasts, and cancel() aborts the whole set, not a
 * single download. fetchFile turns failed requests and writes into a state, which start() sends to
 * the window with the address.
 */
import { createWriteStream } from 'node:fs'
import { mkdir } from 'node:fs/promises'
import { dirname, resolve, sep } from 'node:path'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type { ShellWindow } from '#platform/shell/shell-window'
import { sendTo } from './application'
import type { DownloadState } from './channels'
import { userDataFolder } from './user-data'

const running = new Set<AbortController>()

/** Fetches files for the main window and tells it how each ended. */
export const mainWindowDownload = {
  async start(window: ShellWindow, address: string, savePath: string): Promise<void> {
    const download = new AbortController()
    running.add(download)
    const state = await fetchFile(address, savePath, download.signal)
    running.delete(download)
    sendTo(window, 'downstate', state, address)
  },

  cancel(): void {
    for (const download of running) download.abort()
  },
}

async function fetchFile(address: string, savePath: string, signal: AbortSignal): Promise<DownloadState> {
  const file = resolve(savePath)
  // resolve() has already taken out any '..', and the added separator stops a neighbour whose name
  // merely begins like the folder's.
  if (!/^https?:/i.test(address) || !file.startsWith(userDataFolder + sep)) return 'interrupted'
  try {
    const reply = await fetch(address, { signal })
    if (!reply.ok || !reply.body) return 'interrupted'
    await mkdir(dirname(file), { recursive: true })
    await pipeline(Readable.fromWeb(reply.body as never), createWriteStream(file), { signal })
    return 'completed'
  } catch {
    // An abort rejects too, so the signal tells a cancel from a failure.
    return signal.aborted ? 'cancelled' : 'interrupted'
  }
}
