import { serializeTarget } from '#ide/vm/file/writer'
import type { Addition } from '#ide/vm/save-project'
import type { VirtualMachine } from '#ide/vm/virtual-machine'

export interface EditState {
  /** Differs after every edit, also of what a dialog holds, but not by what a running program does. */
  mark: string
  /** The project holds edits that no save has brought to the service. */
  unsaved: boolean
}

/** What an open dialog holds for the project. */
export interface Held {
  /** Adds it to the project; that takes time. */
  add(): Promise<void>
  /** What that would add. The student may still want nothing of it. */
  addition(): Addition | Promise<Addition>
}

export interface Edits {
  /** Hands back what ends it. Whatever is changed is held anew. */
  hold(held: Held): () => void
  /** Adds all that is held: for whoever saves the project, or leaves it. */
  addHeld(): Promise<void>
  /** All that is held, for a copy of the project: the page may end without a word. */
  additions(): Promise<Addition[]>
  now(): EditState
  /** Ask for it when the file of a save is made, with all pictures there, and call it when the service has the file. */
  saving(): () => void
  /**
   * The student has shown, hidden, moved or changed a readout. What the project holds of them can't be compared:
   * programs show readouts, too, and new ones find their places by themselves.
   */
  readoutArranged(): void
  /** The service has not seen the open project as it is. */
  neverSaved(): void
  /** The service calls the open project so. Its file may hold an older name; that makes no edit. */
  takeName(name: string): void
  /** Loads again what was loaded last. The service may have another state since, or never had this one. */
  reset(): Promise<void>
}

export function followEdits(vm: VirtualMachine): Edits {
  /** What the service has; another object for every project that is opened. */
  let saved = { name: '', mark: '', isAsLoaded: true }
  const { runtime } = vm
  const name = () => runtime.getProjectName()
  let arrangements = 0
  const read = () => {
    const sprites = runtime.targets.filter(({ isOriginal }) => isOriginal)
    const { STAGE_WIDTH, STAGE_HEIGHT } = runtime
    const targets = sprites.map(sprite => serializeTarget(sprite))
    return JSON.stringify([STAGE_WIDTH, STAGE_HEIGHT, arrangements, targets])
  }
  vm.on('PROJECT_LOAD_Finished', ({ wholeProject, isPutBack }) => {
    if (wholeProject && !isPutBack && !vm.isProjectMissing)
      saved = { name: name(), mark: read(), isAsLoaded: true }
  })
  /** With a number each, which no other has. */
  const held = new Map<Held, number>()
  let holds = 0
  return {
    hold(item) {
      held.set(item, ++holds)
      return () => void held.delete(item)
    },
    async addHeld() {
      // The open paint board puts its drawing in.
      vm.emit('PROJECT_WILL_BE_READ')
      await Promise.all([...held.keys()].map(({ add }) => add()))
      await Promise.allSettled(vm.pendingPictures)
    },
    async additions() {
      const all = await Promise.allSettled([...held.keys()].map(async ({ addition }) => addition()))
      return all.flatMap(each => (each.status === 'fulfilled' ? each.value : []))
    },
    now() {
      vm.emit('PROJECT_WILL_BE_READ')
      const mark = read()
      // A picture has no name before it is in the store.
      return {
        mark: [name(), mark, ...held.values()].join(),
        unsaved: name() !== saved.name || mark !== saved.mark || vm.pendingPictures.size + held.size > 0,
      }
    },
    saving() {
      const project = saved
      const sent = { name: name(), mark: read(), isAsLoaded: false }
      return () => void Object.assign(project, sent)
    },
    readoutArranged() {
      arrangements++
    },
    neverSaved() {
      Object.assign(saved, { mark: '', isAsLoaded: false })
    },
    takeName(known) {
      vm.showProjectName(known)
      saved.name = name()
    },
    async reset() {
      const before = saved
      await vm.resetProject()
      // The same file may get other ids.
      if (before.isAsLoaded) before.mark = read()
      saved = before
      vm.showProjectName(before.name)
    },
  }
}
