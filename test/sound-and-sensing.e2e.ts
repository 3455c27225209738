/*
 * Drives the IDE inside its host page and checks what two sprites play, ask, record and measure.
 * `openIde` puts the sound files and the project into the service and hooks the microphone;
 * `ideFrame` then adds the block programs and the instruments: `said` collects the texts that are
 * drawn, `heard` measures the engine's output, `streams` keeps the opened microphones. The test
 * starts programs by button or key and reads these globals, so both helpers must have run first,
 * in this order.
 */
import type { Frame, Page } from 'puppeteer-core'
import { encodeWav } from '#common/wav'
import type { AudioEngine } from '#ide/audio/audio-engine'
import { defaultProjectDocument } from '#ide/gui/assets/default-project'
import type { IdePage } from '#ide/gui/page'
import type { ProjectDocument } from '#ide/vm/file/document'
import { type Block, field, script } from '#ide/vm/test-kit/script'
import type { Service } from '#service/core/service'
import { press } from '#test/harness/blocks'
import { ideOf } from '#test/harness/class-ide'
import { expect, picture, test } from '#test/harness/test'

/** Globals of the host page, as functions inside the page see them. */
declare const ide: IdePage & { streams: MediaStream[]; heard: Heard; said: string[] }

interface Heard {
  /** Seconds between the first and the last loud moment. */
  loud: number
  /** The level of the moment. */
  now: number
  /**
   * Sets both marks back to zero, so that `loud` measures only what follows.
   */
  clear(): void
}

const rate = 8000
/**
 * A sine of about 424 Hz: one turn takes 2π × 3, or 18.8, of the 8,000 samples a second. Its peak
 * of 0.5 lies far above the 0.01 below which the meter takes a moment for silence.
 */
const tone = (seconds: number) =>
  encodeWav(
    Float32Array.from({ length: seconds * rate }, (_, index) => 0.5 * Math.sin(index / 3)),
    rate,
  )
const sound = (name: string, assetId: string) => ({
  name,
  assetId,
  md5ext: `${assetId}.wav`,
  dataFormat: 'wav',
})
const [stage, cola] = defaultProjectDocument.targets
const sounds = [sound('铃声', 'short'), sound('长音', 'long')]
const project: ProjectDocument = {
  ...defaultProjectDocument,
  targets: [
    stage!,
    { ...cola!, blocks: {}, sounds, x: -200 },
    { ...cola!, name: '小可', blocks: {}, sounds: [], x: 200 },
  ],
}

const say = (message: string | Block): Block => ['looks_say', { MESSAGE: message }]
const join = (one: string | Block, other: string | Block): Block => [
  'operator_join',
  { STRING1: one, STRING2: other },
]
const whenPressed = (key: string): Block => ['event_whenkeypressed', { KEY_OPTION: field(key) }]
/** Plays the sound of a second and tells how long that took. */
const ring = (word: string): Block[] => [
  ['sensing_resettimer'],
  ['sound_playuntildone', { SOUND_MENU: '铃声' }],
  say(join(word, ['sensing_timer'])),
]
/**
 * Both sprites get this program on the same key, so their questions compete; the words around the
 * answer show whose it was.
 */
const ask = (question: string, before: string, after: string): Block[] => [
  whenPressed('a'),
  ['sensing_askandwait', { QUESTION: question }],
  say(join(before, join(['sensing_answer'], after))),
]
/**
 * By sprite name, under which `ideFrame` looks up the target. Each inner list is one script of its
 * own, begun by the flag, a key or the loudness.
 */
const programs: Record<string, Block[][]> = {
  可乐: [
    [['event_whenflagclicked'], ...ring('响了 ')],
    [
      whenPressed('m'),
      ['sound_setvolumeto', { VOLUME: 0 }],
      ...ring('静了 '),
      ['sound_setvolumeto', { VOLUME: 100 }],
    ],
    [whenPressed('l'), ['sound_play', { SOUND_MENU: '长音' }]],
    ask('你叫什么名字？', '我叫', ''),
    [whenPressed('s'), ['sensing_speech2text'], say(join('你说：', ['sensing_text']))],
  ],
  小可: [
    ask('你几岁？', '我', '岁'),
    [
      ['event_whengreaterthan', { WHENGREATERTHANMENU: field('LOUDNESS'), VALUE: 10 }],
      ['looks_switchcostumeto', { COSTUME: 2 }],
    ],
  ],
}

