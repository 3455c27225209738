import { laterScripts } from '#ide/blocks/later-scripts'
import type { BlocksWorkspaceSvg } from '#ide/blocks/library'
import { tellNow } from '#ide/blocks/tell-now'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { endAll } from '../session/end-all'

/**
 * Behind another tab nothing has a size, and blocks that are drawn there come out wrong. In sight again they are drawn
 * anew, but only if they must be: no step can be undone after that.
 */
export class HiddenScripts {
  /** What the program had when the pane went. */
  #before: string | undefined
  #areWrong = false
  readonly dispose: () => void

  constructor(
    private readonly vm: VirtualMachine,
    private readonly workspace: BlocksWorkspaceSvg,
    pane: HTMLElement,
  ) {
    const note = () => {
      this.#areWrong ||= !pane.clientWidth
    }
    const hear = ({ isUiEvent }: { isUiEvent: boolean }) => {
      if (!isUiEvent) note()
    }
    workspace.addChangeListener(hear)
    this.dispose = endAll([vm.on('workspaceUpdate', note), () => workspace.removeChangeListener(hear)])
  }

  hide() {
    tellNow(this.workspace)
    this.#before = this.#inProgram()
    this.#areWrong ||= laterScripts(this.workspace).areComing
  }

  /** Hands back whether they were hidden. */
  show(): boolean {
    const [before, areWrong] = [this.#before, this.#areWrong]
    this.#before = undefined
    this.#areWrong = false
    if (before === undefined) return false
    if (areWrong || before !== this.#inProgram()) this.vm.refreshWorkspace()
    // It names the costumes and sounds, which may be others now.
    else this.workspace.getToolbox()?.redraw()
    return true
  }

  #inProgram() {
    const { editingTarget } = this.vm
    return editingTarget?.blocks.toXML(editingTarget.comments) ?? ''
  }
}
