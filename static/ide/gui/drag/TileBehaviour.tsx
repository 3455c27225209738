import type { MouseEvent, PointerEvent, ReactNode } from 'react'
import { storedPicture } from '../assets/stored-picture'
import { useSession } from '../session/use-session'
import { setHoveredSprite } from '../store/hovered-target'
import { useGui } from '../store/store'
import type { DragType } from './drop'
import { useTileDrag } from './use-tile-drag'

interface TileBehaviourProps<Id extends string | number> {
  /** A sprite's id; a costume's or sound's place. */
  id: Id
  /** The place in the list. */
  index: number
  assetId?: string
  /** The picture's address, for those that are not in the asset store. */
  costumeURL?: string
  dragType?: DragType
  dragPayload?: unknown
  /** The actions are offered when their callbacks are there. */
  onClick?(id: Id): void
  onDeleteButtonClick?(id: Id): void
  onDuplicateButtonClick?(id: Id): void
  onExportButtonClick?(id: Id): void
  onLockButtonClick?(id: Id, isLocked: boolean): void
  /** Draws the tile. */
  children(tile: Tile): ReactNode
}

/** What a tile's look needs of its behaviour. */
export interface Tile {
  picture: string | null
  /** Some tile is dragged. */
  dragging: boolean
  isAuthor: boolean
  handlers: {
    onClick(event: MouseEvent): void
    onPointerEnter(): void
    onPointerLeave(): void
    onPointerDown(event: PointerEvent): void
  }
  onDelete?(): void
  onDuplicate?(): void
  onExport?(): void
  onLock?(): void
  onUnlock?(): void
}

/** A tile's behaviour, whatever it looks like: click, hover, drag and actions. */
export function TileBehaviour<Id extends string | number>(props: TileBehaviourProps<Id>) {
  const { id, index, dragType = 'SPRITE', dragPayload, onLockButtonClick } = props
  const { vm, store } = useSession()
  const isAuthor = useGui(gui => gui.workspace.debug)
  const dragging = useGui(gui => gui.assetDrag.dragging)
  const picture = props.costumeURL ?? storedPicture(vm.runtime.storage, props.assetId)
  const { onPointerDown, endsDrag } = useTileDrag(() => ({
    img: picture,
    dragType,
    index,
    payload: dragPayload,
  }))

  const withId = (action?: (id: Id) => void) => action && (() => action(id))
  const lock = (isLocked: boolean) =>
    onLockButtonClick && (() => void (isAuthor && onLockButtonClick(id, isLocked)))

  return props.children({
    picture,
    dragging,
    isAuthor,
    handlers: {
      onClick(event) {
        event.preventDefault()
        if (!endsDrag()) props.onClick?.(id)
      },
      onPointerEnter: () => void store.dispatch(setHoveredSprite(id)),
      onPointerLeave: () => void store.dispatch(setHoveredSprite(null)),
      onPointerDown,
    },
    onDelete: withId(props.onDeleteButtonClick),
    onDuplicate: withId(props.onDuplicateButtonClick),
    onExport: withId(props.onExportButtonClick),
    onLock: lock(true),
    onUnlock: lock(false),
  })
}
