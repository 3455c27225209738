import { markRaw } from 'vue'
import { deployment } from '#common/deployment'
import { inTurn } from '#common/in-turn'
import type { IdeGui } from '#ide/gui/host/ide-gui'
import { knowFile, knownFiles } from '#platform/storage/known-files'
import { keepOnLeaving } from '../shell/keep-on-leaving'
import { $vmessage } from '../shell/services/toast'
import { leaveField } from './ide-frame'
import { latestRun } from './latest-run'
import { leftWork } from './left-work'
import { newWorkId } from './new-work-id'
import { onlyHere } from './open-windows'
import { kindOf } from './project-kind'
import { saveBeforeLeaving } from './save-before-leaving'
import {
  afterDemonstration,
  keptProjects,
  leaveClosedBehind,
  leaveOwnBehind,
  leaveProjectBehind,
  opensAgain,
  originalProject,
  type StoredProject,
  saveLeftBehind,
  storedProject,
  takeOver,
  thisPlace,
} from './stored-project'

/** The IDE as the class drives it: with a copy of the open project on this computer. */
export interface IdeHandle extends IdeGui {
  /** As an editor of a closing window; see `OpenWork`. */
  readonly coversSaving: true
  /** Keeps the open project, so that a page that is loaded anew can open it again. */
  saveLocalProject(): Promise<void>
  /** The same while the student goes on, perhaps in a dialog that holds something for the project. Never fails. */
  keepAsItIs(): Promise<void>
  /** Opens what was kept for this class or window; answers whether anything was. */
  loadLocalProject(): Promise<boolean>
  /**
   * Call it before another project comes: keeps the open one on this computer or, without room there, with the service.
   * False when neither works and the student stays with it.
   */
  makeRoom(): Promise<boolean>
  /** Another project has taken the place of the kept one; what was unsaved of that goes to the student's works. */
  leaveLocalProject(): Promise<void>
  clearLocalProject(): Promise<void>
  /** Opens a project of the teacher. The student's own waits until `showOriginal`, however many come before that. */
  showTeachers(url: string): Promise<void>
  /** Whether the teacher's project has taken the place of the student's own. */
  showsTeachers(): Promise<boolean>
  /** Opens the student's own project again, as it was. Without one that waits it does nothing. */
  showOriginal(): Promise<void>
  /** Stage and blocks fill the page no more. */
  leaveFullScreen(): void
  /** The frame is going away: nothing is kept any more. */
  release(): void
}

/** As a teacher's IDE tells of it, so that older IDEs understand it, too. */
const withoutFullScreen = { stageFullScreen: false, workspaceFullScreen: false }
const withoutDialogs = {
  backdropLibState: false,
  cameraState: false,
  costumeLibState: false,
  soundLibState: false,
  spriteLibState: false,
  soundRecorderState: false,
  paintState: false,
  soundEditorState: false,
  dirPopover: false,
}

/** Whose work it is, and in which class: `roomId` is unset outside one. */
export interface WorkPlace {
  readonly me: { id?: number }
  readonly roomId: unknown
}

/**
 * Edits that the IDE does not report, such as moved blocks and painted pictures, are looked for this often. A computer that
 * is shut down ends the browser without a word: what has been made since is gone.
 */
const lookPause = 3000
/** After so long the service may take what it has refused. */
const bringPause = 20_000
/** Milliseconds after which a project that is being opened may never come. */
const openingLimit = 4000

