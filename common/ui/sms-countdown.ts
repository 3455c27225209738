import { onScopeDispose, type Ref, ref } from 'vue'

export interface Countdown {
  /** Seconds left; the full count while nothing runs. */
  left: Ref<number>
  running: Ref<boolean>
  start(): void
  stop(): void
}

/** Counts the seconds until a student may ask for another SMS code. Ends with the component that uses it. */
export function useCountdown(seconds = 60): Countdown {
  const left = ref(seconds)
  const running = ref(false)
  let timer: ReturnType<typeof setInterval> | undefined
  const stop = () => {
    clearInterval(timer)
    running.value = false
    left.value = seconds
  }
  const start = () => {
    stop()
    running.value = true
    timer = setInterval(() => {
      left.value -= 1
      if (left.value <= 0) stop()
    }, 1000)
  }
  onScopeDispose(stop)
  return { left, running, start, stop }
}
