/*
 * Draws the library's categories as a column of buttons, with tag buttons below those that are
 * unfolded. It holds no state: clicks go to the owner, and what is active, folded or hidden is
 * read from the data that comes back.
 */
import { Icon, type IconName } from '../kit/Icon'
import type { Category, Tag } from '../store/library'
import styles from './LibrarySideBar.module.css'

interface LibrarySideBarProps {
  /**
   * A category without a list gets no arrow and no aria-expanded. One with an empty list still
   * gets both, since an empty array counts as true.
   */
  data: Category[]
  onCateSelect(category: Category): void
  onTagSelect(category: Category, tag: Tag): void
}

/**
 * Translates the iconName of a category into an icon of the kit. A missing or unknown name falls
 * back to the 'library' icon.
 */
const icons: Record<string, IconName> = {
  'icon-person': 'person',
  'icon-role': 'costume',
  'icon-background': 'image',
  'icon-sound': 'sound',
  'icon-theme': 'star',
}

/** The categories, with their tags where they are unfolded. */
export function LibrarySideBar({ data, onCateSelect, onTagSelect }: LibrarySideBarProps) {
  return (
    <nav className={styles.bar}>
      {data
        .filter(({ hide }) => !hide)
        .map(category => (
          <section key={category.type}>
            <button
              type="button"
              data-toggles
              className={styles.category}
              aria-current={category.active}
              aria-expanded={category.list && !category.isFolded}
              onClick={({ currentTarget }) => {
                onCateSelect(category)
                // Its tags may have unfolded below what the bar shows.
                const section = currentTarget.parentElement!
                // Waits for the next frame so that the tags unfolded by the call above can be
                // measured. With 'nearest' a section that is already in full view does not move.
                requestAnimationFrame(() => section.scrollIntoView({ block: 'nearest' }))
              }}
            >
              <Icon name={icons[category.iconName ?? ''] ?? 'library'} />
              {category.title}
              {category.list && <i className={styles.arrow} />}
            </button>
            {!category.isFolded &&
              category.list?.map(tag => (
                <button
                  key={tag.id}
                  type="button"
                  className={styles.tag}
                  aria-current={tag.active}
                  onClick={() => onTagSelect(category, tag)}
                >
                  {tag.title}
                </button>
              ))}
          </section>
        ))}
    </nav>
  )
}
