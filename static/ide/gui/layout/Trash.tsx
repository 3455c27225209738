/*
 * Draws the waste bin from the session's layer state, and nothing at all while trashShow is off.
 * The outer box takes an extra class while trashOpen is on, which the style sheet can use to move
 * the lid group.
 */
import { useLayers } from '../session/use-session'
import styles from './Trash.module.css'

/** Lies over the palette while dragged blocks can be thrown away there. */
export function Trash() {
  const { trashShow, trashOpen } = useLayers()
  if (!trashShow) return null
  return (
    <div className={`${styles.trash} ${trashOpen ? styles.open : ''}`}>
      <svg aria-hidden width="96" height="104" viewBox="0 0 96 104">
        <path d="M20 36h56l-5 58a8 8 0 0 1-8 7H33a8 8 0 0 1-8-7z" fill="#4c7dff" />
        <path d="M37 50l2 36M48 50v36M59 50l-2 36" stroke="#fff" strokeWidth="5" strokeLinecap="round" />
        <g className={styles.lid}>
          <path d="M38 18q0-8 10-8t10 8" fill="none" stroke="#ffd34e" strokeWidth="6" />
          <rect x="12" y="18" width="72" height="14" rx="7" fill="#ffd34e" />
        </g>
      </svg>
    </div>
  )
}
