/*
 * Drives the sound tab of the IDE as a user would: recording, editing, uploading, choosing from
 * the library, deleting, saving and reopening, then a number of failures, and last how panning
 * spreads a sound over both sides. `openIde` loads the page with hooks that note opened
 * microphones and sounds started for listening; `sounds` reads the buffers of the edited target as
 * numbers to compare. The long first test is one chain, where the steps work on the sounds that
 * former steps left.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { createMp3Encoder } from 'wasm-media-encoders'
import { encodeWav } from '#common/wav'
import type { AudioEngine } from '#ide/audio/audio-engine'
import type { IdePage } from '#ide/gui/page'
import { type Block, field, script } from '#ide/vm/test-kit/script'
import { pressInMenu } from '#test/harness/action-menu'
import { run } from '#test/harness/blocks'
import { choose, save } from '#test/harness/menu-bar'
import { click, sees } from '#test/harness/sign-in'
import { expect, type OpenOptions, picture, test } from '#test/harness/test'

/** Globals of the IDE's page, as functions inside the page see them. */
declare const store: NonNullable<IdePage['store']>
/**
 * Every track opened through the hooked `getUserMedia`, stopped ones included.
 */
declare const microphones: MediaStreamTrack[]
declare const heard: Heard[]

/** A sound that was played, with its length and how much of it came, in seconds. */
interface Heard {
  /**
   * The length of the buffer, not the time it sounded; that is `played`, missing until the sound
   * has ended or been stopped.
   */
  seconds: number
  played?: number
}

