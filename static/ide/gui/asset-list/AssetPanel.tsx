import { type ReactNode, useRef } from 'react'
import { COSTUMES_TAB_INDEX, SOUNDS_TAB_INDEX } from '../store/editor-tab'
import { useGui } from '../store/store'
import styles from './AssetPanel.module.css'
import { Selector, type SelectorProps } from './Selector'

const tabs = { COSTUME: COSTUMES_TAB_INDEX, SOUND: SOUNDS_TAB_INDEX }

/** The tab of a target's costumes or sounds: their list, and the tab's open dialogs as children. */
export function AssetPanel({ children, ...list }: SelectorProps & { children?: ReactNode }) {
  const isShown = useGui(gui => gui.editorTab.activeTabIndex === tabs[list.dragType])
  // A hidden list stays as it is: sprites change often, and each has many tiles.
  const drawn = useRef<ReactNode>(null)
  if (isShown) drawn.current = <Selector {...list} />
  return (
    <div className={styles.panel}>
      {drawn.current}
      {children}
    </div>
  )
}
