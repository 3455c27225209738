import { useEffect } from 'react'
import { log } from '../log'
import type { WorkEntry } from '../server/ide-api'
import { useSession } from '../session/use-session'
import { useGui } from '../store/store'
import { getProjects } from '../store/works-center'
import { WorksCenterView } from './WorksCenterView'

interface WorksCenterProps {
  onRequestClose(): void
  onChosenProject(work: WorkEntry): void
}

/** The works center: the student's works, of which one can be opened. */
export function WorksCenter({ onRequestClose, onChosenProject }: WorksCenterProps) {
  const { store, product } = useSession()
  const token = useGui(gui => gui.token)
  const data = useGui(gui => gui.projectsLib)
  const load = (reset = false) => store.dispatch(getProjects(token, reset, product.works.listQuery))

  useEffect(() => {
    log('project_library', ['event'], 'open project library')
    return () => log('project_library', ['event'], 'close project library')
  }, [])
  // After a new login too.
  useEffect(() => void load(true), [token])

  return (
    <WorksCenterView
      data={data}
      fixedCover={product.works.fixedCover}
      onRequestClose={onRequestClose}
      onItemSelected={onChosenProject}
      onScroll={() => !data.failed && load()}
      onRetry={() => load(data.projects.length === 0)}
    />
  )
}