test('a program is heard, asks, understands and hears', async ({ service, open }) => {
  const page = await openIde(service, open)
  const frame = await ideFrame(page)
  const token = service.control.sessions.start(service.control.areas.account.first.id)
  await page.evaluate(token => ide.tavoIde!.setToken(token), token)
  const heard = () => page.evaluate(() => ({ ...ide.heard, now: ide.heard.now }))
  const clear = () => page.evaluate(() => ide.heard.clear())

  // A sound of a second, waited for; then the same without volume.
  await press(frame, '运行')
  const first = await says(page, /^响了 /)
  // A text such as `响了 1.02` gives 1.02 here. The block has to wait for the whole sound, with a
  // little room for the clocks.
  expect(Number(first.split(' ')[1])).toBeGreaterThan(0.95)
  // To zero decimals, which means less than half a second off.
  expect((await heard()).loud).toBeCloseTo(1, 0)
  await clear()
  await page.keyboard.press('m')
  const second = await says(page, /^静了 /)
  expect(Number(second.split(' ')[1])).toBeGreaterThan(0.95)
  // At volume 0 no level reaches the threshold and neither mark is set, although the block has
  // taken its full second.
  expect((await heard()).loud).toBe(0)
  // Meanwhile the other sprite has heard the microphone.
  await expect.poll(() => costumeOf(page, '小可')).toBe(1)

  // A stop in the middle of a long sound.
  await page.keyboard.press('l')
  await expect.poll(async () => (await heard()).now).toBeGreaterThan(0.1)
  await press(frame, '停止')
  await expect.poll(async () => (await heard()).now).toBeLessThan(0.01)
  // The sound lasts ten seconds, so less than eight shows that the stop cut it off.
  expect((await heard()).loud).toBeLessThan(8)

  // Two sprites ask at once, and each gets its own answer.
  await press(frame, '运行')
  await page.keyboard.press('a')
  for (const answer of ['小明', '8']) {
    await frame.locator('#stage-answer').wait()
    // Which sprite asks first is left open: the question decides whose reply is awaited.
    const question = await frame.$eval('label[for=stage-answer]', label => label.textContent)
    await picture(page, `sound-question-${answer}`)
    await page.keyboard.type(answer)
    await page.keyboard.press('Enter')
    await says(
      page,
      question === '你叫什么名字？' ? new RegExp(`^我叫${answer}$`) : new RegExp(`^我${answer}岁$`),
    )
  }
  await page.keyboard.press('a')
  await frame.locator('#stage-answer').wait()
  await press(frame, '停止')
  await frame.waitForFunction(() => !document.querySelector('#stage-answer'), { polling: 100 })

  // Speech becomes text.
  service.control.areas.speech.text = '我想学编程。你呢？'
  const answer = service.control.disturb('xfyun', { delay: Infinity })
  await press(frame, '运行')
  await page.keyboard.press('s')
  // The label is a pattern for the whole text, which lets a running count match, as in
  // `([3-9]|1[0-4])/15`.
  const shows = (label: string) =>
    frame.waitForFunction(
      wanted =>
        new RegExp(`^${wanted}$`).test(document.querySelector('output[data-speech]')?.textContent ?? ''),
      { polling: 50 },
      label,
    )
  await shows('点击开始')
  await picture(page, 'speech-idle')
  await frame.locator('[title=开始录音]').click()
  // Waits for the third second, since the recording must later prove longer than 2.5 seconds.
  await shows('([3-9]|1[0-4])/15')
  await picture(page, 'speech-recording')
  await frame.locator('[title=结束录音]').click()
  await shows('识别中...')
  await picture(page, 'speech-busy')
  answer()
  await shows('我想学编程。你呢？')
  await picture(page, 'speech-text')
  await frame.locator('[title=提交]').click()
  await says(page, /^你说：我想学编程。你呢？$/)
  const { audio } = service.control.received('xfyun')[0]!.body as { audio: string }
  const recording = Buffer.from(audio, 'base64')
  // In a WAV header the number of channels stands at byte 22 and the sample rate at byte 24: one
  // channel, 16,000 a second.
  expect([recording.readUInt16LE(22), recording.readUInt32LE(24)]).toEqual([1, 16_000])
  // Copies what follows the 44 bytes of header into a buffer of its own. A Node `Buffer` may be a
  // window on a larger one, whose `buffer` would hold foreign bytes too.
  const samples = new Int16Array(Uint8Array.from(recording.subarray(44)).buffer)
  expect(samples.length / 16_000).toBeGreaterThan(2.5)
  // The browser's microphone beeps for a moment in every second.
  const loudShare = samples.filter(sample => Math.abs(sample) > 3000).length / samples.length
  // Above the lower bound the beeps have arrived, below the upper one the pauses between them have
  // stayed quiet.
  expect(loudShare).toBeGreaterThan(0.01)
  expect(loudShare).toBeLessThan(0.5)

  // The service refuses, and the program goes on.
  service.control.disturb('xfyun', { status: 203, body: {}, times: 1 })
  await page.keyboard.press('s')
  await frame.locator('[title=开始录音]').click()
  // Without a sound the service would not be asked.
  await shows('([1-9]|1[0-4])/15')
  await frame.locator('[title=结束录音]').click()
  await shows('识别异常')
  await frame.locator('[title=提交]').click()
  await says(page, /^你说：$/)

  // A while after the stop nobody listens any more.
  const liveTracks = () =>
    page.evaluate(
      () =>
        ide.streams.flatMap(stream => stream.getTracks()).filter(track => track.readyState === 'live').length,
    )
  // Two recordings and the loudness block have used the microphone, yet just a single track may be
  // live.
  expect(await liveTracks()).toBe(1)
  await press(frame, '停止')
  // A block of 4,096 samples shrinks or grows with the rate: 4,096 × 16,000 / 48,000 gives 1,365
  // and 4,096 × 192,000 / 48,000 gives 16,384. The refusals show that 3,000 and 192,000 are the
  // outermost rates taken.
  expect(await page.evaluate(resample)).toEqual({
    samples: [1365, 1486, 256, 16_384],
    refusals: ['First', 'First', 'Second', 'Second', 'Unknown'],
  })
  await expect.poll(liveTracks).toBe(0)
})

