import { Children, type MouseEventHandler, type ReactNode, type Ref } from 'react'
import styles from './DropdownMenu.module.css'

interface DropdownMenuProps {
  /** The side to which the list opens. */
  place?: 'left' | 'right'
  componentRef?: Ref<HTMLUListElement>
  className?: string
  children?: ReactNode
}

export function DropdownMenu({ place = 'right', componentRef, className = '', children }: DropdownMenuProps) {
  return (
    <ul ref={componentRef} className={`${styles.menu} ${styles[place]} ${className}`}>
      {children}
    </ul>
  )
}

interface MenuItemProps {
  onClick?: MouseEventHandler<HTMLLIElement>
  onMouseEnter?: MouseEventHandler<HTMLLIElement>
  onMouseLeave?: MouseEventHandler<HTMLLIElement>
  /** The look alone; the callbacks still run. */
  disable?: boolean
  className?: string
  children?: ReactNode
}

export function MenuItem({ disable, className = '', ...item }: MenuItemProps) {
  return (
    <li
      role="menuitem"
      aria-disabled={disable}
      className={`${styles.item} ${disable ? styles.disabled : ''} ${className}`}
      {...item}
    />
  )
}

/** Entries that belong together, with a line above the first. */
export function MenuSection({ children }: { children?: ReactNode }) {
  return <div className={styles.section}>{Children.toArray(children)}</div>
}
