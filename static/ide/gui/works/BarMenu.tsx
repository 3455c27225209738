import { type ReactNode, useRef } from 'react'
import { DropdownMenu } from '../kit/DropdownMenu'
import { isIpad } from '../kit/device'
import styles from './BarMenu.module.css'

interface BarMenuProps {
  title: ReactNode
  isOpen: boolean
  onOpen(): void
  onClose(): void
  children: ReactNode
}

/** A tap also counts as the pointer's coming: its click must not close what it has just opened. */
const samePress = 400

/** A menu of the menu bar. It opens under the pointer; tablets have none, and close it by a tap beside it. */
export function BarMenu({ title, isOpen, onOpen, onClose, children }: BarMenuProps) {
  const entered = useRef(0)
  const enter = () => {
    entered.current = Date.now()
    onOpen()
  }
  const toggle = () => {
    if (!isOpen) onOpen()
    else if (Date.now() - entered.current > samePress) onClose()
  }
  const hover = isIpad ? {} : { onMouseEnter: enter, onMouseLeave: onClose }
  return (
    <div className={styles.menu} {...hover}>
      {isIpad && isOpen && <div className={styles.cover} onClick={onClose} />}
      <button
        type="button"
        aria-haspopup="menu"
        aria-expanded={isOpen}
        className={styles.title}
        onClick={toggle}
      >
        {title}
      </button>
      {isOpen && <DropdownMenu className={styles.list}>{children}</DropdownMenu>}
    </div>
  )
}
