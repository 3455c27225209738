import { memo, type RefObject, useRef } from 'react'
import { useIsNear } from '../kit/use-is-near'
import type { WorkEntry } from '../server/ide-api'
import type { ChosenWork } from './open-project'
import noCover from './pictures/no-cover.svg'
import styles from './WorksCenterItem.module.css'

interface WorksCenterItemProps {
  project: WorkEntry
  fixedCover?: string
  /** The scrolling list around it. */
  list: RefObject<HTMLElement | null>
  onSelect(work: ChosenWork): void
}

const badges: Record<string, string> = { COURSE_SUBMIT: '课堂', HOMEWORK: '作业' }
const coverSize = '?x-oss-process=image/resize,m_mfit,h_135,w_180'

/** One work. What was made in class or for a homework opens as a new work. */
export const WorksCenterItem = memo(function WorksCenterItem({
  project,
  fixedCover,
  list,
  onSelect,
}: WorksCenterItemProps) {
  const item = useRef<HTMLButtonElement>(null)
  const isNear = useIsNear(item, list)
  const { id, name, type, scratch_url, cover_url, description, operation_guide } = project
  const cover = fixedCover ?? (cover_url ? cover_url + coverSize : noCover)
  const choose = () =>
    onSelect({
      address: scratch_url,
      id: type === 'NORMAL' ? id : null,
      sample: { description: description ?? '', operation_guide: operation_guide ?? '' },
    })
  return (
    <button ref={item} type="button" className={styles.work} title={name} onClick={choose}>
      <span className={styles.cover}>{isNear && <img src={cover} alt="" draggable={false} />}</span>
      <span className={styles.name}>{name}</span>
      {badges[type] && <span className={`${styles.badge} ${styles[type]}`}>{badges[type]}</span>}
    </button>
  )
})
