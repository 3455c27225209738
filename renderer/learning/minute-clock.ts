import { onUnmounted, type Ref, ref } from 'vue'
import { now } from '#common/clock'

/**
 * The time that a page judges its lessons by: looked at again every minute, and whenever `refresh` is called.
 * `everyMinute` is called after each of the former.
 */
export function useMinuteClock(everyMinute?: () => void): { time: Readonly<Ref<number>>; refresh(): void } {
  const time = ref(now())
  const refresh = () => {
    time.value = now()
  }
  const timer = setInterval(() => {
    refresh()
    everyMinute?.()
  }, 60_000)
  onUnmounted(() => clearInterval(timer))
  return { time, refresh }
}
