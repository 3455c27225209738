import { onUnmounted, type Ref, ref } from 'vue'
import { now } from '#common/clock'

/** The time that a page judges its lessons by: looked at again every minute, and whenever `refresh` is called. */
export function useMinuteClock(): { time: Readonly<Ref<number>>; refresh(): void } {
  const time = ref(now())
  const refresh = () => {
    time.value = now()
  }
  const timer = setInterval(refresh, 60_000)
  onUnmounted(() => clearInterval(timer))
  return { time, refresh }
}