/** Adds the operations to the IDE's own object. */
export function adaptIde(ide: IdeGui, controller: WorkPlace): IdeHandle {
  const loadProject = ide.loadProject.bind(ide)
  /** What `projectData` holds, or need not hold since the page opens it by itself. */
  let kept = ide.openProject

  /** The IDE refuses a project while another one is being opened. */
  const inOrder = inTurn()
  const oneByOne = <Result>(run: () => Promise<Result>) =>
    inOrder(async () => {
      // The student may be opening one, too. An older IDE does not tell.
      await ide.hasOpened?.()
      return run()
    })
  const hasOpened = () => oneByOne(async () => {})

  async function readProject(): Promise<StoredProject> {
    const { workId, workFile, givenId, unsaved, sample } = ide.openProject
    return {
      file: await ide.getProjectData({ noNeedRes: true, auto: true, withHeld: true }),
      name: ide.getProjectName(),
      student: controller.me.id,
      place: await thisPlace(controller.roomId),
      kind: ide.works.storedEnding,
      workId,
      workFile,
      givenId,
      files: knownFiles(),
      unsaved,
      sample,
    }
  }

  let clearings = 0
  const save = latestRun(async () => {
    const late = new Promise<'late'>(done => setTimeout(done, openingLimit, 'late'))
    // What was open before it is kept already, and nobody shall have to wait for it.
    if ((await Promise.race([hasOpened(), late])) === 'late') return
    const before = clearings
    const project = ide.openProject
    const read = await readProject()
    if (clearings !== before) return
    await storedProject.write(read)
    kept = project
  })

  /** Adds what open dialogs hold for the project: that takes time, so only who leaves it waits. An older IDE cannot. */
  const addHeld = async () => ide.addHeld?.().catch(() => {})

  /** Puts the open project away before another one comes: once more when the student has gone on meanwhile. */
  async function putAway(keep: () => Promise<void>): Promise<void> {
    leaveField()
    await addHeld()
    let mark: string
    do {
      mark = ide.openProject.mark
      await keep()
      // What is painted meanwhile counts as a change only once its picture is stored.
      await addHeld()
    } while (mark !== ide.openProject.mark)
  }

  const isOwn = async (project: StoredProject) =>
    project.student === controller.me.id && (await kindOf(project)) === ide.works.storedEnding

  /** Of the project that has closed last, and of those that wait to be brought, by their ids. */
  let lastCover: Promise<Blob | undefined> | undefined
  const covers = new Map<string, typeof lastCover>()
  const openNext = async (open: () => Promise<void>) => {
    const stage = ide.openProject.unsaved ? ide.keepCover() : undefined
    try {
      await open()
    } finally {
      lastCover = stage?.().catch(() => undefined)
    }
  }

  /** What runs in the frame never ends when that goes away. The page around it may live on, and its next IDE must save. */
  let endWaits = () => {}
  const gone = new Promise<never>((_, fail) => (endWaits = () => fail(new Error('The IDE has gone'))))
  gone.catch(() => {})

  const bringLeftBehind = latestRun(() =>
    onlyHere('leftBehind', () =>
      saveLeftBehind(isOwn, ide.works.givesIds ? newWorkId : async () => '', async (project, place) => {
        const { file, name } = project
        const cover = await Promise.race([covers.get(place), gone])
        const { id, ...kind } = await leftWork(project)
        await Promise.race([
          ide.saveProjectOnProgress({ ...kind, closedProject: { file, name, id, cover } }),
          gone,
        ])
        covers.delete(place)
        $vmessage.success(`没有保存的作品“${name}”，已经存到作品中心了`)
      }),
    ),
  )

  async function keepEdits(): Promise<void> {
    const { mark, unsaved, givenId } = ide.openProject
    const isKept = mark === kept.mark && unsaved === kept.unsaved && givenId === kept.givenId
    if (!isKept) await save().catch(() => {})
  }
  const endKeeping = keepOnLeaving(async waits => {
    // A page that is merely hidden goes on with it.
    if (waits) leaveField()
    await keepEdits()
    if (!waits) return
    await addHeld()
    await keepEdits()
  })
  const looking = setInterval(keepEdits, lookPause)
  const bringing = setInterval(() => {
    onlyHere('leftBehind', leaveClosedBehind)
      .then(bringLeftBehind)
      .catch(() => {})
  }, bringPause)

  /** Opens a kept project as it was. */
  async function reopen(project: StoredProject): Promise<void> {
    knowFile(...(project.files ?? []))
    const address = URL.createObjectURL(project.file)
    await oneByOne(() => ide.reopenProject(address, project, project.sample)).finally(() =>
      URL.revokeObjectURL(address),
    )
    kept = ide.openProject
  }

  /** The student's own project during a demonstration, on a computer without room for it. */
  let unkeptOriginal: StoredProject | undefined
  const readOriginal = async () => unkeptOriginal ?? (await originalProject.read().catch(() => undefined))

  const showGui = (data: object) => ide.synCaptureEvent({ eventType: 'updateGui', data })

  const operations = {
    leaveFullScreen: () => showGui(withoutFullScreen),
    coversSaving: true as const,
    // What the service has needs no room here.
    async saveLocalProject() {
      await addHeld()
      await save().catch(error => {
        if (ide.openProject.unsaved) throw error
      })
    },
    keepAsItIs: () => save().catch(() => {}),
    async loadLocalProject() {
      const page = await thisPlace(controller.roomId)
      const kept = (await keptProjects().catch(() => [])).map(each => afterDemonstration(each, page))
      const own = await Promise.all(kept.map(({ open }) => open && isOwn(open)))
      const { workFile } = ide.openProject
      const found = kept.find(({ open }, index) => own[index] && opensAgain(open!, page, workFile))
      if (found?.window !== page.window) await leaveOwnBehind()
      if (found) await takeOver(found).catch(() => {})
      bringLeftBehind().catch(() => {})
      if (!found) return false
      try {
        // On a slow computer the student may have begun in the project that was shown first.
        if (ide.openProject.unsaved) await leaveProjectBehind(await readProject())
        await reopen(found.open!)
      } catch (error) {
        // Before the project that is open now takes its place.
        await leaveOwnBehind()
        throw error
      }
      return true
    },
    async makeRoom() {
      const isKept = await putAway(save).then(
        () => true,
        () => false,
      )
      if (isKept || !ide.openProject.unsaved) return true
      const isSaved = await saveBeforeLeaving(() => ide.saveProjectOnProgress(), {
        isShown: true,
        isLast: true,
      })
      // What is kept is older.
      if (isSaved) await storedProject.remove().catch(() => {})
      return isSaved !== undefined
    },
    async leaveLocalProject() {
      clearings++
      unkeptOriginal = undefined
      const place = await leaveOwnBehind()
      if (place) covers.set(place, lastCover)
      bringLeftBehind().catch(() => {})
    },
    async clearLocalProject() {
      clearings++
      await storedProject.remove()
    },
    async showTeachers(url: string) {
      if (!(await operations.showsTeachers())) {
        await hasOpened()
        try {
          await putAway(async () => originalProject.write(await readProject()))
        } catch {
          if (!(await operations.makeRoom())) throw new Error('The student stays with the own project')
          unkeptOriginal = await readProject()
        }
      }
      await operations.loadProject(url)
      await save().catch(() => {})
    },
    showsTeachers: async () => (await readOriginal()) !== undefined,
    async showOriginal() {
      const project = await readOriginal()
      if (!project) return
      // The teacher's screen goes with the teacher's project.
      const leaveTeachers = () => showGui({ ...withoutFullScreen, ...withoutDialogs })
      leaveTeachers()
      // Behind a picture of the teacher's that is still on its way the IDE drops that together with the project.
      await reopen(project).finally(leaveTeachers)
      await save().catch(() => {})
      unkeptOriginal = undefined
      await originalProject.remove().catch(() => {})
      // There is more room now.
      await keepEdits()
    },
    loadProject: (url: string, sample?: Parameters<typeof loadProject>[1]) =>
      oneByOne(() => openNext(() => withSecondHost(url, address => loadProject(address, sample)))),
    release() {
      clearInterval(looking)
      clearInterval(bringing)
      endKeeping()
      endWaits()
      // The next IDE may be there already.
      if (window.tavoIdeReplaces === replace) window.tavoIdeReplaces = undefined
    },
  }
  /** The student opens another project in the IDE itself: what is unsaved of this one goes to the student's works. */
  const replace = async (open: () => Promise<void>) => {
    const inDemonstration = await operations.showsTeachers()
    // There the own project waits for the end.
    if (!inDemonstration && !(await operations.makeRoom())) return
    // In one turn: a demonstration that begins meanwhile finds the next project in its place.
    await oneByOne(async () => {
      if (inDemonstration !== (await operations.showsTeachers())) return
      const { mark } = ide.openProject
      await openNext(open)
      // One that could not be opened has left the edits where they were.
      const hasFailed = ide.openProject.unsaved && ide.openProject.mark === mark
      if (!inDemonstration && !hasFailed) await operations.leaveLocalProject()
    })
    await operations.saveLocalProject().catch(() => {})
  }
  window.tavoIdeReplaces = replace
  return markRaw(Object.assign(ide, operations))
}

/** What the content host fails to give is asked of the storage behind it. */
async function withSecondHost(url: string, load: (address: string) => Promise<void>): Promise<void> {
  try {
    await load(url)
  } catch (failure) {
    const hosts = deployment().contentHosts.find(({ content }) => url.includes(content))
    if (!hosts) throw failure
    await load(url.replace(hosts.content, hosts.storage))
  }
}
