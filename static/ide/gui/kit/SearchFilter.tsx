/*
 * Draws a search field whose text is kept by the caller. An edit goes out through onChange, and
 * the field shows it only once it comes back as filterQuery. The cross merely calls onClear, so
 * emptying the query is up to the caller too.
 */
import type { KeyboardEventHandler } from 'react'
import { Icon } from './Icon'
import styles from './SearchFilter.module.css'

interface SearchFilterProps {
  /**
   * Any non-empty text, even a single space, also gives the filter its active class.
   */
  filterQuery: string
  placeholderText?: string
  onChange(query: string): void
  onClear(): void
  onKeyDown?: KeyboardEventHandler<HTMLInputElement>
  className?: string
  inputClassName?: string
}

export function SearchFilter({
  filterQuery,
  placeholderText = 'Search',
  onChange,
  onClear,
  onKeyDown,
  className = '',
  inputClassName = '',
}: SearchFilterProps) {
  return (
    <div className={`${styles.filter} ${filterQuery ? styles.active : ''} ${className}`}>
      <Icon name="search" size={18} />
      <input
        className={inputClassName}
        type="text"
        placeholder={placeholderText}
        value={filterQuery}
        onChange={event => onChange(event.target.value)}
        onKeyDown={onKeyDown}
      />
      <button type="button" aria-label="清除" onClick={onClear}>
        <Icon name="close" size={16} />
      </button>
    </div>
  )
}
