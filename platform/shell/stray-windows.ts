import type { Protocol } from 'puppeteer-core'
import type { BrowserControl } from './browser-control'

/** What a window that the shell did not open may hold. */
export interface StrayRules {
  /** It is the shell's own: that stays open whatever is in it. */
  isShells(address: string): boolean
  /** A page of the application itself. */
  isOwnPage(address: string): boolean
  /** Gets the address of a web page that a page has opened so. */
  handOver(address: string): void
}

/** Milliseconds in which a new window gets its page. */
const empty = 3000

/**
 * Closes the windows that pages open, or the browser by a key of its own, as soon as they hold another page than ours:
 * they are whole browsers inside the application, lie beyond its protection, and have the student's login.
 */
export async function closeStrayWindows(browser: BrowserControl, rules: StrayRules): Promise<void> {
  /** The shell's own windows, and those that are closing. */
  const settled = new Set<string>()
  const close = (targetId: string) => {
    settled.add(targetId)
    browser.send('Target.closeTarget', { targetId }).catch(() => {})
  }
  const look = ({ targetInfo }: Protocol.Target.TargetCreatedEvent) => {
    const { type, url, openerId, targetId } = targetInfo
    if (type !== 'page' || url.startsWith('devtools:') || settled.has(targetId)) return
    if (!url || url.startsWith('about:')) setTimeout(lookAgain, empty, targetId)
    else if (rules.isShells(url)) settled.add(targetId)
    else if (!rules.isOwnPage(url)) {
      close(targetId)
      if (openerId && /^https?:/.test(url)) rules.handOver(url)
    }
  }
  async function lookAgain(targetId: string): Promise<void> {
    const answer = await browser.send('Target.getTargetInfo', { targetId }).catch(() => undefined)
    if (answer && /^(about:|$)/.test(answer.targetInfo.url) && !settled.has(targetId)) close(targetId)
  }
  browser.on('Target.targetCreated', look)
  browser.on('Target.targetInfoChanged', look)
}
