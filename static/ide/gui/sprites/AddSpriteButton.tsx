/*
 * Draws the tile for adding a sprite; without a click handler it stays in place but is disabled.
 */
import { Icon } from '../kit/Icon'
import styles from './tile.module.css'

export function AddSpriteButton({ onNewSpriteClick }: { onNewSpriteClick?(): void }) {
  return (
    <button
      type="button"
      className={`${styles.tile} ${styles.add}`}
      disabled={!onNewSpriteClick}
      onClick={onNewSpriteClick}
    >
      <Icon name="plus" size={34} />
      <span>添加</span>
    </button>
  )
}
