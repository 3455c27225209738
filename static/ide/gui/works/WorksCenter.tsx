/*
 * Lists the works kept in the store and loads more of them as the student scrolls. Mounting, or a
 * new token, dispatches getProjects with reset; scrolling near the end dispatches it without. The
 * answers come back through projectsLib in the store, from which the list and the texts below it
 * are drawn. A chosen work goes to the caller, who also decides when the dialog closes.
 */
import { useEffect, useRef } from 'react'
import { Button } from '../kit/Button'
import { HistoryModal } from '../kit/HistoryModal'
import { ModalHeader } from '../kit/ModalHeader'
import { log } from '../log'
import type { WorkEntry } from '../server/ide-api'
import { useSession } from '../session/use-session'
import { useGui } from '../store/store'
import { getProjects } from '../store/works-center'
import styles from './WorksCenter.module.css'
import { WorksCenterItem } from './WorksCenterItem'

interface WorksCenterProps {
  onRequestClose(): void
  onChosenProject(work: WorkEntry): void
}

/**
 * Pixels still hidden below: with a scrollHeight of 1000, a clientHeight of 500 and a scrollTop of
 * 420, 80 are left, so more is loaded.
 */
const nearEnd = 100

/** The works center: the student's works, of which one can be opened. */
export function WorksCenter({ onRequestClose, onChosenProject }: WorksCenterProps) {
  const { store, product } = useSession()
  const token = useGui(gui => gui.token)
  const { projects, total, fetching, failed } = useGui(gui => gui.projectsLib)
  const list = useRef<HTMLDivElement>(null)
  const load = (reset = false) => store.dispatch(getProjects(token, reset, product.works.listQuery))

  useEffect(() => {
    log('project_library', ['event'], 'open project library')
    return () => log('project_library', ['event'], 'close project library')
  }, [])
  // After a new login too.
  useEffect(() => void load(true), [token])

  // After a failure scrolling asks for nothing more, or each scroll event near the end would send
  // another request; the retry button goes on from there, with a reset only if no work is listed
  // yet.
  const scroll = () => {
    const { scrollHeight, clientHeight, scrollTop } = list.current!
    if (scrollHeight - clientHeight - scrollTop < nearEnd && !failed) void load()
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
              fixedCover={product.works.fixedCover}
              list={list}
              onSelect={onChosenProject}
            />
          ))}
        </div>
        {fetching && <p>加载中...</p>}
        {failed && (
          <p role="alert">
            作品没有载入成功，请检查网络
            <Button onClick={() => load(projects.length === 0)}>重试</Button>
          </p>
        )}
        {projects.length > 8 && projects.length === total && <p>哎呀，到底了！</p>}
        {total === 0 && !fetching && !failed && <p>哎呀，这里啥也没有！</p>}
      </div>
    </HistoryModal>
  )
}