test('sounds are recorded, edited and chosen', async ({ service, open }) => {
  const { control } = service
  const token = control.sessions.start(control.areas.account.first.id)
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-sounds-'))
  const page = await openIde(open, `token=${token}`)
  const upload = async (name: string, file: Uint8Array) => {
    writeFileSync(join(folder, name), file)
    // The wait for the chooser must already run when the press opens it, so both start together.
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
  // The recording is done, so the microphone must be free although the dialog is still open.
  expect(await liveMicrophones(page)).toBe(0)
  const { x, y, width } = (await startHandle!.boundingBox())!
  await page.mouse.move(x + width / 2, y + 60)
  await page.mouse.down()
  // Drags the start to the right and far above the handle, so the drag must hold on when the
  // pointer leaves it.
  await page.mouse.move(x + 100, y - 200, { steps: 4 })
  await page.mouse.up()
  const text = await page.$eval('[role=dialog]', dialog => (dialog as HTMLElement).innerText)
  // Takes the seconds behind `00:` from both labels, the start and the end of the cut.
  const [from, to] = [...text.matchAll(/剪辑: 00:(\S+)/g)].map(([, seconds]) => Number(seconds))
  await page.locator('[aria-label=播放]').click()
  await page.locator('[aria-label=停止]').wait()
  await picture(page, 'sounds-recorded')
  // The play button comes back when playing is over; before that `played` could be missing.
  await page.locator('[role=dialog] [aria-label=播放]').wait()
  expect((await lastHeard(page)).played).toBeGreaterThan(to! - from! - 0.05)
  await click(page, '保存', '[role=dialog] button')
  await selects(page, '录音1')
  const [recorded] = await sounds(page)
  expect(recorded!.seconds).toBeCloseTo(to! - from!, 1)

  // Every edit is heard, and can be taken back.
  await page.locator('button[title=编辑]').click()
  // Four semitones, about 1.26: a sound of 1.5 seconds lasts 1.19 when faster, and slowing that
  // down brings the 1.5 back.
  const speed = 2 ** (1 / 3)
  let before = recorded!
  // Each row gives a button, the length it must lead to and the bounds for the new loudness
  // divided by the old. The quieter effect makes the sound 0.75 times as loud, the louder one 1.25
  // times.
  for (const [name, length, least, most] of [
    ['加快', (seconds: number) => seconds / speed, 0.95, 1.05],
    ['减慢', (seconds: number) => seconds * speed, 0.95, 1.05],
    ['小声', (seconds: number) => seconds, 0.749, 0.751],
    ['大声', (seconds: number) => seconds, 1.249, 1.251],
    ['机器人', (seconds: number) => seconds, 0.4, 1.5],
  ] as const) {
    const changed = await edit(page, name)
    expect(changed.seconds, name).toBeCloseTo(length(before.seconds), 3)
    expect(changed.samples, name).not.toBe(before.samples)
    expect(changed.loudness / before.loudness, name).toBeGreaterThan(least)
    expect(changed.loudness / before.loudness, name).toBeLessThan(most)
    expect((await lastHeard(page)).seconds, name).toBeCloseTo(changed.seconds, 3)
    // Effects pile up: each row is measured against the result of the one before.
    before = changed
  }
  const echoed = await edit(page, '回声')
  // The echo needs room to fade, which makes the sound 0.75 seconds longer.
  expect(echoed.seconds).toBeCloseTo(before.seconds + 0.75, 3)
  // Equal in each figure, `samples` included, so undoing has to bring back the very same values.
  expect(await edit(page, '撤销')).toEqual(before)
  expect(await edit(page, '重做')).toEqual(echoed)
  await picture(page, 'sounds-editor')
  // Pressed twice, it cuts nothing off yet.
  await button(page, '剪辑').click({ count: 2 })
  await sees(page, '开始剪辑')
  await picture(page, 'sounds-trimming')
  const cut = await edit(page, '保存剪辑')
  // With the handles left alone the cut keeps nine tenths: 2 seconds become 1.8.
  expect(cut.seconds).toBeCloseTo(0.9 * echoed.seconds, 3)
  const reversed = await edit(page, '倒放')
  expect(reversed.samples).not.toBe(cut.samples)
  expect(await edit(page, '倒放')).toEqual(cut)
  // Pressed twice at once, an effect comes twice.
  await page.$$eval('[role=dialog] button', all => {
    const faster = all.find(({ innerText }) => innerText.trim() === '加快')!
    // Both clicks fall into one task of the page, so nothing can wait for the first effect in
    // between.
    faster.click()
    faster.click()
  })
  const seconds = async () => (await sounds(page))[0]!.seconds
  await expect.poll(seconds).toBeCloseTo(cut.seconds / speed ** 2, 3)
  await edit(page, '撤销')
  expect(await edit(page, '撤销')).toEqual(cut)
  // So loud that it is held to full scale.
  for (let time = 0; time < 6; time++) await edit(page, '大声')
  const loud = (await sounds(page))[0]!
  // Closed and opened again at once, the editor has the effect as soon as it has come.
  await page.evaluate(() => {
    const pressed = (text: string) => {
      const buttons = [...document.querySelectorAll('button')]
      // `findLast` takes the button furthest down in the document, which is the topmost dialog's
      // when several carry the same text.
      buttons.findLast(button => button.innerText.trim() === text)!.click()
    }
    for (const text of ['加快', '关闭', '编辑']) pressed(text)
  })
  await expect.poll(seconds).toBeCloseTo(cut.seconds / speed, 3)
  expect(await edit(page, '撤销')).toEqual(loud)
  // Three clicks select the old name, so that typing replaces it.
  await page.click('[role=dialog] input', { count: 3 })
  await page.keyboard.type('小狗叫')
  await press(page, '关闭')
  await selects(page, '小狗叫')
  const menu = `flyout.getBlocksByType('sound_sounds_menu')[0].getField('SOUND_MENU').getOptions(false)`
  expect(await run(page, `return ${menu}.map(([text]) => text)`)).toContain('小狗叫')

  // Files keep their first ten seconds. Large ones are asked about, and damaged ones are refused.
  await upload('雨声.wav', stereo(12.5))
  await selects(page, '雨声')
  await page.waitForFunction(() => document.body.innerText.includes('10.00 秒'))
  // Cut from 12.5 to 10 seconds, and its two channels made one.
  expect((await sounds(page))[1]).toMatchObject({ seconds: 10, channels: 1 })
  await upload('长歌.mp3', await song(1_500_000))
  await sees(page, '素材文件太大，确定压缩素材后再使用？')
  await click(page, '确认')
  await selects(page, '长歌')
  // A hundred zero bytes have no header that a decoder could read.
  await upload('坏了.wav', new Uint8Array(100))
  await sees(page, '音频文件异常，请更换音频文件')
  await click(page, '确定')
  expect((await sounds(page)).map(({ name }) => name)).toEqual(['小狗叫', '雨声', '长歌'])

  // In the library one sound is heard at a time.
  control.areas.assets.put('long.wav', stereo(60))
  const long = { title: '一分钟', type: 'AUDIO', material_url: 'long.wav' }
  control.areas.materials.addTag('audios', '很长', [long])
  await add(page, '从素材库选声音')
  await press(page, '一分钟')
  await expect.poll(async () => (await lastHeard(page)).seconds).toBe(60)
  await press(page, '铃声')
  await press(page, '闹钟')
  await expect.poll(async () => (await lastHeard(page)).seconds).toBeLessThan(2)
  // `played` exists only once a sound has ended. Thus the one before the last is over, and well
  // before a minute.
  expect((await page.evaluate(() => heard.at(-2)!)).played).toBeLessThan(59)
  await picture(page, 'sounds-library')
  await press(page, '确定')
  await selects(page, '闹钟')

  // A program waits as long as the edited sound lasts now.
  const blocks: Block[] = [
    ['event_whenflagclicked'],
    ['sound_playuntildone', { SOUND_MENU: ['sound_sounds_menu', { SOUND_MENU: field('小狗叫') }] }],
  ]
  const took = await page.evaluate(
    async xml => {
      const vm = store.getState().scratchGui.vm!
      vm.blockListener({ type: 'create', blockId: 'program', xml })
      vm.greenFlag()
      const begin = performance.now()
      // The thread of the flag script has this id on top and is gone once the sound block has
      // finished waiting.
      while (vm.runtime.threads.some(({ topBlock }) => topBlock === 'program'))
        await new Promise(requestAnimationFrame)
      vm.stopAll()
      return (performance.now() - begin) / 1000
    },
    script(blocks, 'program'),
  )
  // The first sound still has the length of `cut`: the speed changes after it were undone, and
  // louder does not change the length.
  expect(took).toBeGreaterThan(cut.seconds - 0.05)
  expect(took).toBeLessThan(cut.seconds + 1)

  // A deleted sound comes back, and can be heard.
  await page.locator('::-p-xpath(//button[contains(., "小狗叫")])').click()
  await selects(page, '小狗叫')
  await page.locator('::-p-xpath(//div[button[contains(., "小狗叫")]]/button[@aria-label="删除"])').click()
  await selects(page, '雨声')
  await choose(page.mainFrame(), '编辑', '恢复删除的声音')
  await page
    .locator('::-p-xpath(//div[button[contains(., "小狗叫")]]//button[@title="播放"])')
    .click({ count: 2 })
  await page.waitForSelector('button[title=停止]')
  // The restored sound must have its edited buffer, not merely its name.
  await expect.poll(async () => (await lastHeard(page)).seconds).toBeCloseTo(cut.seconds, 3)
  await picture(page, 'sounds-tab')

  // Opened again, the work has the same sounds.
  const kept = await sounds(page)
  // A restored sound goes to the end of the list, behind those that stayed.
  expect(kept.map(({ name }) => name)).toEqual(['雨声', '长歌', '闹钟', '小狗叫'])
  await save(page.mainFrame())
  const again = await openIde(open, `projectId=${control.areas.works.works.at(-1)!.scratch_url}`)
  // Compares samples too, so saving and loading must lose nothing.
  expect(await sounds(again)).toEqual(kept)
  rmSync(folder, { recursive: true })
})

test('what fails while sounds are made is told, and can be tried again', async ({ service, open }) => {
  const { control } = service
  const page = await openIde(open, '', { errorsExpected: true })
  await click(page, '声音', '[role=tab]')

  // A refused microphone.
  await page.evaluate(() => {
    // This is the function that `watchDevices` put there. It is restored before the error is
    // thrown, so only one request is refused and later tracks are still noted.
    const { getUserMedia } = navigator.mediaDevices
    navigator.mediaDevices.getUserMedia = async () => {
      navigator.mediaDevices.getUserMedia = getUserMedia
      throw new DOMException('', 'NotAllowedError')
    }
  })
  await add(page, '录制')
  await sees(page, '无法录音，请检查麦克风')
  await click(page, '确定')
  await sees(page, '需要开启麦克风权限')
  await picture(page, 'sounds-refused')
  await page.locator('[role=dialog] [aria-label=关闭]').click()

  // A save that fails keeps the recording. Closed in the middle of another one, the dialog lets go of the microphone.
  const record = async () => {
    await add(page, '录制')
    await page.locator('[aria-label=开始录音]').click()
    await page.waitForSelector('[role=dialog] polygon')
  }
  await record()
  // Unplugged in the middle, the microphone leaves what it has heard.
  await page.evaluate(() => microphones.at(-1)!.dispatchEvent(new Event('ended')))
  await sees(page, '无法录音，请检查麦克风')
  await click(page, '确定')
  await page.locator('[aria-label=停止录音]').click()
  await page.evaluate(() => {
    const vm = store.getState().scratchGui.vm!
    // Fails once and puts the real method back, so the second press on save can succeed.
    const { addSound } = vm
    vm.addSound = async () => {
      vm.addSound = addSound
      throw new Error('This is a test')
    }
  })
  await click(page, '保存', '[role=dialog] button')
  await sees(page, '保存失败，请重试')
  await click(page, '确定')
  await click(page, '保存', '[role=dialog] button')
  await selects(page, '录音1')
  await record()
  await page.locator('[role=dialog] [aria-label=关闭]').click()
  await expect.poll(() => liveMicrophones(page)).toBe(0)

  // Without its menu the library says so, and notes it.
  const noMenu = control.disturb('materials:menu', { status: 500 })
  // Not awaited yet: the tracker has to be replaced before the library asks for its menu, and the
  // promise settles only when the note comes.
  const noted = page.evaluate(
    () =>
      new Promise<unknown>(done => {
        const tracker = (globalThis as unknown as IdePage).tracker!
        tracker.warn = record => record.event_id === 'network_exception' && done(record)
      }),
  )
  await add(page, '从素材库选声音')
  expect(await noted).toMatchObject({ tags: ['ide', 'exception'], message: 'getMaterialsMenu exception' })
  noMenu()
  await click(page, '加载失败，点击重试')
  await sees(page, '小狗汪汪')
  await click(page, '返回')

  // What comes when another sound has been pressed is not heard any more.
  const { length: earlier } = await page.evaluate(() => heard)
  // Holds the first file alone: the one pressed next arrives and plays before it.
  const come = control.disturb('/assets/', { delay: Infinity, times: 1 })
  await add(page, '从素材库选声音')
  await press(page, '小猫喵喵')
  await press(page, '小狗汪汪')
  // Lengths to one decimal tell the sounds apart: 0.6 is the dog, 1.4 the cow. The cat's must not
  // turn up between them.
  const news = () =>
    page.evaluate(count => heard.slice(count).map(({ seconds }) => seconds.toFixed(1)), earlier)
  await expect.poll(news).toEqual(['0.6'])
  // Waits for the held file to have really arrived; the next press then shows that it was not
  // played.
  await Promise.all([page.waitForResponse(reply => reply.url().includes('/assets/')), come()])
  await press(page, '奶牛哞哞')
  await expect.poll(news).toEqual(['0.6', '1.4'])

  // A sound of the library whose file does not come is in the list, and cannot be edited.
  const noFile = control.disturb('/assets/', { status: 500 })
  await press(page, '小鸟叽叽')
  await press(page, '确定')
  await sees(page, '素材加载失败，请检查网络')
  await click(page, '确定')
  // The service works again, but the sound was added without its data and stays at 0.00 seconds.
  noFile()
  await selects(page, '小鸟叽叽')
  await sees(page, '0.00 秒')
  await page.locator('::-p-xpath(//div[button[contains(., "小鸟叽叽")]]//button[@title="编辑"])').click()
  await sees(page, '音频文件异常，请更换音频文件')
  await picture(page, 'sounds-missing')
})

test('a sound that moves to one side gets louder on neither', async ({ open }) => {
  const page = await openIde(open, '')
  const peaks = await page.evaluate(async () => {
    const engine = store.getState().scratchGui.vm!.runtime.audioEngine as AudioEngine
    const { output } = engine
    const { context } = output
    // Gives each side an analyser of its own, to measure left and right apart.
    const splitter = new ChannelSplitterNode(context, { numberOfOutputs: 2 })
    const sides = [0, 1].map(() => new AnalyserNode(context))
    output.connect(splitter)
    for (const [index, side] of sides.entries()) splitter.connect(side, index)
    const buffer = new AudioBuffer({ length: 48_000, sampleRate: 48_000 })
    buffer.copyToChannel(
      Float32Array.from({ length: 48_000 }, (_, index) => 0.8 * Math.sin(index / 10)),
      0,
    )
    // At 48,000 samples a second this window spans 43 ms, so the 100 ms waited below fill it more
    // than twice.
    const moment = new Float32Array(2048)
    const peakOf = (side: AnalyserNode) => {
      side.getFloatTimeDomainData(moment)
      return moment.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0)
    }
    const found: number[][] = []
    for (const pan of [0, 50, 100, -100]) {
      const source = new AudioBufferSourceNode(context, { buffer, loop: true })
      const playing = engine.outputOf({ volume: 100, soundEffects: { pitch: 0, pan } }).play(source)
      while (Math.max(...sides.map(peakOf)) < 0.5) await new Promise(requestAnimationFrame)
      // The whole moment is of this sound.
      await new Promise(done => setTimeout(done, 100))
      found.push(sides.map(side => Math.round(10 * peakOf(side)) / 10))
      playing.stop()
      await playing.ended
      // Both sides must be silent first, or the rest of this sound would pass for the next one.
      while (Math.max(...sides.map(peakOf)) > 0) await new Promise(requestAnimationFrame)
    }
    return found
  })
  expect(peaks).toEqual([
    [0.8, 0.8],
    [0.3, 0.8],
    [0, 0.8],
    [0.8, 0],
  ])
})

