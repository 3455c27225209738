import puppeteer from 'puppeteer-core'
import { loadSource } from './load-source.js'

/** A browser that draws out of sight: the one in which the client would open. */
export async function openBrowser() {
  const { findBrowser } = await loadSource('platform/shell/find-browser.ts')
  return puppeteer.launch({
    executablePath: findBrowser(),
    args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
  })
}
