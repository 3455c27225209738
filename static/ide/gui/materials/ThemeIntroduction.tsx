/*
 * Shows the cover picture of a theme, loaded from the img folder below the configured image base.
 */
import { ideSettings } from '../start/settings'
import type { Tag } from '../store/library'
import styles from './LibraryView.module.css'

export function ThemeIntroduction({ theme }: { theme: Tag }) {
  return (
    <div className={styles.introduction}>
      <img src={`${ideSettings.themeImageBase}/img/${theme.cover_url}`} alt={theme.title} draggable={false} />
    </div>
  )
}