/** The IDE, whose page keeps the microphones that it opened, and what was heard. */
async function openIde(
  open: (path: string, options: OpenOptions) => Promise<Page>,
  query: string,
  options: OpenOptions = {},
): Promise<Page> {
  // A `before` among the options takes the place of `watchDevices`.
  const page = await open(`static/ide/index.html?${query}`, { before: watchDevices, ...options })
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
      // Contexts that only compute, such as an `OfflineAudioContext`, are left out, since nobody
      // hears them.
      if (!(this.context instanceof AudioContext)) return
      const begin = performance.now()
      const entry: Heard = { seconds: this.buffer!.duration }
      played.push(entry)
      // Comes also after `stop()`, so a sound that is cut off gets its time too.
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
  await pressInMenu(page, '::-p-xpath((//button[@aria-label="从素材库选声音"])[last()])', entry)
}

/** The topmost button with this text or label. */
const button = (page: Page, text: string) =>
  page.locator(
    `::-p-xpath((//*[@role="dialog"]//button[normalize-space()="${text}" or @aria-label="${text}"])[last()])`,
  )
const press = (page: Page, text: string) => button(page, text).click()

/** Presses a button of the sound editor and answers what has become of the first sound. */
async function edit(page: Page, button: string) {
  // A handle to the buffer object itself. The wait below compares identity, so it ends when the
  // effect has put another buffer in its place, even one with equal samples; it looks at the first
  // sound only.
  const before = await page.evaluateHandle(() => store.getState().scratchGui.vm!.getSoundBuffer(0))
  await press(page, button)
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
      // From this comes the root mean square, which grows in step with the samples: each times
      // 0.75 gives 0.75 times the loudness.
      const power = samples.reduce((sum, sample) => sum + sample * sample, 0)
      return {
        name,
        seconds: buffer.duration,
        channels: buffer.numberOfChannels,
        loudness: Math.sqrt(power / samples.length),
        // Differs for other samples, and for the same ones in another order.
        samples: samples.reduce((sum, sample, index) => sum + sample * index, 0),
      }
    })
  })

