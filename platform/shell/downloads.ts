import type { BrowserControl } from './browser-control'
import type { ShellWindow } from './shell-window'

export type LinkDownloadState = 'begun' | 'completed' | 'failed'

/** Our windows show nothing of a download: whoever listens tells the student that it began and how it ended. */
export async function watchDownloads(
  browser: BrowserControl,
  windows: Iterable<ShellWindow>,
  tell: (window: ShellWindow, state: LinkDownloadState, file: string) => void,
): Promise<void> {
  const running = new Map<string, Promise<ShellWindow | undefined>>()

  async function report(guid: string, state: LinkDownloadState, file: string): Promise<void> {
    const window = await running.get(guid)
    if (window) tell(window, state, file)
  }

  browser.on('Browser.downloadWillBegin', ({ guid, frameId, suggestedFilename }) => {
    running.set(guid, windowOf(frameId, windows))
    void report(guid, 'begun', suggestedFilename)
  })
  browser.on('Browser.downloadProgress', ({ guid, state, filePath = '' }) => {
    if (state === 'inProgress') return
    void report(guid, state === 'completed' ? 'completed' : 'failed', filePath)
    running.delete(guid)
  })
  await browser.send('Browser.setDownloadBehavior', { behavior: 'default', eventsEnabled: true })
}

async function windowOf(frame: string, windows: Iterable<ShellWindow>): Promise<ShellWindow | undefined> {
  for (const window of windows) if (await window.holds(frame)) return window
}
