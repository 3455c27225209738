import type { ReactNode } from 'react'
import { SortableAsset } from '../drag/SortableAsset'
import { SpriteSelectorItem } from '../drag/SpriteSelectorItem'
import { useSortableList } from '../drag/use-sortable-list'
import { useGui } from '../store/store'
import type { SpriteActions } from './SpriteSelector'
import { SpriteTile } from './SpriteTile'

interface SpriteListProps extends SpriteActions {
  className?: string
  /** Tiles in front of the sprites', which take no part in the sorting. */
  children?: ReactNode
}

/** The sprites' tiles, in the order of the VM's list. */
export function SpriteList({ className, children, ...actions }: SpriteListProps) {
  const { sprites, editingTarget } = useGui(gui => gui.targets)
  const hovered = useGui(gui => gui.hoveredTarget)
  const blocksAreOutside = useGui(gui => gui.blockDrag)
  const items = Object.values(sprites).sort((one, other) => one.order - other.order)
  const { draggingType, draggingIndex, ordering, containerRef, onAddSortable, onRemoveSortable } =
    useSortableList({ items, dragType: 'SPRITE', onDrop: actions.onDrop })
  const takesAsset = draggingType === 'COSTUME' || draggingType === 'SOUND'

  return (
    <div ref={containerRef} className={className}>
      {children}
      {items.map((sprite, place) => {
        const isEdited = sprite.id === editingTarget
        const received = !isEdited && hovered.receivedBlocks && hovered.sprite === sprite.id
        return (
          <SortableAsset
            key={sprite.id}
            index={ordering.indexOf(place)}
            onAddSortable={onAddSortable}
            onRemoveSortable={onRemoveSortable}
          >
            <SpriteSelectorItem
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
                  name={sprite.name}
                  isLock={sprite.isLock}
                  selected={isEdited}
                  marked={sprite.marked}
                  raised={takesAsset || (blocksAreOutside && !isEdited && !received)}
                  received={received}
                  placeholder={draggingType === 'SPRITE' && place === draggingIndex}
                />
              )}
            </SpriteSelectorItem>
          </SortableAsset>
        )
      })}
    </div>
  )
}
