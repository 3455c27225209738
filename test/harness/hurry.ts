import type { Page } from 'puppeteer-core'

/** Runs in a page: waits, or the pauses of what is done again and again, of these milliseconds last so many from now on. */
export function hurryWaits(lengths: Record<number, number>, kind = 'setTimeout'): void {
  const wait = globalThis[kind as 'setTimeout' | 'setInterval'].bind(globalThis) as (
    ...all: unknown[]
  ) => unknown
  const waitLess = (work: unknown, time = 0, ...rest: unknown[]) => wait(work, lengths[time] ?? time, ...rest)
  Object.assign(globalThis, { [kind]: waitLess })
}

/** Runs in a page. The page's voice has this player for itself. */
function hurryVoice(): void {
  const { play } = HTMLAudioElement.prototype
  HTMLAudioElement.prototype.play = function () {
    if (this.id === 'playAudio') this.playbackRate = 3
    return play.call(this)
  }
}

/** Runs in a page. */
function doubleSpeed(): void {
  const { play } = HTMLVideoElement.prototype
  HTMLVideoElement.prototype.play = function () {
    if (!this.srcObject) this.playbackRate = 2
    return play.call(this)
  }
}

/** So long the second live classroom shows the scene that its voice speaks to. */
const scene = { 4500: 1500 }
/** It hears the microphone 21 times before a lesson. The made-up ones beep once a second. */
const hearing = { 200: 60 }

/**
 * The page's voice speaks three times as fast: lessons wait for it at every question and reward, and what shows
 * meanwhile must still be seen.
 */
export async function hurryVoices(page: Page): Promise<void> {
  await page.evaluateOnNewDocument(hurryVoice)
  await page.evaluateOnNewDocument(hurryWaits, scene)
  await page.evaluateOnNewDocument(hurryWaits, hearing, 'setInterval')
  // A window that has just opened may be on its way to another document.
  await page.evaluate(hurryVoice).catch(() => {})
  await page.evaluate(hurryWaits, scene).catch(() => {})
  await page.evaluate(hurryWaits, hearing, 'setInterval').catch(() => {})
}

/** The page's films run at double speed, for tests that only wait for their stops. */
export async function hurryFilms(page: Page): Promise<void> {
  await page.evaluateOnNewDocument(doubleSpeed)
  await page.evaluate(doubleSpeed)
}
