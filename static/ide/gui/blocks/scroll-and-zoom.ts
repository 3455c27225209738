import type { Area } from '#ide/blocks/later-scripts'
import type { BlocksWorkspaceSvg } from '#ide/blocks/library'
import type { WorkspaceMetrics } from '#ide/vm/project-model'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { captureEvent } from '../mirror/capture'

/** Remembers for each target how far its scripts are scrolled and zoomed, and has it saved with the project. */
export class Views {
  #metrics: WorkspaceMetrics = {}
  #isStill = false
  /** Another IDE tells the views, until somebody touches the scripts here. */
  #isFollowing = false

  constructor(
    private readonly vm: VirtualMachine,
    private readonly workspace: BlocksWorkspaceSvg,
  ) {
    const { translate, zoom } = workspace
    workspace.translate = (...args) => {
      translate.apply(workspace, args)
      this.record()
    }
    workspace.zoom = (...args) => {
      zoom.apply(workspace, args)
      this.record()
    }
    const letGo = () => {
      this.#isFollowing = false
    }
    for (const touch of ['pointerdown', 'wheel'])
      workspace.getInjectionDiv().addEventListener(touch, letGo, { capture: true, passive: true })
  }

  /** The view that is there, for a target that is shown for the first time. */
  recordFirst() {
    const id = this.vm.editingTarget?.id
    if (id && !this.#metrics[id]) this.record()
  }

  private record() {
    const { vm, workspace } = this
    const id = vm.editingTarget?.id
    if (!id || this.#isStill || this.#isFollowing) return
    const { scrollX, scrollY, scale } = workspace
    const old = this.#metrics[id]
    if (old && old.scrollX === scrollX && old.scrollY === scrollY && old.scale === scale) return
    this.#set({ ...this.#metrics, [id]: { scrollX, scrollY, scale } })
    const data = JSON.stringify(this.#metrics)
    captureEvent(vm, workspace, { eventType: 'updataWorkspaceMetrics', data }, old?.scale === scale)
  }

  /** The part of the scripts that the edited target shows, in their own units. */
  get area(): Area {
    const { scrollX, scrollY, scale } = this.#metrics[this.vm.editingTarget?.id ?? ''] ?? this.workspace
    const { width, height } = this.workspace.getMetricsManager().getViewMetrics()
    const [left, top] = [-scrollX / scale, -scrollY / scale]
    return { left, top, right: left + width / scale, bottom: top + height / scale }
  }

  #set(metrics: WorkspaceMetrics) {
    this.#metrics = metrics
    this.vm.setWorkspaceMetrics(metrics)
  }

  /** Loading moves the view several times; nothing of that counts. */
  keepStill(load: () => void) {
    this.#isStill = true
    try {
      load()
      this.#show()
    } finally {
      this.#isStill = false
    }
  }

  /** Another project has brought its views along. */
  takeOver(metrics: WorkspaceMetrics) {
    this.#isFollowing = false
    this.#set(metrics)
    this.keepStill(() => {})
    this.recordFirst()
  }

  /**
   * Shows what another IDE does. Scripts that are still to come may not reach so far yet, and the library then moves
   * the view: that doesn't count either.
   */
  follow(metrics: WorkspaceMetrics) {
    this.#isFollowing = true
    this.#set({ ...this.#metrics, ...metrics })
    this.keepStill(() => {})
  }

  #show() {
    const view = this.#metrics[this.vm.editingTarget?.id ?? '']
    if (!view) return
    const { workspace } = this
    if (workspace.scale !== view.scale) workspace.setScale(view.scale)
    workspace.scroll(view.scrollX, view.scrollY)
  }
}
