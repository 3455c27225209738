import { onUnmounted, type Ref, ref } from 'vue'
import { useHeld } from '../layers/held'

/** Seconds since the question has come; they stand still while something else has the student's attention. */
export function useSecondsFree(): Ref<number> {
  const held = useHeld()
  const seconds = ref(0)
  const counting = setInterval(() => held.value || seconds.value++, 1000)
  onUnmounted(() => clearInterval(counting))
  return seconds
}
