import { useEffect, useRef, useState } from 'react'
import { useSession } from '../layout/use-session'
import type { AssetDrag } from '../store/asset-drag'
import { arrange, isInside, placeUnder } from './arrange'
import type { DragType, Drop } from './drop'

interface SortableList {
  items: readonly unknown[]
  /** Of the list's own tiles: only these change places in it. */
  dragType: DragType
  /** Hears of every tile that is let go, also of those from other lists. */
  onDrop(drop: Drop): void
}

interface Arrangement {
  type: DragType
  from: number
  to: number
}

/**
 * Lets the tiles of a list make room for a dragged one. `ordering` holds the items' places in the order to show; the
 * tiles stand in `containerRef` and register their elements.
 */
export function useSortableList(list: SortableList) {
  const { store } = useSession()
  const current = useRef(list)
  current.current = list
  const containerRef = useRef<HTMLDivElement>(null)
  const tiles = useRef(new Set<HTMLElement>())
  const [arrangement, setArrangement] = useState<Arrangement | null>(null)

  useEffect(() => {
    /** Where the dragged tile would land; undefined outside the list. */
    const place = ({ currentOffset }: AssetDrag) => {
      const container = containerRef.current
      if (!currentOffset || !container || !isInside(currentOffset, container.getBoundingClientRect())) return
      // Measured anew each time: the list may have been scrolled under the pointer.
      const inOrder = [...tiles.current].sort(
        (one, other) => Number(one.style.order) - Number(other.style.order),
      )
      return inOrder.length
        ? placeUnder(
            currentOffset,
            inOrder.map(tile => tile.getBoundingClientRect()),
          )
        : 0
    }
    /** The release clears the shared record before the lists hear of it. */
    let running: AssetDrag | null = null

    return store.subscribe(() => {
      const drag = store.getState().scratchGui.assetDrag
      if (drag === running) return
      if (drag.dragging && drag.needDragging) {
        running = drag
        const { type, from, to } = arrangementOf(drag)
        setArrangement(last =>
          last?.type === type && last.from === from && last.to === to ? last : { type, from, to },
        )
      } else if (running) {
        const { dragType, index, payload } = running
        const newIndex = place(running)
        running = null
        setArrangement(null)
        const { dragType: own, onDrop } = current.current
        if (dragType === own && newIndex === undefined) return
        onDrop({ dragType: dragType as DragType, index: index!, newIndex: newIndex ?? 0, payload })
      }
    })

    function arrangementOf(drag: AssetDrag): Arrangement {
      const type = drag.dragType as DragType
      const from = drag.index!
      return { type, from, to: (type === current.current.dragType ? place(drag) : undefined) ?? from }
    }
  }, [store])

  const isSorting = arrangement?.type === list.dragType
  return {
    draggingType: arrangement?.type ?? null,
    draggingIndex: arrangement?.from ?? null,
    ordering: isSorting
      ? arrange(list.items.length, arrangement.from, arrangement.to)
      : list.items.map((_, place) => place),
    containerRef,
    onAddSortable: (tile: HTMLElement) => void tiles.current.add(tile),
    onRemoveSortable: (tile: HTMLElement) => void tiles.current.delete(tile),
  }
}
