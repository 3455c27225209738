import type { ButtonHTMLAttributes } from 'react'
import styles from './Button.module.css'

/** The round button of dialogs and panels; `quiet` is for the second choice. */
export function Button({
  quiet,
  className = '',
  ...rest
}: ButtonHTMLAttributes<HTMLButtonElement> & { quiet?: boolean }) {
  return (
    <button
      type="button"
      className={`${styles.button} ${quiet ? styles.quiet : ''} ${className}`}
      {...rest}
    />
  )
}
