/*
 * Draws the works center from its props alone: the works, whether more are being fetched and
 * whether that failed. It loads nothing itself but reports to its caller, who answers with new
 * data: onScroll when the end comes near, onRetry after a failure, onItemSelected for a chosen
 * work. The one ref serves both to measure the scrolling and to tell the items which list
 * surrounds them.
 */
import { useRef } from 'react'
import { Button } from '../kit/Button'
import { HistoryModal } from '../kit/HistoryModal'
import { ModalHeader } from '../kit/ModalHeader'
import type { WorkEntry } from '../server/ide-api'
import type { ProjectsLib } from '../store/works-center'
import { WorksCenterItem } from './WorksCenterItem'
import styles from './WorksCenterView.module.css'

interface WorksCenterViewProps {
  data: ProjectsLib
  fixedCover?: string
  onRequestClose(): void
  onItemSelected(work: WorkEntry): void
  /** The list is near its end. */
  onScroll(): void
  onRetry(): void
}

const nearEnd = 100

export function WorksCenterView({
  data: { projects, total, fetching, failed },
  fixedCover,
  onRequestClose,
  onItemSelected,
  onScroll,
  onRetry,
}: WorksCenterViewProps) {
  const list = useRef<HTMLDivElement>(null)
  const scroll = () => {
    const { scrollHeight, clientHeight, scrollTop } = list.current!
    // With 1000 high, 500 visible and 401 scrolled, 99 are left and the caller is told. This
    // happens on each scroll event there, also during a fetch or after a failure, so the caller
    // has to decide whether to load.
    if (scrollHeight - clientHeight - scrollTop < nearEnd) onScroll()
  }
  return (
    <HistoryModal id="project-library" contentLabel="project-library" onRequestClose={onRequestClose}>
      <ModalHeader title="作品中心" onRequestClose={onRequestClose} />
      <div ref={list} className={styles.list} onScroll={scroll}>
        <div className={styles.works}>
          {projects.map(project => (
            <WorksCenterItem
              key={project.id}
              project={project}
              fixedCover={fixedCover}
              list={list}
              onSelect={onItemSelected}
            />
          ))}
        </div>
        {fetching && <p>加载中...</p>}
        {failed && (
          <p role="alert">
            作品没有载入成功，请检查网络
            <Button onClick={onRetry}>重试</Button>
          </p>
        )}
        {projects.length > 8 && projects.length === total && <p>哎呀，到底了！</p>}
        {total === 0 && !fetching && !failed && <p>哎呀，这里啥也没有！</p>}
      </div>
    </HistoryModal>
  )
}
