/*
 * Draws one costume or sound as a tile with its number, picture, length and name, a context menu,
 * a corner button and a row of options that depends on the type. The caller supplies the handlers
 * for dragging and clicking, which sit on the element around all the buttons. A press on an option
 * therefore bubbles up to them unless Option stops it. What plays now is the list's knowledge and
 * comes in as a prop; the tile's own part in it is kept by useTilePlayback.
 */
import type { MouseEvent, PointerEvent } from 'react'
import { FormattedMessage } from 'react-intl'
import type { Tile } from '../drag/TileBehaviour'
import { ContextMenu } from '../kit/ContextMenu'
import { Icon, type IconName } from '../kit/Icon'
import { CornerButton } from '../sprites/CornerButton'
import styles from './AssetTile.module.css'
import { type PlayableSound, useTilePlayback } from './use-tile-playback'

interface AssetTileProps extends Tile {
  name: string
  /** The place in the list, from 1. */
  number: number
  /** A sound's length in seconds. */
  details?: string
  dragType: 'COSTUME' | 'SOUND'
  selected: boolean
  /** It keeps the room of the tile that is being dragged. */
  placeholder: boolean
  onShowEditor?(): void
  /** The item's record, which only a sound's tile plays. */
  sound: PlayableSound
  playSound?(sound: PlayableSound): void
  stopPlaySound?(): void
  /**
   * Compared with this tile's own sound id, so that one tile at most of those with different ids
   * offers to stop.
   */
  playingSoundId?: string | null
}

/** The tile of a costume or sound. */
export function AssetTile(tile: AssetTileProps) {
  const { picture, selected, placeholder, handlers, onDelete, onDuplicate, onShowEditor } = tile
  // The length does double duty: it is shown as text and also times the end of playback, so "1.50"
  // must stay a plain number of seconds, here 1500 milliseconds. The hook runs for costumes too,
  // since hooks may not be called conditionally, but their tiles have no button that starts it.
  const { handlePlayStop, soundPlaying } = useTilePlayback({ ...tile, seconds: tile.details })
  const look = `${styles.item} ${selected ? styles.selected : ''} ${placeholder ? styles.placeholder : ''}`
  // Duplicating is offered at all times, deleting only where the list passes a handler for it.
  const menu = [
    {
      label: <FormattedMessage id="gui.spriteSelectorItem.contextMenuDuplicate" defaultMessage="duplicate" />,
      onClick: () => onDuplicate?.(),
    },
    ...(onDelete
      ? [
          {
            label: <FormattedMessage id="gui.spriteSelectorItem.contextMenuDelete" defaultMessage="delete" />,
            onClick: onDelete,
            danger: true,
          },
        ]
      : []),
  ]
  return (
    <ContextMenu entries={menu} disabled={tile.dragging}>
      <div className={look} {...handlers}>
        <button type="button" className={styles.face} aria-pressed={selected}>
          <span className={styles.number}>{tile.number}</span>
          {picture && <img src={picture} alt="" draggable={false} />}
          {tile.details && <span className={styles.details}>{tile.details} 秒</span>}
          <span className={styles.name}>{tile.name}</span>
        </button>
        <CornerButton isLock={false} isAuthor={false} selected={selected} onDelete={onDelete} />
        <div className={styles.options}>
          {tile.dragType === 'COSTUME' ? (
            <>
              <Option icon="brush" text="绘制" selects onClick={onShowEditor} />
              <Option icon="copy" text="复制" onClick={onDuplicate} />
            </>
          ) : (
            <>
              <Option icon="pencil" text="编辑" selects onClick={onShowEditor} />
              <Option
                icon={soundPlaying ? 'stop' : 'play'}
                text={soundPlaying ? '停止' : '播放'}
                selects
                toggles
                onClick={handlePlayStop}
              />
            </>
          )}
        </div>
      </div>
    </ContextMenu>
  )
}

interface OptionProps {
  icon: IconName
  text: string
  /** The press also selects the item. */
  selects?: boolean
  /** The next press takes back what this one does. */
  toggles?: true
  onClick?(): void
}

/**
 * A button in the row below a tile. Without a handler it is disabled, as the editor button is
 * where the list has no editor.
 */
function Option({ icon, text, selects, toggles, onClick }: OptionProps) {
  return (
    <button
      type="button"
      data-toggles={toggles}
      title={text}
      disabled={!onClick}
      // No drag begins here.
      onPointerDown={(event: PointerEvent) => event.stopPropagation()}
      onClick={(event: MouseEvent) => {
        // The button's handler runs before the tile's, which sees the click only if it may bubble
        // on. Copying stops it here, so the selection is left to whatever the copying does.
        if (!selects) event.stopPropagation()
        onClick?.()
      }}
    >
      <Icon name={icon} size={15} />
      {text}
    </button>
  )
}
