import type { Page } from 'puppeteer-core'

/** Seconds of processor time that all processes of the page's browser take together in so many seconds. */
export async function processorTime(page: Page, seconds = 10): Promise<number> {
  const control = await page.browser().target().createCDPSession()
  const times = async () => {
    const { processInfo } = await control.send('SystemInfo.getProcessInfo')
    return new Map(processInfo.map(({ id, cpuTime }) => [id, cpuTime]))
  }
  const before = await times()
  await new Promise(done => setTimeout(done, seconds * 1000))
  const after = await times()
  await control.detach()
  // One that has ended meanwhile is missed, one that has begun counts whole.
  return [...after].reduce((sum, [id, time]) => sum + time - (before.get(id) ?? 0), 0)
}
