import { type Ref, ref } from 'vue'
import { publicFiles } from '../deployment'
import { relayed } from '../relay'
import { after, useAttempts } from './attempt'
import { type CpuInfo, cpuInfo, type ProcessorReading, unknownCpu } from './processor'
import film from './test-film.mp4'

const playedFor = 15_000

interface FilmStep {
  player: () => HTMLVideoElement
  /** Nothing where the computer can't be asked. */
  readProcessors: () => Promise<ProcessorReading | undefined>
  /** No film plays: whether the student wants another try. */
  askRetry: () => Promise<boolean>
  /** The student goes on without having seen the film. */
  skipped: () => void
}

/** A step that plays the test film for 15 s, and then asks how it was. */
export function useFilmRun({ player, readProcessors, askRetry, skipped }: FilmStep): {
  /** The film has been played for long enough. */
  played: Ref<boolean>
  /** What the processors did during the last whole run. */
  cpuInfo: () => CpuInfo
  play: () => Promise<void>
  end: () => void
} {
  const played = ref(false)
  const { begin, end } = useAttempts()
  let last = unknownCpu

  async function play(): Promise<void> {
    const signal = begin()
    played.value = false
    try {
      last = await runFilm(player(), readProcessors, signal)
      played.value = true
    } catch {
      if (signal.aborted) return
      const again = await askRetry()
      if (signal.aborted) return
      if (again) void play()
      else skipped()
    }
  }
  return { played, cpuInfo: () => last, play, end }
}

/** Fails when no film plays, or when the signal ends. */
async function runFilm(
  player: HTMLVideoElement,
  readProcessors: FilmStep['readProcessors'],
  signal: AbortSignal,
): Promise<CpuInfo> {
  signal.addEventListener('abort', () => player.pause())
  const start = await readProcessors().catch(() => undefined)
  await playFirst(player, [film, relayed(`${publicFiles().storage}/misc/device_info_test.mp4`)], signal)
  await new Promise<void>(done => {
    after(signal, playedFor, done)
    signal.addEventListener('abort', () => done())
  })
  signal.throwIfAborted()
  player.pause()
  const end = await readProcessors().catch(() => undefined)
  signal.throwIfAborted()
  return start && end ? cpuInfo(start, end) : unknownCpu
}

async function playFirst(player: HTMLVideoElement, films: string[], signal: AbortSignal): Promise<void> {
  let failure: unknown = new Error('No film')
  for (const film of films) {
    signal.throwIfAborted()
    player.src = film
    try {
      await player.play()
      return
    } catch (error) {
      failure = error
    }
  }
  throw failure
}
