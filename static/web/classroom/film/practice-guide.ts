import { useClass } from '../use-class'
import { practiceGuideKey } from './film'

/** The chat slides in. */
const pause = 500

let timer: ReturnType<typeof setTimeout> | undefined

export function nextStep(): void {
  const { film, chat } = useClass()
  clearTimeout(timer)
  if (film.guide) {
    localStorage.setItem(practiceGuideKey, '1')
    film.guide = undefined
    return
  }
  chat.isOpen = true
  // The practice may be over by then.
  timer = setTimeout(() => film.practice && (film.guide = 1), pause)
}
