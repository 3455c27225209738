import { type ReactNode, useEffect, useLayoutEffect, useRef } from 'react'
import { isIpad } from '../kit/device'

// A finger drags the tile, and on tablets scrolls the list.
const touchAction = isIpad ? 'auto' : 'none'

interface SortableAssetProps {
  /** The place at which the tile shows. */
  index: number
  className?: string
  /** The tile at this place is kept in view. */
  selectedItemIndex?: number
  onAddSortable(tile: HTMLElement): void
  onRemoveSortable(tile: HTMLElement): void
  children: ReactNode
}

/** One tile's box in a sortable list. */
export function SortableAsset(props: SortableAssetProps) {
  const { index, selectedItemIndex, onAddSortable, onRemoveSortable } = props
  const box = useRef<HTMLDivElement>(null)

  useEffect(() => {
    const tile = box.current!
    onAddSortable(tile)
    return () => onRemoveSortable(tile)
  }, [])

  useLayoutEffect(() => {
    const tile = box.current!
    if (selectedItemIndex === index) tile.parentElement!.scrollTop = tile.offsetTop - tile.offsetHeight
  }, [index, selectedItemIndex])

  return (
    <div ref={box} className={props.className} style={{ order: index, touchAction }}>
      {props.children}
    </div>
  )
}
