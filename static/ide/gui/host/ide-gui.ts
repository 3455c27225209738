import { renderIde } from '../layout/render-ide'
import { hasOpened } from '../mirror/another-project'
import { type SentEvent, setCaptureInterval, stopCapture } from '../mirror/capture'
import { startCapture } from '../mirror/follow-gui-state'
import { synCaptureEvent } from '../mirror/replay'
import type { IdeLoadResult } from '../page'
import type { Product } from '../product'
import { getProjectData, type ProjectDataOptions } from '../session/export-project'
import { leaveMissingHomework } from '../session/leave-homework'
import { runSession } from '../session/run-session'
import { createSession, type IdeSession } from '../session/session'
import { setUserInfo } from '../session/student'
import type { EditState } from '../session/unsaved-edits'
import type { Sample } from '../store/project'
import { setToken } from '../store/token'
import { giveId, givenId } from '../works/new-id'
import { saveProjectOnProgress } from '../works/save-for-host'
import type { SaveOptions, SaveReply } from '../works/save-options'
import { sending } from '../works/sending'
import type { WorkFormat } from '../works/work-format'
import { defaultListeners, type HostListeners } from './listeners'
import { installTabletExports } from './tablet-exports'

/** The open project as a host needs to know it that keeps a copy. */
export interface OpenProject extends EditState {
  /** Id of its work on the service, or "". */
  workId: string
  /** Address of what the service has of that work. */
  workFile: string
  /** Id under which it was sent, while no answer has come: the service may have it. */
  givenId?: string
  /** What the lesson has handed over with it. */
  sample: Sample | null
}

/**
 * The IDE as its host drives it: the page global `tavoIde`. Hosts wrap its methods and add members of their own, so
 * nothing in the IDE may rely on these being the ones below. Hosts are also updated alone: the names stay as they are.
 */
export class IdeGui {
  readonly listenerList: HostListeners = defaultListeners()
  readonly defaultOptionMenu = { save: true, send: true, commit: false, share: true }
  readonly #session: IdeSession
  /** Missing in products that ask nothing this way. */
  readonly customConfirm?: IdeSession['layers']['customConfirm']

  constructor(root: HTMLElement, onLoaded: (result: IdeLoadResult) => void, product: Product) {
    this.#session = createSession(product, onLoaded)
    if (product.hasConfirm) this.customConfirm = this.#session.layers.customConfirm
    renderIde(root, this.#session, () => {
      installTabletExports(this.#session)
      runSession(this.#session)
    })
    console.log(`ideVersion: ${product.version}`)
  }

  /** A save can reach the service; hosts ask about unsaved work only then. */
  readonly canSave = true

  /** How this editor's works are kept. */
  get works(): WorkFormat {
    return this.#session.product.works
  }

  /** Adds what open dialogs hold for the project: ask for it before the project closes. */
  addHeld(): Promise<void> {
    return this.#session.edits.addHeld()
  }

  getProjectData(options?: ProjectDataOptions): Promise<Blob> {
    return getProjectData(this.#session, options)
  }

  /** Afterwards the open project has no id on the service. */
  loadProject(url: string, sample?: Sample): Promise<void> {
    return this.#session.loadNewProject(url, sample)
  }

  /** Opens a project again as it was open before: as the same work, and perhaps with edits that no save has sent. */
  async reopenProject(
    url: string,
    {
      workId,
      workFile = '',
      givenId,
      unsaved,
    }: Pick<OpenProject, 'workId' | 'givenId' | 'unsaved'> & { workFile?: string },
    sample: Sample | null = null,
  ): Promise<void> {
    await this.#session.loadNewProject(url, sample, workId, workFile)
    if (givenId) giveId(this.#session.openWork.current(), givenId)
    if (unsaved) this.#session.edits.neverSaved()
  }

  get openProject(): OpenProject {
    const { openWork, edits, store } = this.#session
    const { sample } = store.getState().scratchGui.project
    const work = openWork.current()
    const { id: workId, file: workFile } = work
    return { workId, workFile, givenId: givenId(work), sample, ...edits.now() }
  }

  /**
   * Nothing that was kept has opened. If the page's homework did not come either, the default project is none.
   * @param isMissing the host knows that it did not
   */
  leaveMissingHomework(isMissing: boolean): void {
    leaveMissingHomework(this.#session, isMissing)
  }

  /** What is on its way to the service of the open project: resolves however that ends. Unset when nothing is. */
  get sending(): Promise<unknown> | undefined {
    return sending()
  }

  /** Resolves when no project is being opened any more, by whomever. */
  hasOpened(): Promise<unknown> {
    return hasOpened()
  }

  getProjectCover(): Promise<string> {
    return this.#session.vm.getProjectCover()
  }

  /** The stage as it is now, for a cover that is fetched when the project has closed. It must be fetched, or it stays. */
  keepCover(): (() => Promise<Blob | undefined>) | undefined {
    const { vm, product } = this.#session
    return product.works.hasCover ? vm.keepProjectCover() : undefined
  }

  getProjectName(): string {
    return this.#session.vm.runtime.getProjectName()
  }

  saveProject(
    relation_id?: string | number,
    operation_guide?: string,
    description?: string,
  ): Promise<SaveReply> {
    return saveProjectOnProgress(this.#session, { relation_id, operation_guide, description })
  }

  saveProjectOnProgress(options?: SaveOptions): Promise<SaveReply> {
    return saveProjectOnProgress(this.#session, options ?? undefined)
  }

  setProjectName(name: string): void {
    if (name) this.#session.vm.runtime.setProjectName(name)
  }

  setUserInfo(user?: { nickname?: string }): void {
    setUserInfo(this.#session.vm, user)
  }

  getIdeVersion(): string {
    return this.#session.product.version
  }

  setToken(token: string): void {
    this.#session.store.dispatch(setToken(token))
  }

  addListener<Name extends keyof HostListeners>(name: Name, listener: HostListeners[Name]): void {
    if (typeof this.listenerList[name] === 'function') this.listenerList[name] = listener
    else console.error('ERR no listener ', name)
  }

  pause(): void {
    this.#session.vm.pause()
  }

  restart(interval?: number): void {
    this.#session.vm.start(interval)
  }

  stopStage(): void {
    this.#session.vm.stopAll()
  }

  /** The program goes on, and is not heard. */
  silence(on: boolean): void {
    this.#session.vm.runtime.audioEngine?.silence(on)
  }

  noticeBeginClass(value?: unknown): void {
    console.log('noticeBeginClass', value)
  }

  noticeEndClass(value?: unknown): void {
    console.log('noticeEndClass', value)
  }

  customAlert(message?: string, title?: string, onClick?: () => void): void {
    this.#session.layers.customAlert(message, title, onClick)
  }

  setIdeState(): void {}

  /**
   * Tells every change of the project and the screen from now on, while it is made: `take` must only queue it. Stop
   * before changes of another IDE are repeated here.
   */
  startCapture(take: (event: SentEvent) => void, milliseconds?: number): void {
    startCapture(this.#session, take, milliseconds)
  }

  stopCapture(): void {
    stopCapture()
  }

  setCaptureInterval(milliseconds: number): void {
    setCaptureInterval(milliseconds)
  }

  /** Repeats a change that another IDE has told. It never fails, whatever the event holds. */
  synCaptureEvent(event: unknown): void {
    synCaptureEvent(this.#session, event)
  }
}
