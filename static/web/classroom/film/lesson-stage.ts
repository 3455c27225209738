import { type Component, shallowReactive } from 'vue'

/** What the lesson's video shows of itself: film, question, explanation. Each is a layer of its own. */
export const lessonStage = shallowReactive({
  /** The film can be seen. */
  film: false,
  /** It stands where the student practises beside it. */
  practice: false,
  /** Announces a question or task, in these words. */
  prompt: '',
  /** The panel of the open question. */
  question: undefined as Component | undefined,
  /** Address of the film that explains an answer. */
  explanation: '',
  /** That film fills the screen. */
  full: false,
  /** Step of the guide that explains a practice, from 0. */
  guide: undefined as number | undefined,
})

export function clearStage(): void {
  Object.assign(lessonStage, {
    film: false,
    practice: false,
    prompt: '',
    question: undefined,
    explanation: '',
    full: false,
    guide: undefined,
  })
}
