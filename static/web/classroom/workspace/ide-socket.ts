import { shallowReactive, watch } from 'vue'
import { inTurn } from '#common/in-turn'
import {
  type JoinAnswer,
  type ScratchSwitch,
  type ScratchSwitchConfirm,
  SnapshotStatus,
  SocketEvent,
  type WatchedProject,
} from '#common/school/class-socket'
import type { HostListeners } from '#ide/gui/host/listeners'
import type { SentEvent } from '#ide/gui/mirror/capture'
import type { IdeHandle } from '../../class-window/ide-adapter'
import { $vmessage } from '../../shell/services/toast'
import type { ClassSocket, SubChannel } from '../connection/class-socket'

/** Between two tries; a refusal comes at once. */
const retryPause = 1000

/** The teacher watches the student's IDE, or shows the own one in its place. */
export class IdeSocket implements SubChannel {
  /** The newest of what teacher and student have sent, under the names that travel. */
  readonly scratchInfo = shallowReactive({
    /** The change that was sent last. */
    data: null as SentEvent | null,
    version: -1,
    status: SnapshotStatus.default,
    fps: 5,
  })
  /** What is on its way to the teacher, in this order: each entry sends one thing, and is tried until it succeeds. */
  queue: (() => Promise<unknown>)[] = []
  /** The queue that is being sent; one that was emptied is another one. */
  #sending: IdeSocket['queue'] | undefined
  /** Whose project is open changes step by step. */
  readonly #change = inTurn()
  /** Whether the teacher's project is there, so that its changes can be repeated. */
  #shown: Promise<boolean> = Promise.resolve(true)

  constructor(
    /** Without an IDE there is nothing to watch. */
    readonly work: { readonly ide: IdeHandle | null },
    readonly socket: ClassSocket,
  ) {}

  get ide() {
    return this.work.ide
  }

  init(): void {
    if (!this.ide) return
    this.socket.on<ScratchSwitch>(SocketEvent.SCRATCH_SWITCH, (change, answer) => this.#take(change, answer))
    this.socket.on<{ data: SentEvent }>(SocketEvent.SCRATCH_CHANGE, async ({ data }, answer) => {
      // What comes late has no place in the student's own project.
      if ((await this.#shown) && this.scratchInfo.status === SnapshotStatus.synsnapshot)
        this.ide?.synCaptureEvent(data)
      if (!data.n) answer({ code: 0 })
    })
    this.ide.addListener('synNewProjectLisener', project => this.#sendNewProject(project))
  }

  joinInit({ scratch }: JoinAnswer): void {
    const status = scratch?.status ?? SnapshotStatus.default
    if (status === SnapshotStatus.synsnapshot) {
      // A page that has just come may hold the student's own project.
      if (this.scratchInfo.status !== status) this.#shown = this.ide?.showsTeachers() ?? this.#shown
      this.scratchInfo.status = status
      return
    }
    if (this.scratchInfo.status !== status) this.#stop()
    void this.recoveryProject()
  }

  async destroy(): Promise<void> {
    this.#stop()
    await this.recoveryProject()
  }

  #stop(): void {
    this.stopCapture()
    this.clearQueue()
    this.scratchInfo.status = SnapshotStatus.default
  }

  #take({ fps, ...others }: ScratchSwitch, answer: Answer): void {
    const { scratchInfo } = this
    if (fps && fps !== scratchInfo.fps) this.ide?.setCaptureInterval(1000 / fps)
    Object.assign(scratchInfo, others, fps && { fps })
    this.clearQueue()
    if (others.status !== SnapshotStatus.snapshot) this.stopCapture()
    if (others.status === SnapshotStatus.default) void this.recoveryProject()
    else if (others.status === SnapshotStatus.snapshot) void this.#offer(answer)
    else if (others.status === SnapshotStatus.synsnapshot) void this.#follow(others.projectUrl ?? '', answer)
  }

  /** The teacher watches: the project goes first, and every change after it. */
  async #offer(answer: Answer): Promise<void> {
    const queue = this.queue
    await this.recoveryProject()
    if (queue !== this.queue) return
    const project = this.#readProject()
    this.#send(() => project.then(answer, () => {}))
    this.registerIdeCb()
  }

  /** The teacher shows a project. Without it the student goes on with the own one. */
  async #follow(url: string, answer: Answer): Promise<void> {
    const shown = this.showSnapshot(url).then(
      () => true,
      () => false,
    )
    this.#shown = shown
    if (await shown) return answer({ code: 0 })
    if (this.#shown !== shown || this.scratchInfo.status !== SnapshotStatus.synsnapshot) return
    this.#stop()
    await this.recoveryProject()
  }

  async #readProject(): Promise<WatchedProject> {
    const file = await this.ide!.getProjectData({ noNeedRes: true, noRes: false, auto: true })
    return { data: await bytesOf(file), redio: pageSize() }
  }

