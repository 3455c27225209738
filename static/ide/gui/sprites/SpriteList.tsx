/*
 * Lists the sprites as tiles that can be sorted by dragging and can take costumes, sounds and
 * blocks dragged onto them. The store gives the sprites, the edited one and the state of a block
 * drag; `useSortableList` gives the order during a drag. From these the list works out how each
 * tile looks, and `SpriteItem` joins that look with the tile's behaviour.
 */
import { memo, type ReactNode } from 'react'
import type { TargetInfo } from '#ide/vm/drawable-target'
import { SortableAsset } from '../drag/SortableAsset'
import { TileBehaviour } from '../drag/TileBehaviour'
import { useSortableList } from '../drag/use-sortable-list'
import { useGui } from '../store/store'
import type { SpriteActions } from './SpriteSelector'
import { SpriteTile } from './SpriteTile'
import type { TileLook } from './tile-look'

interface SpriteListProps {
  /**
   * Handed to every tile, so it should stay the same object between renders; otherwise `memo`
   * spares nothing.
   */
  actions: SpriteActions
  className?: string
  /** Tiles in front of the sprites', which take no part in the sorting. */
  children?: ReactNode
}

/** The sprites' tiles, in the order of the VM's list. */
export function SpriteList({ className, children, actions }: SpriteListProps) {
  const { sprites, editingTarget } = useGui(gui => gui.targets)
  const hovered = useGui(gui => gui.hoveredTarget)
  const blocksAreOutside = useGui(gui => gui.blockDrag)
  // `Object.values` makes a new array, so sorting it in place leaves the store alone.
  const items = Object.values(sprites).sort((one, other) => one.order - other.order)
  // `ordering` holds places in `items` in the order shown. With [1, 0, 2] the sprite at place 0
  // stands at index 1.
  const { draggingType, draggingIndex, ordering, containerRef, onAddSortable, onRemoveSortable } =
    useSortableList({ items, dragType: 'SPRITE', onDrop: actions.onDrop })
  // While a costume or a sound is dragged, all tiles are raised, the edited sprite's included.
  const takesAsset = draggingType === 'COSTUME' || draggingType === 'SOUND'

  return (
    <div ref={containerRef} className={className}>
      {children}
      {items.map((sprite, place) => {
        const isEdited = sprite.id === editingTarget
        // The edited sprite never counts as receiving. While blocks are dragged outside, the other
        // tiles are raised except the one receiving, which gets this look instead.
        const received = !isEdited && hovered.receivedBlocks && hovered.sprite === sprite.id
        return (
          <SortableAsset
            key={sprite.id}
            index={ordering.indexOf(place)}
            onAddSortable={onAddSortable}
            onRemoveSortable={onRemoveSortable}
          >
            <SpriteItem
              sprite={sprite}
              place={place}
              actions={actions}
              selected={isEdited}
              raised={takesAsset || (blocksAreOutside && !isEdited && !received)}
              received={received}
              placeholder={draggingType === 'SPRITE' && place === draggingIndex}
            />
          </SortableAsset>
        )
      })}
    </div>
  )
}

/**
 * `marked` is left out because it is read from the sprite itself. The rest of the look passes
 * through `...look` untouched.
 */
interface SpriteItemProps extends Omit<TileLook, 'marked'> {
  sprite: TargetInfo
  /**
   * The place in `items`, which stays put while a drag shows another order.
   */
  place: number
  actions: SpriteActions
}

/** While a script moves one sprite, the others' tiles are not drawn anew. */
const SpriteItem = memo(function SpriteItem({ sprite, place, actions, ...look }: SpriteItemProps) {
  return (
    <TileBehaviour
      id={sprite.id}
      index={place}
      assetId={sprite.costume?.assetId}
      dragPayload={sprite}
      onClick={actions.onSelectSprite}
      onDeleteButtonClick={actions.onDeleteSprite}
      onDuplicateButtonClick={actions.onDuplicateSprite}
      onExportButtonClick={actions.onExportSprite}
      onLockButtonClick={actions.onLockSprite}
    >
      {tile => (
        <SpriteTile
          {...tile}
          {...look}
          id={sprite.id}
          name={sprite.name}
          isLock={sprite.isLock}
          marked={sprite.marked}
        />
      )}
    </TileBehaviour>
  )
})
