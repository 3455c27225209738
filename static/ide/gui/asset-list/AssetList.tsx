import type { Drop } from '../drag/drop'
import { SortableAsset } from '../drag/SortableAsset'
import { TileBehaviour } from '../drag/TileBehaviour'
import { useSortableList } from '../drag/use-sortable-list'
import { ActionMenu, type ActionMenuButton } from '../kit/ActionMenu'
import nothingHere from '../materials/pictures/nothing-here.svg'
import styles from './AssetList.module.css'
import { AssetTile } from './AssetTile'
import type { PlayableSound } from './use-tile-playback'

export interface AssetItem {
  name: string
  /** The picture's address, or its id in the asset store. */
  url?: string
  assetId?: string
  /** A sound's length in seconds. */
  details?: string
  /** The costume's or sound's record. */
  dragPayload: object
}

export interface AssetListProps {
  /** The ways to add an item. The first is the main button, from which the others slide out; alone it acts itself. */
  buttons: readonly [ActionMenuButton, ...ActionMenuButton[]]
  items: readonly AssetItem[]
  dragType: 'COSTUME' | 'SOUND'
  selectedItemIndex: number
  onItemClick(index: number): void
  /** Without it nothing can be deleted. */
  onDeleteClick?(index: number): void
  onDuplicateClick(index: number): void
  /** Opens the editor for an item, which the same press selects. Without it the button is disabled. */
  onShowEditor?(index: number): void
  /** Hears of every tile that is let go, also of those from other lists. */
  onDrop(drop: Drop): void
  playingSoundId?: string | null
  playSound?(sound: PlayableSound): void
  stopPlaySound?(): void
}

const keys = new WeakMap<object, number>()
let lastKey = 0

/** Files may hold two costumes of one name. */
function keyOf(record: object): number {
  const key = keys.get(record) ?? ++lastKey
  keys.set(record, key)
  return key
}

/** The list of a target's costumes or sounds, and the button that adds one. */
export function AssetList(list: AssetListProps) {
  const { items, dragType, selectedItemIndex } = list
  const { draggingType, draggingIndex, ordering, containerRef, onAddSortable, onRemoveSortable } =
    useSortableList(list)
  const sorting = draggingType === dragType
  const [{ title, iconName, onClick }, ...moreButtons] = list.buttons

  return (
    <>
      <div ref={containerRef} className={styles.list}>
        {items.map((item, index) => (
          <SortableAsset
            key={keyOf(item.dragPayload)}
            index={ordering.indexOf(index)}
            // While a tile is dragged, the list stays where the student has scrolled it.
            selectedItemIndex={draggingType ? undefined : selectedItemIndex}
            onAddSortable={onAddSortable}
            onRemoveSortable={onRemoveSortable}
          >
            <TileBehaviour
              id={index}
              index={index}
              assetId={item.assetId}
              costumeURL={item.url}
              dragType={dragType}
              dragPayload={item.dragPayload}
              onClick={list.onItemClick}
              onDeleteButtonClick={list.onDeleteClick}
              onDuplicateButtonClick={list.onDuplicateClick}
            >
              {tile => (
                <AssetTile
                  {...tile}
                  name={item.name}
                  number={index + 1}
                  dragType={dragType}
                  selected={index === selectedItemIndex}
                  placeholder={sorting && index === draggingIndex}
                  details={item.details}
                  sound={item.dragPayload}
                  playingSoundId={list.playingSoundId}
                  playSound={list.playSound}
                  stopPlaySound={list.stopPlaySound}
                  onShowEditor={list.onShowEditor && (() => list.onShowEditor!(index))}
                />
              )}
            </TileBehaviour>
          </SortableAsset>
        ))}
      </div>
      {/* Only sounds can be missing: something always has a costume. */}
      {items.length === 0 && (
        <p className={styles.empty}>
          <img src={nothingHere} alt="" draggable={false} />
          <span>
            {/* Where there are several ways, the button itself does nothing. */}
            {moreButtons.length
              ? '还没有声音，录制一个，或者从素材库选一个吧～'
              : '还没有声音，点这里添加一个吧～'}
          </span>
        </p>
      )}
      <ActionMenu
        className={styles.add}
        title={title}
        icon={iconName}
        onClick={moreButtons.length ? undefined : onClick}
        moreButtons={moreButtons}
      />
    </>
  )
}
