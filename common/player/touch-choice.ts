import { type Ref, ref } from 'vue'
import { draggedSecond } from './seeking'
import { followTouch } from './touch-drag'
import { draggedLevel } from './volume'

/** What a finger on the picture is choosing. */
export type TouchChosen = { second: number; back: boolean } | { level: number }

interface TouchedPlayer {
  nowTime: Ref<number>
  volume: Ref<number>
  element(): HTMLVideoElement
  /** The furthest second that the student may go to. */
  limit(): number
  play(): void
  /** Stands still while the finger chooses, without having been stopped. */
  hold(): void
  /** Asked once a drag goes sideways; then nothing moves. */
  refusesSeeking?(): boolean
}

/** A finger that goes sideways over the picture seeks, up and down it changes the volume. */
export function useTouchChoice(player: TouchedPlayer) {
  const touch = ref<TouchChosen>()

  function touchPicture(pressed: PointerEvent): void {
    const { width, height } = (pressed.currentTarget as HTMLElement).getBoundingClientRect()
    const video = player.element()
    const from = player.nowTime.value
    let refused = false
    followTouch(pressed, {
      move({ sideways, x, y }) {
        if (!sideways) {
          const level = draggedLevel(player.volume.value, y, height)
          video.volume = level / 100
          touch.value = { level }
          return
        }
        refused ||= player.refusesSeeking?.() ?? false
        if (refused) return
        player.hold()
        const second = draggedSecond(from, x, width, player.limit())
        video.currentTime = second
        touch.value = { second, back: x < 0 }
      },
      end() {
        if (touch.value && 'level' in touch.value) player.volume.value = touch.value.level
        touch.value = undefined
        if (!refused) player.play()
      },
    })
  }

  return { touch, touchPicture }
}
