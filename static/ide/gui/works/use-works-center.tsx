/*
 * Keeps the works center open or closed and leads a chosen work through logging, a question and
 * loading. Nothing is loaded before the question is confirmed, and the center stays open behind it
 * until then.
 */
import { type ReactNode, useState } from 'react'
import { record } from '../log'
import { idePage } from '../page'
import type { WorkEntry } from '../server/ide-api'
import { useSession } from '../session/use-session'
import { inItsPlace, openChosenWork, replaceQuestion, savedAs } from './open-project'
import type { ShowResult } from './save-work'
import type { Ask } from './use-question'
import { WorksCenter } from './WorksCenter'

/** The works center of a menu bar, and what opens it. */
export function useWorksCenter(
  ask: Ask,
  showResult: ShowResult,
): { worksCenter: ReactNode; openWorksCenter(): void } {
  const session = useSession()
  const [isOpen, setOpen] = useState(false)
  const close = () => setOpen(false)
  const choose = (work: WorkEntry) => {
    // Logs the address without its query: `a.sb3?v=2` becomes `a.sb3`.
    const address = work.scratch_url.split('?')[0]
    const entry = record(
      'project_library',
      ['event'],
      `load project projectUrl = ${address}; id = ${savedAs(work)}`,
    )
    // Sent before the question, so a choice that is then cancelled is logged as well.
    idePage.tracker?.logger({ ...entry, sub_event_id: 'load_project' })
    // Closes only once the promise fulfils; after a rejection the center stays open.
    const load = () => inItsPlace(session, () => openChosenWork(session, work, showResult)).then(close)
    ask({ message: replaceQuestion, onConfirm: load })
  }
  const worksCenter = isOpen && <WorksCenter onRequestClose={close} onChosenProject={choose} />
  return { worksCenter, openWorksCenter: () => setOpen(true) }
}
