import type { ComponentType, ReactNode } from 'react'
import { FormattedMessage } from 'react-intl'
import { Icon, type IconName } from '../kit/Icon'
import { useGui } from '../store/store'
import styles from './EditorTabs.module.css'

export interface EditorTab {
  icon: IconName
  /** The label in the message catalogue. */
  id: string
  defaultMessage: string
  /** Without one the tab cannot be chosen yet. */
  Panel?: ComponentType
}

interface EditorTabsProps {
  tabs: readonly EditorTab[]
  activeTab?: number
  onSelect?(index: number): void
  /** Lies over the panels. */
  children?: ReactNode
}

/** The tabs and their panels. All panels stay drawn, so that each keeps what the student did there. */
export function EditorTabs({ tabs, activeTab = 0, onSelect, children }: EditorTabsProps) {
  const alone = useGui(gui => gui.workspace.isFullScreen)
  return (
    <section data-place="editor" className={styles.editor}>
      {!alone && (
        <header className={styles.editorBar}>
          <div className={styles.tabs} role="tablist">
            {tabs.map(({ Panel, icon, ...label }, index) => (
              <button
                // biome-ignore lint/suspicious/noArrayIndexKey: a tab may change its label, never its place
                key={index}
                type="button"
                role="tab"
                aria-selected={index === activeTab}
                disabled={!Panel}
                onClick={() => onSelect?.(index)}
              >
                <Icon name={icon} />
                <FormattedMessage {...label} />
              </button>
            ))}
          </div>
        </header>
      )}
      {tabs.map(
        ({ Panel }, index) =>
          Panel && (
            // biome-ignore lint/suspicious/noArrayIndexKey: as above
            <div key={index} className={styles.panel} hidden={index !== activeTab}>
              <Panel />
            </div>
          ),
      )}
      {children}
    </section>
  )
}
