import { serializeTarget } from '#ide/vm/file/writer'
import type { VirtualMachine } from '#ide/vm/virtual-machine'

export interface EditState {
  /** Differs after every edit, but not by what a running program does. */
  mark: string
  /** The project holds edits that no save has brought to the service. */
  unsaved: boolean
}

export interface Edits {
  /** Each adds to the project what an open dialog holds for it; that takes time. */
  readonly held: Set<() => Promise<void>>
  /** Adds all of it: for whoever saves the project, or leaves it. */
  addHeld(): Promise<void>
  now(): EditState
  /** Ask for it when the file of a save is made, with all pictures there, and call it when the service has the file. */
  saving(): () => void
  /** The service has not seen the open project as it is. */
  neverSaved(): void
}

export function followEdits(vm: VirtualMachine): Edits {
  /** What the service has; another object for every project that is opened. */
  let saved = { mark: '' }
  const read = () => {
    const { runtime } = vm
    const sprites = runtime.targets.filter(({ isOriginal }) => isOriginal)
    const { STAGE_WIDTH, STAGE_HEIGHT } = runtime
    const targets = sprites.map(sprite => serializeTarget(sprite))
    return JSON.stringify([runtime.getProjectName(), STAGE_WIDTH, STAGE_HEIGHT, targets])
  }
  vm.on('PROJECT_LOAD_Finished', ({ wholeProject, isPutBack }) => {
    if (wholeProject && !isPutBack && !vm.isProjectMissing) saved = { mark: read() }
  })
  const held: Edits['held'] = new Set()
  return {
    held,
    async addHeld() {
      // The open paint board puts its drawing in.
      vm.emit('PROJECT_WILL_BE_READ')
      await Promise.all([...held].map(add => add()))
      await Promise.allSettled(vm.pendingPictures)
    },
    now() {
      vm.emit('PROJECT_WILL_BE_READ')
      const mark = read()
      // A picture has no name before it is in the store.
      return { mark, unsaved: mark !== saved.mark || vm.pendingPictures.size + held.size > 0 }
    },
    saving() {
      const [project, sent] = [saved, read()]
      return () => {
        project.mark = sent
      }
    },
    neverSaved() {
      saved.mark = ''
    },
  }
}
