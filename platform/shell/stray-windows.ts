import type { Protocol } from 'puppeteer-core'
import type { BrowserControl } from './browser-control'

/**
 * Closes the windows that the browser opens on its own, by a key of its own for instance: they are whole browsers inside
 * the application, and lie beyond its protection. What a page has opened in one is handed over.
 */
export async function closeStrayWindows(
  browser: BrowserControl,
  isOurs: (address: string) => boolean,
  handOver: (address: string) => void,
): Promise<void> {
  /** A window of ours stays ours, also while a page that does not load, or that lies elsewhere, is in it. */
  const ours = new Set<string>()
  const look = ({ targetInfo }: Protocol.Target.TargetCreatedEvent) => {
    const { type, url, openerId, targetId } = targetInfo
    // A new window has no address yet, and is looked at again when it has.
    if (type !== 'page' || !url || /^(about|devtools):/.test(url) || ours.has(targetId)) return
    if (isOurs(url)) {
      ours.add(targetId)
      return
    }
    browser.send('Target.closeTarget', { targetId }).catch(() => {})
    if (openerId && /^https?:/.test(url)) handOver(url)
  }
  browser.on('Target.targetCreated', look)
  browser.on('Target.targetInfoChanged', look)
}
