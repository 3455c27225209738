import { type Ref, ref } from 'vue'
import { followPointer } from './follow-pointer'
import { draggedSecond } from './seeking'
import { draggedLevel, setLevel } from './volume'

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
          setLevel(video, level)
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

interface TouchDrag {
  /** Else up or down. */
  sideways: boolean
  /** Distances since the touch began. */
  x: number
  y: number
}

/** Way that a finger has to go before it counts as a drag. */
const threshold = 10

/**
 * Tells the drags of a finger that has just come down; a mouse drags nothing. Once a drag goes sideways it stays so. The
 * element needs `touch-action: none`, or the browser takes the drag for itself.
 */
function followTouch(
  pressed: PointerEvent,
  { move, end }: { move(drag: TouchDrag): void; end(): void },
): void {
  if (pressed.pointerType === 'mouse') return
  let sideways: boolean | undefined
  followPointer(pressed, {
    move({ clientX, clientY }) {
      const x = clientX - pressed.clientX
      const y = clientY - pressed.clientY
      if (sideways === undefined && Math.hypot(x, y) < threshold) return
      sideways ??= Math.abs(x) > Math.abs(y)
      move({ sideways, x, y })
    },
    end() {
      if (sideways !== undefined) end()
    },
  })
}
