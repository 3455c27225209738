import { comesBack } from '#common/media-access'
import { type Microphone, openMicrophone } from '#common/microphone'

/** Hears how loud it is, from 0 to 100, until it is closed; -1 while that is not known. */
export interface LoudnessSource {
  read(): number
  close(): void
}

/** Milliseconds after the last question. */
const patience = 10_000

/** Listens only as long as a program asks. */
export class LoudnessMeter {
  #source: LoudnessSource | undefined
  #end: ReturnType<typeof setTimeout> | undefined

  constructor(readonly open: () => LoudnessSource) {}

  getLoudness(): number {
    clearTimeout(this.#end)
    this.#end = setTimeout(() => {
      this.#source?.close()
      this.#source = undefined
    }, patience)
    this.#source ??= this.open()
    return this.#source.read()
  }
}

/** The percentage that programs read for the power of a sound. */
export function percentOf(power: number): number {
  return Math.min(100, Math.round(100 * Math.sqrt(1.63 * power)))
}

/** Blocks that the level is taken from: a twentieth of a second. */
const blockCount = 16

/** The level of the latest blocks of samples. It falls by at most two fifths from one reading to the next. */
export class SoundLevel {
  #blocks: Float32Array[] = []
  #last = 0

  add(block: Float32Array): void {
    this.#blocks.push(block)
    if (this.#blocks.length > blockCount) this.#blocks.shift()
  }

  read(): number {
    if (this.#blocks.length === 0) return -1
    let sum = 0
    let count = 0
    for (const block of this.#blocks) {
      for (const sample of block) sum += sample * sample
      count += block.length
    }
    this.#last = Math.max(Math.sqrt(sum / count), 0.6 * this.#last)
    return percentOf(this.#last)
  }
}

/** @param tell shows the student a message; there is at most one in the page's life */
export function microphoneLoudness(
  openContext: () => AudioContext | undefined,
  tell: (message: string) => void,
): () => LoudnessSource {
  let hasTold = false
  const tellOnce = (message: string) => {
    if (!hasTold) tell(message)
    hasTold = true
  }
  return () => {
    const level = new SoundLevel()
    const ending = new AbortController()
    const { signal } = ending
    let microphone: Microphone | undefined
    let hasFailed = false

    async function listen(): Promise<void> {
      try {
        microphone = await openMicrophone(block => level.add(block), { context: openContext(), signal })
        microphone.stream.getTracks()[0]!.addEventListener('ended', listenAgain)
      } catch (error) {
        if (signal.aborted) return
        hasFailed = true
        console.warn('The microphone did not open:', error)
        await listenAgain()
      }
    }
    async function listenAgain(): Promise<void> {
      microphone?.close()
      microphone = undefined
      if (await comesBack('audio', () => !signal.aborted)) await listen()
    }

    if (navigator.mediaDevices) void listen()
    else tellOnce(unsupportedText())
    return {
      read() {
        if (hasFailed) tellOnce('当前作品需要麦克风权限，请检查麦克风权限')
        return microphone ? level.read() : -1
      },
      close: () => ending.abort(),
    }
  }
}

function unsupportedText(): string {
  return /ipad|iphone/i.test(navigator.userAgent)
    ? '该客户端暂不支持声音侦测功能，需要在“Safari浏览器“并且允许使用麦克风才能正常运行作品！'
    : '当前运行环境不支持声音侦测功能，请先检查麦克风是否正常，若仍不能正常运行，建议更换chrome浏览器体验'
}

/** What the tablet app offers for hearing how loud it is. */
export interface TabletCapture {
  /** Makes an event source of one of the app's own. */
  emitter?(source: unknown): {
    addListener(event: 'power', listener: (power: readonly number[]) => void): void
    removeListeners(): void
  }
  AudioCapture?: unknown
}

export function tabletLoudness(tablet: TabletCapture): () => LoudnessSource {
  return () => {
    let loudness = -1
    const source = tablet.emitter?.(tablet.AudioCapture)
    source?.addListener('power', ([power = 0]) => {
      loudness = percentOf(power)
    })
    return { read: () => loudness, close: () => source?.removeListeners() }
  }
}