async function selects(page: Page, name: string): Promise<void> {
  await page.locator(`::-p-xpath(//button[@aria-pressed="true"][contains(., "${name}")])`).wait()
}

/** A WAV file of two channels. */
function stereo(seconds: number): Uint8Array {
  const rate = 8000
  const both = Float32Array.from({ length: 2 * seconds * rate }, (_, index) => 0.3 * Math.sin(index / 20))
  const file = encodeWav(both, rate)
  const header = new DataView(file.buffer)
  // Declares two channels, 32,000 bytes a second and 4 bytes a frame. The samples stay as they are
  // and are read in pairs: 200,000 of them last 12.5 seconds.
  header.setUint16(22, 2, true)
  header.setUint32(28, rate * 4, true)
  header.setUint16(32, 4, true)
  return file
}

/** An MP3 file of at least this size. */
async function song(size: number): Promise<Uint8Array> {
  const encoder = await createMp3Encoder()
  encoder.configure({ sampleRate: 44_100, channels: 1, bitrate: 320 })
  const second = Float32Array.from({ length: 44_100 }, (_, index) => 0.3 * Math.sin(index / 20))
  const part = Buffer.from(encoder.encode([second]))
  // One encoded second is repeated. At 320 kbit/s it has nearly 40,000 bytes, so 1,500,000 take
  // about forty parts.
  return Buffer.concat(Array.from({ length: Math.ceil(size / part.length) }, () => part))
}
