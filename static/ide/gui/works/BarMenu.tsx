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

/** A menu of the menu bar. It opens under the pointer; tablets have none, and close it by a tap beside it. */
export function BarMenu({ title, isOpen, onOpen, onClose, children }: BarMenuProps) {
  /** The first press after the pointer's coming must not close what that has opened. */
  const hasOpened = useRef(false)
  const enter = () => {
    hasOpened.current = true
    onOpen()
  }
  const toggle = () => {
    if (isOpen && !hasOpened.current) onClose()
    else onOpen()
    hasOpened.current = false
  }
  const hover = isIpad ? {} : { onMouseEnter: enter, onMouseLeave: onClose }
  return (
    <div className={styles.menu} {...hover}>
      {isIpad && isOpen && <div className={styles.cover} onClick={onClose} />}
      <button
        type="button"
        data-toggles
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
