import { idePage } from '../page'
import { setProjectId } from '../store/project'
import type { IdeStore } from '../store/store'

/** The project that is open, as far as saves need to know it: a save that ends late must not name another one. */
export interface Work {
  readonly id: string
  /** What the service has of it: the file that was opened, or the one of the last save. */
  readonly file: string
}

/** What a save has brought; see `SaveReply`. */
interface Saved {
  id: string | number
  scratch_url?: string
  projects_url?: string
}

export interface OpenWork {
  /**
   * Another project takes over. An empty id: it is no work on the service yet. Call what comes back when that project
   * cannot be opened: the one before is still there.
   */
  change(id: string, file?: string): () => void
  /** Ask before a save, and hand it to `adopt` with what the save has brought. */
  current(): Work
  /** Does nothing when another project was opened meanwhile. */
  adopt(work: Work, saved: Saved): void
  /** It was handed in: the next save makes a new work. The page keeps its id until then. */
  finish(work: Work): void
}

/** @param onIdentified the open project has become a work on the service, which cloud variables wait for */
export function createOpenWork(store: Pick<IdeStore, 'dispatch'>, onIdentified = () => {}): OpenWork {
  let work = { id: '', file: '' }

  function write(id: string) {
    work.id = id
    idePage.projectInfo.projectId = id
    store.dispatch(setProjectId(id))
  }

  return {
    change(id, file = '') {
      const before = work
      work = { id, file }
      write(id)
      return () => {
        work = before
        write(before.id)
        if (before.id) onIdentified()
      }
    },
    current: () => work,
    adopt(saved, { id, scratch_url, projects_url }) {
      if (saved !== work) return
      work.file = scratch_url || projects_url || work.file
      write(String(id))
      onIdentified()
      idePage.tavoIde?.listenerList?.savedListener?.()
    },
    finish(handedIn) {
      if (handedIn !== work) return
      work = { id: '', file: '' }
      store.dispatch(setProjectId(''))
    },
  }
}
