import type { ButtonHTMLAttributes } from 'react'
import look from '#common/ui/button.module.css'

/** The round button of dialogs and panels; `quiet` is for the second choice, `danger` for what takes something away. */
export function Button({
  quiet,
  danger,
  className = '',
  ...rest
}: ButtonHTMLAttributes<HTMLButtonElement> & { quiet?: boolean; danger?: boolean }) {
  const colour = quiet ? look.quiet : danger ? look.red : look.blue
  return <button type="button" className={`${look.button} ${look.small} ${colour} ${className}`} {...rest} />
}
