import type { BlocksWorkspaceSvg } from '#ide/blocks/library'
import { makeToolboxXml } from '#ide/blocks/toolbox'
import type { DrawableTarget } from '#ide/vm/drawable-target'

/** The palette of a target, without the blocks that programs cannot run. */
export function paletteOf({ isStage, id, runtime }: DrawableTarget): string {
  const palette = new DOMParser().parseFromString(makeToolboxXml(isStage, id), 'text/xml')
  for (const category of palette.querySelectorAll('category')) {
    const blocks = [...category.querySelectorAll(':scope > block')]
    const idle = blocks.filter(block => !runtime.knowsBlock(block.getAttribute('type') ?? ''))
    // One that has but a label tells the student something.
    if (blocks.length && idle.length === blocks.length) category.remove()
    for (const block of idle) block.remove()
  }
  return new XMLSerializer().serializeToString(palette)
}

/** Draws the palette on the next turn, once for all requests, and then does what waited for the new blocks. */
export class PaletteRefresh {
  #timer?: ReturnType<typeof setTimeout>
  #waiting: (() => void)[] = []

  constructor(
    private readonly workspace: BlocksWorkspaceSvg,
    private readonly document: () => string,
  ) {}

  request() {
    clearTimeout(this.#timer)
    this.#timer = setTimeout(() => this.#draw())
  }

  #draw() {
    this.#timer = undefined
    this.workspace.updateToolbox(this.document())
    for (const write of this.#waiting.splice(0)) write()
  }

  /** Writes into blocks of the palette; not into those that are about to be replaced. */
  write(write: () => void) {
    if (this.#timer) this.#waiting.push(write)
    else write()
  }

  dispose() {
    clearTimeout(this.#timer)
  }
}

const positionShadows = ['glide', 'glide1', 'move', 'set']

/** Shows the sprite's place in the blocks that move it there. */
export function writePosition(workspace: BlocksWorkspaceSvg, { x, y }: { x: number; y: number }) {
  const blocks = workspace.getFlyout()?.getWorkspace()
  for (const prefix of positionShadows)
    for (const [axis, value] of Object.entries({ x, y })) {
      const field = blocks?.getBlockById(prefix + axis)?.inputList[0]?.fieldRow[0]
      field?.setValue(String(Math.round(value)))
    }
}
