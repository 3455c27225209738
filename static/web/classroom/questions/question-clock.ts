import { onUnmounted, type Ref, ref, watch } from 'vue'
import { useHeld } from '../../class-window/layers/held'
import { useClass } from '../use-class'

/**
 * The seconds that the student has had for the open question. This clock and the question's own stand still while
 * something else has the student's attention.
 */
export function useQuestionClock(): Ref<number> {
  const { questions } = useClass()
  const held = useHeld()
  const seconds = ref(0)
  const counting = setInterval(() => held.value || seconds.value++, 1000)
  onUnmounted(() => clearInterval(counting))
  watch(
    () => held.value && questions.timer,
    (now, before) => {
      if (now) now.clearTimer()
      else if (before) before.startTimer()
    },
    { immediate: true },
  )
  return seconds
}
