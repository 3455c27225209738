import { type PointerEvent as Press, useRef } from 'react'
import { isIpad } from '../kit/device'
import { useSession } from '../session/use-session'
import { type AssetDrag, updateAssetDrag } from '../store/asset-drag'
import type { DragType } from './drop'

interface DraggedTile {
  img: string | null
  dragType: DragType
  index: number
  payload: unknown
}

/** A press that moves no further is a click. */
const slack = 3

const noDrag: Partial<AssetDrag> = {
  img: null,
  currentOffset: null,
  dragging: false,
  dragType: null,
  index: null,
}

/** Turns a press on a tile into a drag. On tablets the list scrolls under the finger instead. */
export function useTileDrag(describe: () => DraggedTile) {
  const { store } = useSession()
  const describeNow = useRef(describe)
  describeNow.current = describe
  const moved = useRef(false)

  function onPointerDown(press: Press): void {
    if (press.button !== 0 || !press.isPrimary) return
    // A finger would keep every event to the tile that it pressed first, and no other tile would be hovered.
    const pressed = press.target as Element
    if (pressed.hasPointerCapture?.(press.pointerId)) pressed.releasePointerCapture(press.pointerId)
    const untilRelease = new AbortController()

    const move = (event: PointerEvent) => {
      if (event.pointerId !== press.pointerId) return
      event.preventDefault()
      // The release went elsewhere, such as to a dialog of the system.
      if (!event.buttons) return release()
      const [x, y] = [event.clientX, event.clientY]
      if (Math.hypot(x - press.clientX, y - press.clientY) <= slack) return
      moved.current = true
      store.dispatch(
        updateAssetDrag(
          isIpad
            ? { dragging: true, needDragging: false }
            : { ...describeNow.current(), currentOffset: { x, y }, dragging: true, needDragging: true },
        ),
      )
    }
    const release = () => {
      untilRelease.abort()
      store.dispatch(updateAssetDrag(noDrag))
      // The click that ends the drag comes before the next turn.
      setTimeout(() => (moved.current = false))
    }
    const { signal } = untilRelease
    addEventListener('pointermove', move, { signal })
    addEventListener('pointerup', release, { signal })
    addEventListener('pointercancel', release, { signal })
  }

  return { onPointerDown, endsDrag: () => moved.current }
}
