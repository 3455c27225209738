/*
 * Draws an icon and its children in a button and passes clicks on; `type="button"` keeps it from
 * submitting a form around it.
 */
import type { ReactNode } from 'react'
import { Icon, type IconName } from '../kit/Icon'
import styles from './BarButton.module.css'

interface BarButtonProps {
  icon: IconName
  onClick(): void
  children: ReactNode
}

/** A button of the menu bar. */
export function BarButton({ icon, onClick, children }: BarButtonProps) {
  return (
    <button type="button" className={styles.button} onClick={onClick}>
      <Icon name={icon} />
      {children}
    </button>
  )
}
