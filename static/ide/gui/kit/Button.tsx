import type { ButtonHTMLAttributes } from 'react'
import styles from './Button.module.css'

/** The round button of dialogs and panels; `quiet` is for the second choice, `danger` for what takes something away. */
export function Button({
  quiet,
  danger,
  className = '',
  ...rest
}: ButtonHTMLAttributes<HTMLButtonElement> & { quiet?: boolean; danger?: boolean }) {
  return (
    <button
      type="button"
      className={`${styles.button} ${quiet ? styles.quiet : ''} ${danger ? styles.danger : ''} ${className}`}
      {...rest}
    />
  )
}
