import { idePage } from '../page'
import { setProjectId } from '../store/project'
import type { IdeStore } from '../store/store'

/** The project that is open, as far as saves need to know it: a save that ends late must not name another one. */
export interface Work {
  readonly id: string
}

export interface OpenWork {
  /**
   * Another project takes over. An empty id: it is no work on the service yet. Call what comes back when that project
   * cannot be opened: the one before is still there.
   */
  change(id: string): () => void
  /** Ask before a save, and hand it to `adopt` with the id that the save has brought. */
  current(): Work
  /** Does nothing when another project was opened meanwhile. */
  adopt(work: Work, id: string | number): void
  /** It was handed in: the next save makes a new work. The page keeps its id until then. */
  finish(work: Work): void
}

/** @param onIdentified the open project has become a work on the service, which cloud variables wait for */
export function createOpenWork(store: Pick<IdeStore, 'dispatch'>, onIdentified = () => {}): OpenWork {
  let work = { id: '' }

  function write(id: string) {
    work.id = id
    idePage.projectInfo.projectId = id
    store.dispatch(setProjectId(id))
  }

  return {
    change(id) {
      const before = work
      work = { id }
      write(id)
      return () => {
        work = before
        write(before.id)
        if (before.id) onIdentified()
      }
    },
    current: () => work,
    adopt(saved, id) {
      if (saved !== work) return
      write(String(id))
      onIdentified()
      idePage.tavoIde?.listenerList?.savedListener?.()
    },
    finish(handedIn) {
      if (handedIn !== work) return
      work = { id: '' }
      store.dispatch(setProjectId(''))
    },
  }
}
