import { type InputHTMLAttributes, useState } from 'react'
import { composes, plainNumber } from '#common/ui/typing'
import styles from './BufferedField.module.css'

type Inherited = Omit<InputHTMLAttributes<HTMLInputElement>, 'value' | 'onSubmit' | 'onChange' | 'onBlur'>

type BufferedFieldProps = Inherited &
  (
    | { kind: 'text'; value: string; onSubmit(value: string): void }
    | { kind: 'number'; value: number | string; onSubmit(value: number): void }
  )

/**
 * Keeps what is typed to itself until Enter or until the field is left, and hands over only what was edited. A number
 * field forgets a text that is no number.
 */
export function BufferedField({ kind, value, onSubmit, className = '', ...rest }: BufferedFieldProps) {
  const [draft, setDraft] = useState<string | null>(null)

  const handOver = () => {
    setDraft(null)
    if (draft === null || draft === String(value)) return
    if (kind === 'text') return onSubmit(draft)
    const number = Number(plainNumber(draft))
    if (draft.trim() && Number.isFinite(number)) onSubmit(number)
  }

  return (
    <input
      {...rest}
      type="text"
      className={`${styles.field} ${className}`}
      value={draft ?? value}
      onChange={event => setDraft(event.target.value)}
      onKeyDown={event => {
        rest.onKeyDown?.(event)
        // Enter also ends a word of the Chinese input method.
        if (event.key === 'Enter' && !composes(event.nativeEvent)) event.currentTarget.blur()
      }}
      onBlur={handOver}
    />
  )
}
