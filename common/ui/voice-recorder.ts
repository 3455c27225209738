import { onUnmounted, ref } from 'vue'
import { type Mp3Recording, recordMp3 } from '../mp3'

/** Records the microphone for so many seconds at most, and never beyond the end of the component. */
export function useVoiceRecorder(limit: number, onFinished: (file: Blob, seconds: number) => void) {
  const status = ref<'idle' | 'opening' | 'recording'>('idle')
  const seconds = ref(0)
  let recording: Mp3Recording | undefined
  let timer: ReturnType<typeof setInterval> | undefined
  /** Ends a recording whose microphone is still being opened, too. */
  let ending = new AbortController()

  function end(): Mp3Recording | undefined {
    clearInterval(timer)
    status.value = 'idle'
    const ended = recording
    recording = undefined
    return ended
  }

  /** Throws away what has been recorded. */
  function cancel(): void {
    ending.abort()
    end()?.cancel()
  }

  function finish(): void {
    const ended = end()
    if (ended) onFinished(ended.stop(), seconds.value)
    else ending.abort()
  }

  /** Fails when no microphone opens, or when they are refused. */
  async function start(chosen?: string): Promise<void> {
    if (status.value !== 'idle') return
    ending = new AbortController()
    const { signal } = ending
    status.value = 'opening'
    seconds.value = 0
    try {
      const opened = await recordMp3({ signal, chosen }, () => signal.aborted || finish())
      if (signal.aborted) return
      recording = opened
    } catch (failure) {
      if (signal.aborted) return
      status.value = 'idle'
      throw failure
    }
    status.value = 'recording'
    const began = performance.now()
    timer = setInterval(() => {
      seconds.value = Math.floor((performance.now() - began) / 1000)
      if (seconds.value >= limit) finish()
    }, 200)
  }

  onUnmounted(cancel)
  return { status, seconds, start, finish, cancel }
}
