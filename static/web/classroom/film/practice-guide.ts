import { classController } from '../room/scratch-controller'
import { lessonStage } from './lesson-stage'

const key = 'practiceGuide'
/** The chat slides in. */
const pause = 500

let timer: ReturnType<typeof setTimeout> | undefined

/** Explains a practice to a student who meets the first one. */
export function startGuide(): void {
  if (localStorage.getItem(key) === null) lessonStage.guide = 0
}

export function nextStep(): void {
  if (lessonStage.guide) {
    localStorage.setItem(key, '1')
    endGuide()
    return
  }
  classController()?.setImVisible(true)
  clearTimeout(timer)
  timer = setTimeout(() => (lessonStage.guide = 1), pause)
}

export function endGuide(): void {
  clearTimeout(timer)
  lessonStage.guide = undefined
}
