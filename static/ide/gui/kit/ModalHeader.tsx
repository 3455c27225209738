/*
 * Draws a dialog's title and a cross, holding no state and leaving the closing itself to the
 * callback it is given.
 */
import { Icon } from './Icon'
import styles from './ModalHeader.module.css'

export function ModalHeader({ title, onRequestClose }: { title: string; onRequestClose(): void }) {
  return (
    <header className={styles.header}>
      <h2>{title}</h2>
      <button type="button" className={styles.close} aria-label="关闭" onClick={onRequestClose}>
        <Icon name="close" />
      </button>
    </header>
  )
}
