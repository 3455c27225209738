import type { RenderWebGL } from '#ide/render/renderer'
import { GRID_LAYER } from '#ide/vm/layer-groups'
import type { GridType } from '../store/stage-grid'
import { drawGridPicture } from './grid-picture'

/** The coordinate grid on top of the stage's picture. */
export class StageGrid {
  readonly #renderer: RenderWebGL
  #drawableId?: number
  #skinId?: number

  constructor(renderer: RenderWebGL) {
    this.#renderer = renderer
  }

  /** Draws the grid anew, for the stage as it is now; 0 takes it away. */
  show(type: GridType): void {
    this.#remove()
    if (type === 0) return
    const renderer = this.#renderer
    const ratio = window.devicePixelRatio || 1
    const skinId = renderer.createBitmapSkin(drawGridPicture(type, renderer.getNativeSize(), ratio), ratio)
    const drawableId = renderer.createDrawable(GRID_LAYER)!
    renderer.updateDrawableProperties(drawableId, { skinId, visible: true })
    this.#drawableId = drawableId
    this.#skinId = skinId
  }

  #remove(): void {
    const renderer = this.#renderer
    if (this.#drawableId !== undefined) renderer.destroyDrawable(this.#drawableId, GRID_LAYER)
    // Opening a project drops all pictures, this one too.
    if (this.#skinId !== undefined && renderer._allSkins[this.#skinId]) renderer.destroySkin(this.#skinId)
    this.#drawableId = undefined
    this.#skinId = undefined
  }
}
