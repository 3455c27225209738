import type { Page } from 'puppeteer-core'

interface ClockPage {
  /** Milliseconds by which the computer's clock runs ahead. */
  ahead?: number
}

/** Runs before a page's scripts: what it looks at every minute or more often, it looks at quickly. */
function hurry(): void {
  const { now } = Date
  const every = globalThis.setInterval
  Object.assign(globalThis, {
    setInterval: (work: () => void, time = 0) => every(work, time > 60_000 ? time : Math.min(time, 300)),
  })
  Date.now = () => now() + ((globalThis as ClockPage).ahead ?? 0)
}

/** From its next document on, the clock of the page's computer can be set, and it looks at it quickly. */
export const makeQuick = (page: Page) => page.evaluateOnNewDocument(hurry)

/** Sets the clock of the page's computer so many milliseconds ahead of the real one. */
export const setClock = (page: Page, milliseconds: number) =>
  page.evaluate(time => void ((globalThis as ClockPage).ahead = time), milliseconds)

/** Runs in a page, also in one that is open already: so many milliseconds pass at once. */
export function advanceClock(milliseconds: number): void {
  const { now } = Date
  const passed = performance.now.bind(performance)
  Date.now = () => now() + milliseconds
  performance.now = () => passed() + milliseconds
}
