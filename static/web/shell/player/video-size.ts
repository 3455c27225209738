import { onBeforeUnmount, type Ref, ref } from 'vue'

/** Heights of the player's control bar, and of the frame around the player. */
const controls = 94
const frame = 80

/** How large a lesson's video is shown, in pixels; `height` is that of picture and controls. */
function videoSize(): { width: number; height: number } {
  // A low window must still show the controls.
  const room = ((window.innerHeight - controls - frame) * 16) / 9
  return sizeOf(Math.min(document.body.clientWidth * 0.65, room))
}

/** The same for a component, also when the window changes. */
export function useVideoSize(): Ref<ReturnType<typeof videoSize>> {
  const size = ref(videoSize())
  const measure = () => (size.value = videoSize())
  addEventListener('resize', measure)
  onBeforeUnmount(() => removeEventListener('resize', measure))
  return size
}

/** In a corner, beside what the student works at. */
export const smallVideoSize = () => sizeOf(360)

const sizeOf = (width: number) => ({ width, height: (width * 9) / 16 + controls })
