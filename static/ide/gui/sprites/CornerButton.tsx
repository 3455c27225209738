import type { MouseEvent, SyntheticEvent } from 'react'
import { Icon } from '../kit/Icon'
import styles from './tile.module.css'

interface CornerButtonProps {
  isLock: boolean
  selected?: boolean
  isAuthor: boolean
  onUnlock?(): void
  onDelete?(): void
}

/** Milliseconds between the two presses of a child who presses twice. */
const doublePress = 500
const none = { time: Number.NEGATIVE_INFINITY, x: 0, y: 0 }
let lastPress = none

const isNear = ({ clientX, clientY }: { clientX: number; clientY: number }) =>
  Math.hypot(clientX - lastPress.x, clientY - lastPress.y) < 20

/** Who has pressed something else in between, such as a question's answer, means the next press, too. */
const forgetElsewhere = (press: PointerEvent) => {
  if (isNear(press)) return
  lastPress = none
  removeEventListener('pointerdown', forgetElsewhere, true)
}

/**
 * The next tile has moved under the pointer, with a cross of its own. A hand that trembles, or a finger, makes two
 * single clicks, so place and time tell; keys and programs mean each of theirs.
 */
function isSecondPress(press: MouseEvent): boolean {
  const { detail, timeStamp: time, clientX: x, clientY: y } = press
  if (!detail) return false
  const isSecond = time - lastPress.time < doublePress && isNear(press)
  lastPress = { time, x, y }
  addEventListener('pointerdown', forgetElsewhere, true)
  return isSecond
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
        if (!isSecondPress(event)) action?.()
      }}
    >
      <Icon name={icon} size={14} />
    </button>
  )
  if (isLock && onUnlock) return button('已锁定', 'lock', isAuthor ? onUnlock : undefined)
  return selected && !isLock && onDelete ? button('删除', 'close', onDelete) : null
}
