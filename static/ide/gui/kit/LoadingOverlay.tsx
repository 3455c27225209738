import styles from './LoadingOverlay.module.css'
import { usePageCover } from './use-page-cover'

/** The ring of a grid of nine, clockwise from the upper left: one dark square travels round it once a second. */
const ring = ['1 / 1', '1 / 2', '1 / 3', '2 / 3', '3 / 3', '3 / 2', '3 / 1', '2 / 1']

export function LoadingOverlay({ message = '正在载入作品' }: { message?: string }) {
  usePageCover()
  return (
    <div className={styles.overlay} role="status">
      <div className={styles.ring}>
        {ring.map((gridArea, step) => (
          <i key={gridArea} style={{ gridArea, animationDelay: `${step / 8}s` }} />
        ))}
      </div>
      <h1>{message}</h1>
    </div>
  )
}
