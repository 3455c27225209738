import type { ReactNode } from 'react'
import styles from './AssetPanel.module.css'
import { Selector, type SelectorProps } from './Selector'

/** The tab of a target's costumes or sounds: their list, and the tab's open dialogs as children. */
export function AssetPanel({ children, ...list }: SelectorProps & { children?: ReactNode }) {
  return (
    <div className={styles.panel}>
      <Selector {...list} />
      {children}
    </div>
  )
}
