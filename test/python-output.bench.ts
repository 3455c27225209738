/*
 * Compares what a page has to do, and how long it takes to stop a program, for three Python
 * programs run one after the other in the same window. Each run waits for the first output, lets
 * the program go on for a fixed time and then presses the stop button with a real mouse click. The
 * two durations from each run become the figures whose ratios the benchmark reports.
 */
import type { Page } from 'puppeteer-core'
import { startCreating } from './harness/home'
import { pythonWindow, write } from './harness/python'
import { home, type Note, ratios, withApp } from './harness/waits'

/** Milliseconds in which a program prints. */
const printing = 2000

const programs = {
  chinese: 'while True: print("我爱编程" * 10)',
  latin: 'while True: print("I love Python, " * 3)',
  silent: 'import time\nprint("?")\ntime.sleep(60)',
}

const figures = [
  ['what the page does while a program prints Chinese without end', 'the same with Latin letters', 1.5],
  ['"暂停" while a program prints Chinese without end', 'the same while it is silent', 3],
] as const

/** A program that prints without end leaves the page time for the child. */
export default () =>
  withApp(async app => {
    await startCreating(await home(app), 'Python')
    const page = await pythonWindow(app)
    return ratios(figures, note => measure(page, note), 5)
  })

async function measure(page: Page, note: Note<typeof figures>): Promise<void> {
  // The Chinese run supplies both numbers. Of the Latin run only the busy time counts, and of the
  // silent one only the pause.
  const [[busy, pause], [latin], [, silent]] = [
    await runs(page, programs.chinese),
    await runs(page, programs.latin),
    await runs(page, programs.silent),
  ]
  note(figures[0][0], busy)
  note(figures[0][1], latin)
  note(figures[1][0], pause)
  note(figures[1][1], silent)
}

/** Milliseconds that the page is busy with the program's output, and until it shows that the program has been stopped. */
async function runs(page: Page, program: string): Promise<[busy: number, pause: number]> {
  await write(page, program)
  await page.locator('.start:not(.stop)').click()
  await page.waitForFunction(() => document.querySelector('.output')?.textContent?.trim())
  const before = await page.metrics()
  await new Promise(done => setTimeout(done, printing))
  const after = await page.metrics()
  const { x, y, width, height } = (await (await page.waitForSelector('.stop'))!.boundingBox())!
  await page.evaluate(() => {
    document.querySelector('.stop')!.addEventListener('pointerdown', event => {
      // An event's time stamp counts from timeOrigin, so the sum compares with Date.now(), and the
      // wait of the press behind other work is included.
      const pressed = performance.timeOrigin + event.timeStamp
      const look = () => {
        if (document.querySelector('.stop')) requestAnimationFrame(look)
        else Object.assign(globalThis, { paused: Date.now() - pressed })
      }
      look()
    })
  })
  await page.mouse.click(x + width / 2, y + height / 2)
  // Deleting the value keeps the next run in this page from reading an old one.
  const paused = await page.waitForFunction(() => {
    const state = globalThis as { paused?: number }
    const { paused } = state
    delete state.paused
    return paused
  })
  // TaskDuration is in seconds: a growth of 0.5 becomes 500.
  return [(after.TaskDuration! - before.TaskDuration!) * 1000, (await paused.jsonValue()) as number]
}
