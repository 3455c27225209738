/*
 * Draws one sprite as a tile with a face, a corner button and a context menu. State and callbacks
 * come in as props, and the tile keeps nothing itself. The pointer handlers sit on the outer
 * element together with the sprite's id in data-target, by which the pane finds the tile under
 * dropped blocks. The menu is worked out anew at each render and disabled while the tile is
 * dragged.
 */
import { FormattedMessage } from 'react-intl'
import type { Tile } from '../drag/TileBehaviour'
import { ContextMenu, type ContextMenuEntry } from '../kit/ContextMenu'
import { isIpad } from '../kit/device'
import { CornerButton } from './CornerButton'
import styles from './tile.module.css'
import { type TileLook, tileClass } from './tile-look'

interface SpriteTileProps extends Tile, TileLook {
  id: string
  name: string
  isLock: boolean
}

export function SpriteTile(tile: SpriteTileProps) {
  return (
    <ContextMenu entries={menuOf(tile)} disabled={tile.dragging}>
      <div className={tileClass(tile)} data-target={tile.id} {...tile.handlers}>
        <button type="button" className={styles.face} aria-pressed={tile.selected}>
          {tile.picture && <img src={tile.picture} alt="" draggable={false} />}
          <span>{tile.name}</span>
        </button>
        <CornerButton {...tile} />
      </div>
    </ContextMenu>
  )
}

/** A locked sprite can be unlocked in author mode only; anywhere else it can still be deleted by its menu. */
function menuOf({ isAuthor, isLock, onDuplicate, onDelete, onLock, onUnlock, onExport }: SpriteTileProps) {
  // Gives a list of one entry, or an empty one if there is no callback, so that spreading it below
  // drops actions the owner doesn't offer.
  const entry = (label: ContextMenuEntry['label'], onClick?: () => void, danger = false) =>
    onClick ? [{ label, onClick, danger }] : []
  // The order here is the order on screen. An author sees duplicate, delete, lock and export, or
  // duplicate, unlock and export once the sprite is locked. On an iPad the export entry is left
  // out.
  return [
    ...entry(
      <FormattedMessage id="gui.spriteSelectorItem.contextMenuDuplicate" defaultMessage="duplicate" />,
      onDuplicate,
    ),
    ...(isAuthor && isLock
      ? entry(
          <FormattedMessage id="gui.spriteSelectorItem.contextMenuUnlock" defaultMessage="unlock" />,
          onUnlock,
        )
      : entry(
          <FormattedMessage id="gui.spriteSelectorItem.contextMenuDelete" defaultMessage="delete" />,
          onDelete,
          true,
        )),
    ...(isAuthor && !isLock
      ? entry(<FormattedMessage id="gui.spriteSelectorItem.contextMenuLock" defaultMessage="lock" />, onLock)
      : []),
    ...(isIpad
      ? []
      : entry(
          <FormattedMessage id="gui.spriteSelectorItem.contextMenuExport" defaultMessage="export" />,
          onExport,
        )),
  ]
}
