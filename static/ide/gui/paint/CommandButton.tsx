import { Icon, type IconName } from '../kit/Icon'
import styles from './CommandButton.module.css'

interface CommandButtonProps {
  icon: IconName
  text: string
  /** The icon stands on its side. */
  turned?: boolean
  disabled?: boolean
  onClick(): void
}

/** A small square button that does something at once. */
export function CommandButton({ icon, text, turned, disabled, onClick }: CommandButtonProps) {
  return (
    <button
      type="button"
      className={`${styles.command} ${turned ? styles.turned : ''}`}
      title={text}
      aria-label={text}
      disabled={disabled}
      onClick={onClick}
    >
      <Icon name={icon} size={18} />
    </button>
  )
}
