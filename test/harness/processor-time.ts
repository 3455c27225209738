import type { Page } from 'puppeteer-core'

/**
 * Tells how many seconds of processor time all processes of the page's browser take together in so many seconds. Ask for
 * it once, before the page rests: a debugger that comes or goes has it painted anew.
 */
export async function processorMeter(page: Page): Promise<(seconds: number) => Promise<number>> {
  const control = await page.browser().target().createCDPSession()
  const times = async () => {
    const { processInfo } = await control.send('SystemInfo.getProcessInfo')
    return new Map(processInfo.map(({ id, cpuTime }) => [id, cpuTime]))
  }
  return async seconds => {
    const before = await times()
    await new Promise(done => setTimeout(done, seconds * 1000))
    const after = await times()
    // One that has ended meanwhile is missed, one that has begun counts whole.
    return [...after].reduce((sum, [id, time]) => sum + time - (before.get(id) ?? 0), 0)
  }
}
