import styles from './TargetPane.module.css'

/** The place of the sprites' tiles. */
export function TargetPane() {
  return <div className={styles.pane} />
}
