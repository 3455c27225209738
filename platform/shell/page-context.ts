import type { BrowserProcess } from './browser-process'

/** The loaded page that a capability works for. */
export interface PageContext {
  windowName: string
  /** Aborted when the page unloads or its window closes: end there what the page has started. */
  signal: AbortSignal
  /** The page as the student sees it now, as a JPEG. */
  picture(): Promise<Uint8Array>
  /** The browser process that shows our pages. */
  engine(): Promise<BrowserProcess>
}
