import type { Page } from 'puppeteer-core'

/** What the browser notes of its threads, with times in microseconds. */
interface Noted {
  name: string
  pid: number
  tid: number
  ts: number
  /** Unset for what had not ended yet; so is the next one. */
  dur?: number
  /** What it took of the processor. */
  tdur?: number
  args: { name?: string; data?: { url?: string } }
}

/** What lies between the coming of two documents, by their addresses. */
export type Between = readonly [first: string, next: string]

/**
 * How long a page of the browser stood still at most while the work was done, in milliseconds: by the clock, and without
 * the time in which other programs had the processor, or the page waited for another process. The pages themselves
 * notice only what takes more than 50.
 */
export async function longestFreeze(
  page: Page,
  work: () => Promise<unknown>,
  between?: Between,
): Promise<{ whole: number; own: number }> {
  const control = await page.browser().target().createCDPSession()
  const noted: Noted[] = []
  control.on('Tracing.dataCollected', ({ value }) => void noted.push(...(value as Noted[])))
  const ended = new Promise(done => control.once('Tracing.tracingComplete', done))
  await control.send('Tracing.start', {
    traceConfig: {
      includedCategories: ['disabled-by-default-devtools.timeline', 'devtools.timeline'],
      excludedCategories: ['*'],
    },
  })
  await work()
  await control.send('Tracing.end')
  await ended
  await control.detach()

  const came = (address: string) =>
    noted.find(({ name, args }) => name === 'CommitLoad' && args.data?.url?.includes(address))!.ts
  const [from, to] = between ? between.map(came) : [0, Number.POSITIVE_INFINITY]
  const threadOf = ({ pid, tid }: Noted) => `${pid} ${tid}`
  const ofPages = noted.filter(({ name, args }) => name === 'thread_name' && args.name === 'CrRendererMain')
  const pages = new Set(ofPages.map(threadOf))
  const tasks = noted.filter(
    one => one.name === 'RunTask' && pages.has(threadOf(one)) && one.ts >= from! && one.ts < to!,
  )
  const longest = (time: 'dur' | 'tdur') => Math.max(...tasks.map(task => task[time] ?? 0)) / 1000
  return { whole: longest('dur'), own: longest('tdur') }
}
