import { type Ref, watch } from 'vue'
import { useHeld } from '../../class-window/layers/held'
import { useSecondsFree } from '../../class-window/questions/seconds-free'
import { useClass } from '../use-class'

/**
 * The seconds that the student has had for the open question. This clock and the question's own stand still while
 * something else has the student's attention.
 */
export function useQuestionClock(): Ref<number> {
  const { questions } = useClass()
  const held = useHeld()
  const seconds = useSecondsFree()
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
