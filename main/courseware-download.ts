import { createWriteStream } from 'node:fs'
import { mkdir } from 'node:fs/promises'
import { dirname, resolve, sep } from 'node:path'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { inTurn } from '#common/in-turn'
import { clearAway, renameHeld } from '#platform/disk/held-files'
import type { ShellWindow } from '#platform/shell/shell-window'
import { sendTo } from './application'
import type { DownloadState } from './channels'
import { coursewareFolder } from './user-data'

const running = new Set<AbortController>()
/** One after the other: no two may write the same file. */
const takeTurn = inTurn()

/** Fetches files for the main window and tells it how each ended. */
export const mainWindowDownload = {
  async start(window: ShellWindow, address: string, savePath: string): Promise<void> {
    const download = new AbortController()
    running.add(download)
    const state = await takeTurn(() => fetchFile(address, savePath, download.signal))
    running.delete(download)
    sendTo(window, 'downstate', state, address)
  },

  cancel(): void {
    for (const download of running) download.abort()
  },
}

async function fetchFile(address: string, savePath: string, signal: AbortSignal): Promise<DownloadState> {
  const file = resolve(savePath)
  if (!/^https?:/i.test(address) || !file.startsWith(coursewareFolder + sep)) return 'interrupted'
  // A file that is there stays whole until the new one is.
  const unfinished = `${file}.part`
  try {
    const reply = await fetch(address, { signal })
    // Where a network wants its users to sign in, it answers everything with a page.
    const isPage = reply.headers.get('content-type')?.startsWith('text/html')
    if (!reply.ok || !reply.body || isPage) return 'interrupted'
    await mkdir(dirname(file), { recursive: true })
    await pipeline(Readable.fromWeb(reply.body as never), createWriteStream(unfinished), { signal })
    await renameHeld(unfinished, file)
    return 'completed'
  } catch {
    await clearAway(unfinished)
    return signal.aborted ? 'cancelled' : 'interrupted'
  }
}
