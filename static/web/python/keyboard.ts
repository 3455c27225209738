import { nextTick, watch } from 'vue'
import { useHeld } from '../class-window/layers/held'
import { usePythonProject } from './project-store'

const takesLetters = 'input, textarea, [contenteditable]'

/** Who has the keyboard in the workspace when something else comes than the student has chosen. */
export function useKeyboard(workspace: () => HTMLElement | null): void {
  const project = usePythonProject()
  const held = useHeld()
  /** What gets the keyboard back as soon as nothing holds the workspace any more. */
  let waiting: HTMLElement | undefined

  function focused(): HTMLElement | undefined {
    const element = document.activeElement as HTMLElement
    return workspace()?.contains(element) ? element : undefined
  }

  // What the student is just typing is not meant for the project that the teacher has sent.
  watch(
    () => project.projects,
    () => {
      focused()?.blur()
      waiting = undefined
    },
    { flush: 'sync' },
  )
  watch(
    held,
    async isHeld => {
      if (isHeld) {
        waiting = focused()
        return
      }
      await nextTick()
      if (!document.activeElement?.matches(takesLetters)) waiting?.focus({ preventScroll: true })
      waiting = undefined
    },
    { flush: 'sync' },
  )
}
