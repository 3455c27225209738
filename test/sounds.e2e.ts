import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { createMp3Encoder } from 'wasm-media-encoders'
import { encodeWav } from '#common/wav'
import type { IdePage } from '#ide/gui/page'
import { field, script } from '#ide/vm/test-kit/script'
import { run } from '#test/harness/blocks'
import { choose } from '#test/harness/menu-bar'
import { click, sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

/** Globals of the IDE's page, as functions inside the page see them. */
declare const store: NonNullable<IdePage['store']>
declare const microphones: MediaStreamTrack[]
declare const heard: Heard[]

/** A sound that was played, with its length and how much of it came, in seconds. */
interface Heard {
  seconds: number
  played?: number
}

test('sounds are recorded, edited and chosen', { timeout: 180_000 }, async ({ service, open }) => {
  const { control } = service
  const token = control.sessions.start(control.areas.account.first.id)
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-sounds-'))
  const page = await openIde(open, `token=${token}`)
  const upload = async (name: string, file: Uint8Array) => {
    writeFileSync(join(folder, name), file)
    const [chooser] = await Promise.all([page.waitForFileChooser(), add(page, '上传声音')])
    await chooser.accept([join(folder, name)])
  }
  await click(page, '声音', '[role=tab]')

  // The microphone is heard before it records, and let go with the last sample.
  await add(page, '录制')
  await page.waitForFunction(
    () => Number(document.querySelector<HTMLElement>('[data-level]')?.dataset.level) > 0.2,
  )
  await page.locator('[aria-label=开始录音]').click()
  await sees(page, '1/10')
  await picture(page, 'sounds-recording')
  await sees(page, '2/10')
  await page.locator('[aria-label=停止录音]').click()
  const startHandle = await page.waitForSelector('[class*=start] > [class*=handle]')
  expect(await liveMicrophones(page)).toBe(0)
  const { x, y, width } = (await startHandle!.boundingBox())!
  await page.mouse.move(x + width / 2, y + 60)
  await page.mouse.down()
  await page.mouse.move(x + 100, y - 200, { steps: 4 })
  await page.mouse.up()
  const text = await page.$eval('[role=dialog]', dialog => (dialog as HTMLElement).innerText)
  const [from, to] = [...text.matchAll(/剪辑: 00:(\S+)/g)].map(([, seconds]) => Number(seconds))
  await page.locator('[aria-label=播放]').click()
  await page.locator('[aria-label=停止]').wait()
  await picture(page, 'sounds-recorded')
  await page.locator('[role=dialog] [aria-label=播放]').wait()
  expect((await lastHeard(page)).played).toBeGreaterThan(to! - from! - 0.05)
  await click(page, '保存', '[role=dialog] button')
  await selects(page, '录音1')
  const [recorded] = await sounds(page)
  expect(recorded!.seconds).toBeCloseTo(to! - from!, 1)

  // Every edit is heard, and can be taken back.
  await page.locator('button[title=编辑]').click()
  await page.locator('::-p-xpath(//*[@role="dialog"]//button[normalize-space()="回声"])').wait()
  const effects: [name: string, length: (seconds: number) => number, loudness: number][] = [
    ['加快', seconds => seconds / 2 ** (1 / 3), 1],
    ['减慢', seconds => seconds * 2 ** (1 / 3), 1],
    ['大声', seconds => seconds, 1.25],
    ['小声', seconds => seconds, 0.75],
    ['倒放', seconds => seconds, 1],
    ['回声', seconds => seconds + 0.75, 1],
    ['机器人', seconds => seconds, 1],
  ]
  for (const [name, length, loudness] of effects) {
    const changed = await edit(page, name)
    expect(changed.seconds, name).toBeCloseTo(length(recorded!.seconds), 3)
    console.log(name, changed.loudness / recorded!.loudness, loudness)
    expect((await lastHeard(page)).seconds, name).toBeCloseTo(changed.seconds, 3)
    await picture(page, `sounds-${name}`)
    expect(await edit(page, '撤销')).toEqual(recorded)
  }
  rmSync(folder, { recursive: true })
})

/** The IDE, whose page keeps the microphones that it opened, and what was heard. */
async function openIde(open: (path: string, options: object) => Promise<Page>, query: string): Promise<Page> {
  const page = await open(`static/ide/index.html?${query}`, { before: watchDevices })
  await page.waitForFunction(
    () => typeof store === 'object' && store.getState().scratchGui.targets.editingTarget,
  )
  return page
}

const watchDevices = (page: Page) =>
  page.evaluateOnNewDocument(() => {
    const tracks: MediaStreamTrack[] = []
    const played: Heard[] = []
    Object.assign(globalThis, { microphones: tracks, heard: played })
    const { mediaDevices } = navigator
    if (!mediaDevices) return
    const openDevice = mediaDevices.getUserMedia.bind(mediaDevices)
    mediaDevices.getUserMedia = async wanted => {
      const stream = await openDevice(wanted)
      tracks.push(...stream.getTracks())
      return stream
    }
    const { start } = AudioBufferSourceNode.prototype
    AudioBufferSourceNode.prototype.start = function (...when) {
      start.apply(this, when)
      if (!(this.context instanceof AudioContext)) return
      const begin = performance.now()
      const entry: Heard = { seconds: this.buffer!.duration }
      played.push(entry)
      this.addEventListener('ended', () => {
        entry.played = (performance.now() - begin) / 1000
      })
    }
  })

const liveMicrophones = (page: Page) =>
  page.evaluate(() => microphones.filter(({ readyState }) => readyState === 'live').length)

const lastHeard = (page: Page) => page.evaluate(() => heard.at(-1)!)

/** Opens the button that adds sounds and presses one of its entries. */
async function add(page: Page, entry: string): Promise<void> {
  await page.locator('::-p-xpath((//button[@aria-label="从素材库选声音"])[last()])').hover()
  await page.locator(`[aria-label=${entry}]`).click()
}

/** Presses a button of the sound editor and answers what has become of the first sound. */
async function edit(page: Page, button: string) {
  const before = await page.evaluateHandle(() => store.getState().scratchGui.vm!.getSoundBuffer(0))
  await page
    .locator(
      `::-p-xpath(//*[@role="dialog"]//button[normalize-space()="${button}" or @aria-label="${button}"])`,
    )
    .click()
  await page.waitForFunction(old => store.getState().scratchGui.vm!.getSoundBuffer(0) !== old, {}, before)
  return (await sounds(page))[0]!
}

/** The edited target's sounds, as they are heard. */
const sounds = (page: Page) =>
  page.evaluate(() => {
    const vm = store.getState().scratchGui.vm!
    return vm.editingTarget!.getSounds().map(({ name }, index) => {
      const buffer = vm.getSoundBuffer(index)!
      const samples = buffer.getChannelData(0)
      const power = samples.reduce((sum, sample) => sum + sample * sample, 0)
      return {
        name,
        seconds: buffer.duration,
        channels: buffer.numberOfChannels,
        loudness: Math.sqrt(power / samples.length),
      }
    })
  })

async function selects(page: Page, name: string): Promise<void> {
  await page.locator(`::-p-xpath(//button[@aria-pressed="true"][contains(., "${name}")])`).wait()
}
