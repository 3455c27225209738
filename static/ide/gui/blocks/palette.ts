import { urgentTurn } from '#common/next-turn'
import type { BlocksWorkspaceSvg } from '#ide/blocks/library'
import { makeToolboxXml } from '#ide/blocks/palette-contents'
import type { DrawableTarget } from '#ide/vm/drawable-target'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { errorText, logFailure } from '../log'

/** The palette of a target, with what extensions have brought up to now. */
export function paletteOf({ isStage, id, runtime }: DrawableTarget): string {
  const piece = (extension: string, withWrapper = false) => {
    const category = runtime._blockInfo.find(other => other.id === extension)
    return category && runtime.getCategoryBlocksXML(category, withWrapper, isStage)
  }
  return makeToolboxXml(isStage, id, piece('pen', true), piece('music'), piece('videoSensing'))
}

/** The palette's categories alone, without their blocks. */
export function categoriesOf(palette: string): Element {
  const { documentElement } = new DOMParser().parseFromString(palette, 'text/xml')
  for (const category of documentElement.children) {
    category.replaceChildren()
    category.removeAttribute('custom')
  }
  return documentElement
}

/** Fetches the extensions that the palette shows. Without one it merely lacks its blocks. */
export function fetchExtensions({ extensionManager }: VirtualMachine): void {
  for (const id of extensionManager.known)
    extensionManager
      .loadExtensionURL(id)
      .catch(error => logFailure('load_extension', ['blocks'], `${id}: ${errorText(error)}`))
}

/** Draws the palette on the next turn, once for all requests. */
export class PaletteRefresh {
  #timer?: ReturnType<typeof setTimeout>
  #requests = 0

  constructor(
    private readonly workspace: BlocksWorkspaceSvg,
    private readonly document: () => string,
  ) {}

  request(delay = 0) {
    this.dispose()
    this.#timer = setTimeout(() => this.#draw(), delay)
  }

  /** Somebody waits for the first blocks: they come before the next frame. */
  async requestUrgently() {
    this.dispose()
    const request = this.#requests
    await urgentTurn()
    if (request === this.#requests) this.#draw()
  }

  #draw() {
    this.workspace.updateToolbox(this.document())
  }

  dispose() {
    clearTimeout(this.#timer)
    this.#requests++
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
