import { after } from './attempt'
import { type CpuInfo, cpuInfo, type ProcessorReading, unknownCpu } from './processor'

const playedFor = 15_000

/**
 * Plays the test film from its beginning and answers after 15 s what the processors have done meanwhile. Fails when none
 * of the addresses plays, or when the signal ends.
 */
export async function runFilm(
  player: HTMLVideoElement,
  {
    films,
    read,
    signal,
  }: { films: string[]; read: () => Promise<ProcessorReading | undefined>; signal: AbortSignal },
): Promise<CpuInfo> {
  signal.addEventListener('abort', () => player.pause())
  const start = await read().catch(() => undefined)
  await playFirst(player, films, signal)
  await new Promise<void>(done => {
    after(signal, playedFor, done)
    signal.addEventListener('abort', () => done())
  })
  signal.throwIfAborted()
  player.pause()
  const end = await read().catch(() => undefined)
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
