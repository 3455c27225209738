import { memo, type ReactNode } from 'react'
import { COSTUMES_TAB_INDEX, SOUNDS_TAB_INDEX } from '../store/editor-tab'
import { useGui } from '../store/store'
import { AssetList, type AssetListProps } from './AssetList'
import styles from './AssetPanel.module.css'

const tabs = { COSTUME: COSTUMES_TAB_INDEX, SOUND: SOUNDS_TAB_INDEX }

/** A hidden list stays as it is: sprites change often, and each has many tiles. */
const List = memo(
  ({ isShown, ...list }: AssetListProps & { isShown: boolean }) => isShown && <AssetList {...list} />,
  (_, { isShown }) => !isShown,
)

/** The tab of a target's costumes or sounds: their list, and the tab's open dialogs as children. */
export function AssetPanel({ children, ...list }: AssetListProps & { children?: ReactNode }) {
  const isShown = useGui(gui => gui.editorTab.activeTabIndex === tabs[list.dragType])
  return (
    <div className={styles.panel}>
      <List {...list} isShown={isShown} />
      {children}
    </div>
  )
}