/** Runs in the page: blocks of 4,096 samples at another rate, and what is refused. */
async function resample() {
  // Turns the callback into a promise: the length of the result, or of an error the first word
  // after its colon.
  const convert = (input: unknown, rate: unknown) =>
    new Promise<number | string>(done => {
      ide.resampler!(input, rate, result =>
        done('message' in result ? /: (\w+)/.exec(result.message)![1]! : result.getAudioBuffer().length),
      )
    })
  const block = (sampleRate: number) => ({ leftBuffer: new Float32Array(4096), sampleRate })
  const each = (cases: [unknown, unknown][]) =>
    Promise.all(cases.map(([input, rate]) => convert(input, rate)))
  const samples = await each([
    [block(48_000), 16_000],
    [block(44_100), 16_000],
    [block(48_000), 3000],
    [block(48_000), 192_000],
  ])
  // Refusals are logged too, which is not what this test is about.
  const page = ide as unknown as { console: Console }
  const { error } = page.console
  page.console.error = () => {}
  const refusals = await each([
    [undefined, undefined],
    [5, 16_000],
    [block(48_000), 2999],
    [block(48_000), 192_001],
    [{}, 16_000],
  ])
  page.console.error = error
  return { samples, refusals }
}

function openIde(service: Service, open: (path: string, options: object) => Promise<Page>) {
  const { assets } = service.control.areas
  assets.put('short.wav', tone(1))
  assets.put('long.wav', tone(10))
  const file = assets.put('sounds.sb3', JSON.stringify(project))
  return open(`test/pages/ide-host.html?file=${service.origin}${file}`, {
    screen: [1920, 1080],
    before: (page: Page) =>
      page.evaluateOnNewDocument(() => {
        const streams: MediaStream[] = []
        Object.assign(globalThis, { streams })
        const { mediaDevices } = navigator
        // Without its object as receiver the browser's method would throw.
        const open = mediaDevices.getUserMedia.bind(mediaDevices)
        mediaDevices.getUserMedia = async wanted => {
          const stream = await open(wanted)
          streams.push(stream)
          return stream
        }
      }),
  })
}

async function ideFrame(page: Page): Promise<Frame> {
  const frame = await ideOf(page)
  const scripts = Object.entries(programs).map(
    ([name, blocks]) => [name, blocks.map(each => script(each))] as const,
  )
  await page.evaluate(programs => {
    const vm = ide.store!.getState().scratchGui.vm!
    for (const [name, scripts] of programs) {
      // A create event adds blocks to the target being edited, so each sprite is selected before
      // its scripts come.
      vm.setEditingTarget(vm.runtime.getSpriteTargetByName(name)!.id)
      for (const xml of scripts) vm.blockListener({ type: 'create', blockId: 'program', xml })
    }
    ide.said = []
    const { renderer } = vm.runtime
    for (const name of ['createTextSkin', 'updateTextSkin'] as const) {
      const draw = renderer![name].bind(renderer) as (...args: unknown[]) => never
      renderer![name] = (...args: unknown[]) => {
        // The text is the second argument when a skin is created and the third when one is
        // updated.
        ide.said.push(args[name === 'createTextSkin' ? 1 : 2] as string)
        return draw(...args)
      }
    }
    const { output } = vm.runtime.audioEngine as AudioEngine
    const { context } = output
    const meter = context.createAnalyser()
    meter.fftSize = 512
    // A second connection beside the existing ones: the meter listens in without changing what is
    // played.
    output.connect(meter)
    const samples = new Float32Array(meter.fftSize)
    let first = 0
    let last = 0
    const level = () => {
      meter.getFloatTimeDomainData(samples)
      return Math.max(...samples)
    }
    setInterval(() => {
      if (level() < 0.01) return
      first ||= context.currentTime
      last = context.currentTime
    }, 10)
    ide.heard = {
      get loud() {
        return last - first
      },
      get now() {
        return level()
      },
      clear() {
        first = 0
        last = 0
      },
    }
  }, scripts)
  return frame
}

/**
 * Counted from 0: the second costume, chosen by `COSTUME: 2`, is answered as 1.
 */
function costumeOf(page: Page, name: string) {
  return page.evaluate(
    name => ide.store!.getState().scratchGui.vm!.runtime.getSpriteTargetByName(name)!.currentCostume,
    name,
  )
}

/** Waits until a sprite says such a text. */
async function says(page: Page, text: RegExp): Promise<string> {
  // `said` is never emptied, so a pattern that fits an earlier text is met at once. Each wait
  // needs a text not said before.
  const texts = () => page.evaluate(() => ide.said)
  await expect.poll(texts).toEqual(expect.arrayContaining([expect.stringMatching(text)]))
  return (await texts()).find(each => text.test(each))!
}
