import { onBeforeUnmount } from 'vue'
import { cancelAudio, playAudio } from '#common/sounds'

// The prompts of all steps share one player.
let turn = 0

/** What the fox says in a step. It falls silent with the step. */
export function useVoice() {
  function hush(): void {
    turn++
    cancelAudio()
  }
  onBeforeUnmount(hush)
  return {
    /** Answers at the clip's end whether it was heard out: no other one has taken its place. */
    async say(clip: string): Promise<boolean> {
      const own = ++turn
      // A clip that can't be played must not hold the child up.
      await playAudio(clip).catch(() => {})
      return own === turn
    },
    hush,
  }
}
