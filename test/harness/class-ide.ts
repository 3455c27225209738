import type { Frame, Page } from 'puppeteer-core'
import type { IdePage } from '#ide/gui/page'
import { waitFor } from './app'

/** Waits until an IDE has opened its first project. */
export async function projectOpen(ide: Page | Frame): Promise<void> {
  await ide.waitForFunction(() => (globalThis as unknown as IdePage).tavoIde, { polling: 100 })
}

/** The frame of the block or robot IDE in another page. From outside: one that the page touches too early keeps its empty window. */
export function ideFrame(page: Page): Promise<Frame> {
  return waitFor('the IDE', () => page.frames().find(frame => /\/ide(_rovik)?\//.test(frame.url())))
}

/** The same, once its first project is open. */
export async function ideOf(page: Page): Promise<Frame> {
  const frame = await ideFrame(page)
  await projectOpen(frame)
  return frame
}

/** The same, once nothing hides it from the student any more. */
export async function uncoveredIde(page: Page): Promise<Frame> {
  const frame = await ideOf(page)
  await page.waitForFunction(() => !document.querySelector('[role=progressbar]'), { polling: 100 })
  return frame
}

/** Names of what is on the IDE's stage. */
export async function spriteNames(page: Page): Promise<string[] | undefined> {
  const frame = await (await page.$('#ideIframe'))?.contentFrame()
  return frame?.evaluate(() => {
    const { vm } = (globalThis as unknown as IdePage).store!.getState().scratchGui
    return JSON.parse(vm!.toJSON()).targets.map(({ name }: { name: string }) => name)
  })
}
