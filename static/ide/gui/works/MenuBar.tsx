import logo from '#common/icon.svg'
import styles from './MenuBar.module.css'

/** The place of the menus and of what can be done with a work. */
export function MenuBar() {
  return (
    <header className={styles.bar}>
      <img src={logo} alt="" />
      <strong>塔沃米优</strong>
    </header>
  )
}
