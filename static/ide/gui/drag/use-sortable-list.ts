import { useEffect, useRef, useState } from 'react'
import { useSession } from '../session/use-session'
import type { AssetDrag } from '../store/asset-drag'
import type { DragType, Drop } from './drop'
import { arrange, isInside, placeUnder } from './landing-place'

interface SortableList {
  items: readonly unknown[]
  /** Of the list's own tiles: only these change places in it. */
  dragType: DragType
  /** Hears of every tile that is let go, also of those from other lists. */
  onDrop(drop: Drop): void
}

interface DraggedTile extends Omit<Drop, 'newIndex'> {
  pointer: { x: number; y: number }
}

function draggedTile({ dragging, needDragging, dragType, index, payload, currentOffset }: AssetDrag) {
  const isDragged = dragging && needDragging && dragType && typeof index === 'number' && currentOffset
  return isDragged ? { dragType, index, payload, pointer: currentOffset } : null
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
  const [shown, show] = useState<{ type: DragType; from: number; to: number } | null>(null)

  useEffect(() => {
    /** Where the tile would land; undefined outside the list. Measured anew each time, since the list may scroll. */
    function landing({ pointer }: DraggedTile): number | undefined {
      if (!isInside(pointer, containerRef.current!.getBoundingClientRect())) return undefined
      const inOrder = [...tiles.current].sort(
        (one, other) => Number(one.style.order) - Number(other.style.order),
      )
      const boxes = inOrder.map(tile => tile.getBoundingClientRect())
      return placeUnder(pointer, boxes)
    }

    let seen: AssetDrag | undefined
    /** The release clears the shared record before the lists hear of it. */
    let running: DraggedTile | null = null
    return store.subscribe(() => {
      const { assetDrag } = store.getState().scratchGui
      if (assetDrag === seen) return
      seen = assetDrag
      const { dragType: own, onDrop } = current.current
      const tile = draggedTile(assetDrag)
      if (tile) {
        running = tile
        const { dragType: type, index: from } = tile
        const to = (type === own ? landing(tile) : undefined) ?? from
        show(last =>
          last?.type === type && last.from === from && last.to === to ? last : { type, from, to },
        )
      } else if (running) {
        const { pointer, ...drop } = running
        const newIndex = landing(running)
        running = null
        show(null)
        // Tiles of other lists are dropped on what is under the pointer, wherever that is.
        if (drop.dragType !== own) onDrop({ ...drop, newIndex: newIndex ?? 0 })
        else if (newIndex !== undefined) onDrop({ ...drop, newIndex })
      }
    })
  }, [store])

  const places = list.items.length
  return {
    draggingType: shown?.type ?? null,
    draggingIndex: shown?.from ?? null,
    ordering: shown?.type === list.dragType ? arrange(places, shown.from, shown.to) : arrange(places, 0, 0),
    containerRef,
    onAddSortable: (tile: HTMLElement) => void tiles.current.add(tile),
    onRemoveSortable: (tile: HTMLElement) => void tiles.current.delete(tile),
  }
}
