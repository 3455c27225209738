import { type ReactNode, useLayoutEffect } from 'react'
import { hostPage } from '../page'
import { useGui } from '../store/store'
import { Dialogs } from './Dialogs'
import styles from './PageFrame.module.css'

interface PageFrameProps {
  menuBar: ReactNode
  loadingProject?: boolean
  /** A row under the editor and what stands beside it. */
  below?: ReactNode
  children: ReactNode
}

/** What the pages of all editors have: the session's dialogs, and the menu bar unless the scripts fill the page. */
export function PageFrame({ menuBar, loadingProject, below, children }: PageFrameProps) {
  const editorAlone = useGui(gui => gui.workspace.isFullScreen)
  useLayoutEffect(() => hostPage.tavoIdeBar?.(!editorAlone), [editorAlone])
  return (
    <div className={styles.page}>
      <Dialogs loadingProject={loadingProject} />
      {!editorAlone && menuBar}
      <main className={styles.body}>{children}</main>
      {below}
    </div>
  )
}
