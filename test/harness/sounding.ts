import type { Page } from 'puppeteer-core'

declare const sounding: () => string[]
declare const together: string[]

/** Runs in a page, before its scripts: what plays there, and what plays together. Short sounds may sound along. */
function listen(): void {
  const players = new Set<HTMLMediaElement>()
  for (const kind of [HTMLAudioElement, HTMLVideoElement]) {
    const { play } = kind.prototype
    kind.prototype.play = function () {
      players.add(this)
      return play.call(this)
    }
  }
  const nameOf = ({ localName, id, src }: HTMLMediaElement) =>
    localName === 'video' ? 'film' : id === 'playAudio' ? /[^/]+$/.exec(src)![0] : 'note'
  const sounding = () =>
    [...players]
      .filter(({ paused, muted, srcObject }) => !paused && !muted && !srcObject)
      .map(nameOf)
      .filter(name => !/^(reward|star|wrong|message|project-loaded)/.test(name))
  const together: string[] = []
  setInterval(() => {
    const names = sounding()
    if (names.length > 1) together.push(names.join(' and '))
  }, 20)
  Object.assign(globalThis, { sounding, together })
}

export async function listenTo(page: Page): Promise<void> {
  await page.evaluateOnNewDocument(listen)
  await page.evaluate(listen)
}

/** Waits until it plays: "film", "note", or the name of an announcement. */
export const hears = (page: Page, name: string) =>
  page.waitForFunction(wanted => sounding().some(heard => heard.startsWith(wanted)), { polling: 20 }, name)

/** What has played together since the page was opened. */
export const heardTogether = (page: Page) => page.evaluate(() => together)
