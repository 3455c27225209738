import type { GraphicEffects } from './graphic-effects'

/** Edges in stage units, y upwards. */
export interface Bounds {
  left: number
  right: number
  top: number
  bottom: number
}

export type Pair = [number, number]

export interface DrawableProperties extends Partial<GraphicEffects> {
  position?: Pair
  /** Degrees; 0 draws the skin unturned. */
  direction?: number
  /** Percent along x and y; a negative x mirrors. */
  scale?: Pair
  visible?: boolean
  draggable?: boolean
  skinId?: number
  costumeResolution?: number
  rotationCenter?: Pair
}

/** How the pen draws. */
export interface PenAttributes {
  /** Red, green, blue and alpha from 0 to 1. */
  color4f?: ArrayLike<number>
  /** In stage units. */
  diameter?: number
}

export type ColourBytes = ArrayLike<number>

/** What the program model asks of the stage renderer. Drawables and skins are known by number. */
export interface StageRenderer {
  /** Where the stage stands on the page. */
  readonly canvas?: Pick<HTMLCanvasElement, 'clientWidth' | 'clientHeight'>
  setLayerGroupOrdering(groups: readonly string[]): void
  draw(): void
  /** Draws before the browser next shows the page, once for all that ask. */
  requestDraw(): void
  takeScreenshot(callback: (dataUrl: string) => void): void
  /** What the stage shows now, to be fetched once; nothing when the browser cannot draw it, now or by then. */
  keepStill(): (() => HTMLCanvasElement | undefined) | undefined

  createSVGSkin(svg: string, rotationCenter?: Pair): number
  createBitmapSkin(image: CanvasImageSource | ImageData, resolution: number, rotationCenter?: Pair): number
  createPenSkin(): number
  /** What comes back resolves when the picture is seen. */
  updateSVGSkin(skinId: number, svg: string, rotationCenter?: Pair): Promise<void>
  updateBitmapSkin(
    skinId: number,
    image: CanvasImageSource | ImageData,
    resolution: number,
    rotationCenter?: Pair,
  ): void
  destroySkin(skinId: number): void
  /** Disposes of every skin but the pen layers. */
  clearSkin(): void
  getSkinSize(skinId: number): Pair
  getSkinRotationCenter(skinId: number): Pair
  getCurrentSkinSize(drawableId: number): Pair

  createTextSkin(type: 'say' | 'think', text: string, pointsLeft: boolean): number
  updateTextSkin(skinId: number, type: 'say' | 'think', text: string, pointsLeft: boolean): void
  createSubtitleTextSkin(text: string, width: number): number
  updateSubtitleTextSkin(skinId: number, text: string, width: number): void

  createDrawable(group: string): number | undefined
  destroyDrawable(drawableId: number, group: string): void
  updateDrawableProperties(drawableId: number, properties: DrawableProperties): void
  updateBackground(): void

  getDrawableOrder(drawableId: number): number
  setDrawableOrder(
    drawableId: number,
    order: number,
    group: string,
    isRelative?: boolean,
    minimum?: number,
  ): number | null | undefined
  getSpriteDrawList(): number[]
  resetSpriteDrawList(drawableIds: number[]): void
  penPoint(penSkinId: number, attributes: PenAttributes, x: number, y: number): void
  penLine(penSkinId: number, attributes: PenAttributes, x0: number, y0: number, x1: number, y1: number): void
  penStamp(penSkinId: number, drawableId: number): void
  penClear(penSkinId: number): void
  penLayerReset(): void

  getBounds(drawableId: number): Bounds
  getBoundsForBubble(drawableId: number): Bounds
  /** The drawable under a point of the canvas, in page pixels; -1 when there is none, false when none can be picked. */
  pick(x: number, y: number, width?: number, height?: number, candidates?: number[]): number | false
  isTouchingDrawables(drawableId: number, candidates?: number[]): boolean
  isTouchingColor(drawableId: number, colour: ColourBytes, mask?: ColourBytes): boolean
}
