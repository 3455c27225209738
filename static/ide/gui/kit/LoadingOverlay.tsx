import styles from './LoadingOverlay.module.css'
import { usePageCover } from './use-page-cover'

/** The ring of a grid of nine, clockwise from the upper left: one dark square travels round it once a second. */
const ring = ['1 / 1', '1 / 2', '1 / 3', '2 / 3', '3 / 3', '3 / 2', '3 / 1', '2 / 1']

interface LoadingOverlayProps {
  message?: string
  /** There is nothing below yet that would be worth seeing. */
  opaque?: boolean
}

export function LoadingOverlay({ message = '正在载入作品', opaque }: LoadingOverlayProps) {
  usePageCover()
  return (
    <div className={`${styles.overlay} ${opaque ? styles.opaque : ''}`} role="status">
      <div className={styles.ring}>
        {ring.map((gridArea, step) => (
          <i key={gridArea} style={{ gridArea, animationDelay: `${step / 8}s` }} />
        ))}
      </div>
      <h1>{message}</h1>
    </div>
  )
}
