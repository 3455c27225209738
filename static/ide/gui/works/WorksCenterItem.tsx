/*
 * Draws one work as a button that hands the whole work to onSelect. The cover is put into the page
 * only while the item counts as near within the list, so a long list does not ask for its pictures
 * all at once; name and badge are there from the start.
 */
import { memo, type RefObject, useRef } from 'react'
import { useIsNear } from '../kit/use-is-near'
import type { WorkEntry } from '../server/ide-api'
import noCover from './pictures/no-cover.svg'
import styles from './WorksCenterItem.module.css'

interface WorksCenterItemProps {
  project: WorkEntry
  fixedCover?: string
  /** The scrolling list around it. */
  list: RefObject<HTMLElement | null>
  onSelect(work: WorkEntry): void
}

/**
 * A type that is not a key here gets no badge. The key also names the badge's CSS class.
 */
const badges: Record<string, string> = { COURSE_SUBMIT: '课堂', HOMEWORK: '作业' }
const coverSize = '?x-oss-process=image/resize,m_mfit,h_135,w_180'

export const WorksCenterItem = memo(function WorksCenterItem({
  project,
  fixedCover,
  list,
  onSelect,
}: WorksCenterItemProps) {
  const item = useRef<HTMLButtonElement>(null)
  const isNear = useIsNear(item, list)
  const { name, type, cover_url } = project
  // A fixed cover wins over the work's own; a missing or empty cover_url gives the built-in
  // picture.
  const cover = fixedCover ?? (cover_url ? cover_url + coverSize : noCover)
  return (
    <button ref={item} type="button" className={styles.work} title={name} onClick={() => onSelect(project)}>
      <span className={styles.cover}>{isNear && <img src={cover} alt="" draggable={false} />}</span>
      <span className={styles.name}>{name}</span>
      {badges[type] && <span className={`${styles.badge} ${styles[type]}`}>{badges[type]}</span>}
    </button>
  )
})
