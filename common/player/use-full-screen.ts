/*
 * Keeps a flag that says whether the player fills the screen. Entering and leaving set it
 * themselves, while the document's event can only clear it, as when the system ends full screen.
 */
import { onBeforeUnmount, onMounted, type Ref, ref } from 'vue'
import { cancelFullScreen, checkFull, fullscreen } from '#common/full-screen'

/** Lets a part of the page fill the screen. The system's own key ends it too. */
export function useFullScreen() {
  const screenStatus: Ref<boolean> = ref(false)
  const changed = () => {
    screenStatus.value &&= checkFull()
  }
  onMounted(() => document.addEventListener('fullscreenchange', changed))
  onBeforeUnmount(() => {
    document.removeEventListener('fullscreenchange', changed)
    // A player that goes away while it fills the screen would else leave the page in full screen.
    if (screenStatus.value) leave()
  })

  async function enter() {
    await fullscreen()
    screenStatus.value = true
  }
  async function leave() {
    screenStatus.value = false
    await cancelFullScreen()
  }
  return {
    screenStatus,
    fullscreen: enter,
    cancelFullScreen: leave,
    switchScreen: () => (screenStatus.value ? leave() : enter()),
  }
}