  /** The student has opened another project while the teacher watches. */
  #sendNewProject(project: Parameters<HostListeners['synNewProjectLisener']>[0]): void {
    if (this.scratchInfo.status !== SnapshotStatus.snapshot) return
    this.clearQueue()
    const content = contentOf(project)
    this.#send(async () => {
      const message = { ...(await content), status: SnapshotStatus.snapshot, redio: pageSize() }
      // Nobody acknowledges it, so it must not get lost here.
      if (!this.socket.status) throw new Error('disconnected')
      await this.socket.emit(SocketEvent.SCRATCH_SWITCH_CONFIRM, message, false)
    })
  }

  registerIdeCb(): void {
    const take = (event: SentEvent) => {
      if (this.scratchInfo.status === SnapshotStatus.snapshot) this.#send(() => this.#sendChange(event))
    }
    this.ide?.startCapture(take, Math.ceil(1000 / this.scratchInfo.fps))
  }

  stopCapture(): void {
    this.ide?.stopCapture()
  }

  /** Each try has a version of its own. */
  async #sendChange(data: SentEvent): Promise<void> {
    const message = { data, version: this.scratchInfo.version + 1 }
    Object.assign(this.scratchInfo, message)
    await this.socket.emit(SocketEvent.SCRATCH_CHANGE, message, !data.n)
  }

  #send(entry: () => Promise<unknown>): void {
    this.queue.push(entry)
    void this.sendQueue()
  }

  async sendQueue(): Promise<void> {
    const queue = this.queue
    if (this.#sending === queue) return
    this.#sending = queue
    while (queue === this.queue && queue[0]) {
      const sent = await queue[0]().then(
        () => true,
        () => false,
      )
      if (sent) queue.shift()
      else await new Promise(done => setTimeout(done, retryPause))
    }
    if (this.#sending === queue) this.#sending = undefined
  }

  clearQueue(): void {
    this.queue = []
  }

  /** Fails when the project does not come, or when the teacher has ended the share before its turn. */
  showSnapshot(url: string): Promise<void> {
    return this.#change(async () => {
      if (this.scratchInfo.status !== SnapshotStatus.synsnapshot) throw new Error('over')
      await this.ide?.showTeachers(url)
    })
  }

  /** Resolves when the student's own project is open: a project that is due must not take the place of the teacher's. */
  async untilOwn(): Promise<void> {
    await new Promise<void>(done => {
      const isOwn = () => this.scratchInfo.status !== SnapshotStatus.synsnapshot
      if (isOwn()) return done()
      const stop = watch(isOwn, () => {
        stop()
        done()
      })
    })
    await this.recoveryProject()
  }

  /** Brings the student's own project back, if it has given way to the teacher's. */
  recoveryProject(): Promise<void> {
    return this.#change(async () => {
      if (this.scratchInfo.status !== SnapshotStatus.synsnapshot) await this.ide?.showOriginal()
    }).catch(() => void $vmessage.error('你的作品没有载入成功，请点击“刷新”'))
  }
}

type Answer = (reply: object) => void

const pageSize = () => ({ w: document.body.clientWidth, h: document.body.clientHeight })

/** Made anew in this window: the socket takes the bytes of the IDE's frame for a plain object. */
const bytesOf = (file: Blob) => new Blob([file]).arrayBuffer()

type Content = Pick<ScratchSwitchConfirm, 'type' | 'data'>

/** A project that only this page can reach goes as its file, any other as its address. */
async function contentOf(project: Parameters<HostListeners['synNewProjectLisener']>[0]): Promise<Content> {
  if ('projectData' in project) return { type: 'binary', data: await bytesOf(project.projectData) }
  const { projectUrl } = project
  const address = { type: 'url', data: projectUrl } as const
  if (new URL(projectUrl, location.href).origin !== location.origin) return address
  // At once: the address may soon be taken back.
  return fetch(projectUrl)
    .then(async reply => ({ type: 'binary', data: await reply.arrayBuffer() }) as const)
    .catch(() => address)
}
