import type { Frame, Page } from 'puppeteer-core'
import { run } from './blocks'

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

/** Waits until nothing of that plays. */
export const isQuiet = (page: Page) => page.waitForFunction(() => sounding().length === 0, { polling: 20 })

/** What has played together since the page was opened. */
export const heardTogether = (page: Page) => page.evaluate(() => together)

/** Whether the programs of an IDE can be heard. */
export const hearsPrograms = (ide: Frame) =>
  run<boolean>(
    ide,
    `const { output } = vm.runtime.audioEngine
    if (!globalThis.ear) output.connect((globalThis.ear = output.context.createAnalyser()))
    const wave = new Float32Array(2048)
    ear.getFloatTimeDomainData(wave)
    return wave.some(level => Math.abs(level) > 0.001)`,
  )
