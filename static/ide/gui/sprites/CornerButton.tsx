import type { SyntheticEvent } from 'react'
import { Icon } from '../kit/Icon'
import styles from './tile.module.css'

interface CornerButtonProps {
  isLock: boolean
  selected?: boolean
  isAuthor: boolean
  onUnlock?(): void
  onDelete?(): void
}

/** The lock of a locked tile, which opens in author mode only, or the selected tile's cross. */
export function CornerButton({ isLock, selected, isAuthor, onUnlock, onDelete }: CornerButtonProps) {
  // Neither a click on the tile nor the beginning of a drag.
  const keep = (event: SyntheticEvent) => event.stopPropagation()
  const button = (label: string, icon: 'lock' | 'close', action?: () => void) => (
    <button
      type="button"
      className={`${styles.corner} ${styles[icon]}`}
      aria-label={label}
      disabled={!action}
      onPointerDown={keep}
      onClick={event => {
        keep(event)
        action?.()
      }}
    >
      <Icon name={icon} size={14} />
    </button>
  )
  if (isLock && onUnlock) return button('已锁定', 'lock', isAuthor ? onUnlock : undefined)
  return selected && !isLock && onDelete ? button('删除', 'close', onDelete) : null
}
