import { BitmapSkin } from './bitmap-skin'
import { BubbleSvgBuilder } from './bubbles'
import { showBounds } from './debug-picture'
import { Drawable, type DrawableProperties } from './drawable'
import { allEffects } from './effects'
import { type ExtractedColor, type ExtractedDrawable, extractColor, extractDrawable } from './extract'
import { frameContents } from './frame-contents'
import { addToGroup, makeLayers, moveInGroup, removeFromGroup, reorder, runOf } from './layers'
import type { Matrix } from './matrix'
import { type PenAttributes, PenLayerSkin } from './pen-layer-skin'
import type { Uniforms } from './programs'
import {
  clientSpaceToScratchBounds,
  drawableTouching,
  fencedPosition,
  isTouchingDrawables,
  pick,
  touchingBounds,
} from './queries'
import type { Rectangle } from './rectangle'
import type { DrawMode } from './shaders'
import { type Point, type Skin, stageScale } from './skin'
import { isKept, keepStill } from './still'
import { type Color, Surface } from './surface'
import { type Picture, setNearest } from './textures'
import { isTouchingColor, sampleColor3b } from './touching-color'
import { VectorSkin } from './vector-skin'

export interface DrawOptions {
  filter?: (id: number) => boolean
  ignoreVisibility?: boolean
  /** Only these effects show. */
  effectMask?: number
  extraUniforms?: Uniforms
  /** For an answer or the pen layer, which are the same on every screen. */
  isAsked?: boolean
}

/** Draws the stage into a canvas, and answers what is seen on it. */
export class RenderWebGL extends Surface {
  /** Both are indexed by id; what was destroyed leaves a hole. */
  readonly _allDrawables: (Drawable | undefined)[] = []
  readonly _allSkins: (Skin | undefined)[] = []
  #nextDrawableId = 1
  #nextSkinId = 1
  #layers = makeLayers([])
  #backgroundColor: Color = [1, 1, 1, 1]
  #screenshot?: (dataAddress: string) => void
  #frameRequest = 0
  /** All that the picture on the canvas was made of. */
  #shown: unknown[] = []
  readonly #svgTextBubble = new BubbleSvgBuilder()
  /** While this is set no frame is drawn: the first one takes long. */
  isHeld = false
  /** Receives a picture of each query, for looking into them. */
  debugCanvas?: HTMLCanvasElement

  constructor(canvas: HTMLCanvasElement, xLeft: number, xRight: number, yBottom: number, yTop: number) {
    super(canvas)
    this.on('NativeSizeChanged', event => this.onNativeSizeChanged(event))
    this.setStageSize(xLeft, xRight, yBottom, yTop)
    this.resize(...this.getNativeSize())
  }

  setBackgroundColor(red: number, green: number, blue: number): void {
    this.#backgroundColor = [red, green, blue, 1]
  }

  get backgroundColor(): Color {
    return this.#backgroundColor
  }

  setDebugCanvas(canvas: HTMLCanvasElement): void {
    this.debugCanvas = canvas
  }

  onNativeSizeChanged({ newSize: [width, height] }: { newSize: Point }): void {
    this.resizeQueryBuffer(width, height)
    this.updateBackground()
    this.updatePenSkin()
  }

  // Skins

  createBitmapSkin(picture: Picture, resolution?: number, rotationCenter?: Readonly<Point> | null): number {
    const skin = new BitmapSkin(this.#nextSkinId++, this)
    skin.setBitmap(picture, resolution, rotationCenter)
    return this.#keepSkin(skin)
  }

  createSVGSkin(text: string, rotationCenter?: Readonly<Point> | null): number {
    const skin = new VectorSkin(this.#nextSkinId++, this)
    skin.setSVG(text, rotationCenter)
    return this.#keepSkin(skin)
  }

  createPenSkin(): number {
    return this.#keepSkin(new PenLayerSkin(this.#nextSkinId++, this))
  }

  #keepSkin(skin: Skin): number {
    this._allSkins[skin.id] = skin
    return skin.id
  }

  /** What comes back resolves when the picture is there to be drawn. */
  updateSVGSkin(id: number, text: string, rotationCenter?: Readonly<Point> | null): Promise<void> {
    const present = this._allSkins[id]
    const skin = present instanceof VectorSkin ? present : new VectorSkin(id, this)
    const drawn = skin.setSVG(text, rotationCenter)
    if (skin !== present) this.#reskin(id, skin)
    return drawn
  }

  updateBitmapSkin(
    id: number,
    picture: Picture,
    resolution?: number,
    rotationCenter?: Readonly<Point> | null,
  ): void {
    const present = this._allSkins[id]
    const skin = present instanceof BitmapSkin ? present : new BitmapSkin(id, this)
    skin.setBitmap(picture, resolution, rotationCenter)
    if (skin !== present) this.#reskin(id, skin)
  }

  /** Puts another kind of skin under an id, also on the drawables that show it. */
  #reskin(id: number, skin: Skin): void {
    const old = this._allSkins[id]
    this._allSkins[id] = skin
    if (!old) return
    for (const drawable of this.#drawables()) if (drawable.skin === old) drawable.skin = skin
    old.dispose()
  }

  destroySkin(id: number): void {
    this._allSkins[id]!.dispose()
    delete this._allSkins[id]
  }

  /** Drops the skins of a project. The pen blocks go on using their layers in the next one. */
  clearSkin(): void {
    this._allSkins.forEach((skin, id) => {
      if (skin && !(skin instanceof PenLayerSkin)) this.destroySkin(id)
    })
  }

  getSkinSize(id: number): Point {
    return this._allSkins[id]!.size
  }

  getSkinRotationCenter(id: number): Point {
    return this._allSkins[id]!.computedRotationCenter()
  }

  getCurrentSkinSize(drawableId: number): Point {
    return this._allDrawables[drawableId]!.skin?.size ?? [0, 0]
  }

  // Bubbles and subtitles

  createTextSkin(type: string, text: string, pointsLeft: boolean): number {
    return this.createSVGSkin(this.#svgTextBubble.buildString(type, text, pointsLeft), [0, 0])
  }

  updateTextSkin(id: number, type: string, text: string, pointsLeft: boolean): void {
    this.updateSVGSkin(id, this.#svgTextBubble.buildString(type, text, pointsLeft), [0, 0])
  }

  /** The box is at most `width` wide. */
  createSubtitleTextSkin(text: string, width: number): number {
    return this.createSVGSkin(this.#svgTextBubble.buildSubtitleString(text, width), [0, 0])
  }

  updateSubtitleTextSkin(id: number, text: string, width: number): void {
    this.updateSVGSkin(id, this.#svgTextBubble.buildSubtitleString(text, width), [0, 0])
  }

  // Drawables and their order

  setLayerGroupOrdering(groups: readonly string[]): void {
    this.#layers = makeLayers(groups)
  }

  #hasGroup(group: string | undefined, warning: string): group is string {
    const known = group !== undefined && this.#layers.layerGroups.has(group)
    if (!known) console.warn(warning)
    return known
  }

  get drawList(): readonly number[] {
    return this.#layers.drawList
  }

  #drawables(group?: string): Drawable[] {
    const drawables = this.drawList.map(id => this._allDrawables[id]!)
    return group === undefined ? drawables : drawables.filter(drawable => drawable.group === group)
  }

  createDrawable(group: string): number | undefined {
    if (!this.#hasGroup(group, 'Cannot create a drawable without a known layer group')) return undefined
    const id = this.#nextDrawableId++
    this._allDrawables[id] = new Drawable(id, group)
    addToGroup(this.#layers, id, group)
    return id
  }

  destroyDrawable(id: number, group: string): void {
    if (!this.#hasGroup(group, 'Cannot destroy drawable without known layer group.')) return
    if (!removeFromGroup(this.#layers, id, group)) {
      console.warn('Could not destroy drawable that could not be found in layer group.')
      return
    }
    this._allDrawables[id]!.dispose()
    delete this._allDrawables[id]
  }

  updateDrawableProperties(id: number, properties: DrawableProperties): void {
    const drawable = this._allDrawables[id]
    if (!drawable) return
    const { skinId, rotationCenter } = properties
    const skin = skinId === undefined ? undefined : this._allSkins[skinId]
    if (skin) drawable.skin = skin
    if (rotationCenter) drawable.skin?.setRotationCenter(rotationCenter[0], rotationCenter[1])
    const scale = skin && this.#backdropScale(drawable)
    drawable.updateProperties(scale ? { ...properties, scale } : properties)
  }

  /** The scale at which a bitmap backdrop covers the stage. A vector one keeps its size; none for sprites. */
  #backdropScale({ group, skin }: Drawable): Point | undefined {
    if (group !== 'background') return undefined
    if (!(skin instanceof BitmapSkin)) return [100, 100]
    const [width, height] = skin.size
    const [stageWidth, stageHeight] = this.getNativeSize()
    const scale = Math.max((100 * stageWidth) / width, (100 * stageHeight) / height)
    return Number.isFinite(scale) ? [scale, scale] : undefined
  }

  /** Fits the backdrops to the stage again after it or they changed. */
  updateBackground(): void {
    for (const drawable of this.#drawables('background')) {
      const scale = this.#backdropScale(drawable)
      if (scale) drawable.updateProperties({ scale })
    }
  }

  getDrawableOrder(id: number): number {
    return this.drawList.indexOf(id)
  }

  /**
   * Moves a drawable within its group and gives its new index in the draw list, null when it is not there.
   * The order 0 only asks for the present index; infinities mean the front and the back.
   */
  setDrawableOrder(
    id: number,
    order: number,
    group: string,
    relative?: boolean,
    minimum?: number,
  ): number | null | undefined {
    if (!this.#hasGroup(group, 'Cannot set the order of a drawable without a known layer group.'))
      return undefined
    return moveInGroup(this.#layers, id, group, order, relative, minimum)
  }

  /** Sprites and subtitles, back to front. */
  getSpriteDrawList(): number[] {
    return this.drawList.slice(runOf(this.#layers, 'sprite')[0], runOf(this.#layers, 'grid')[0])
  }

  /** Puts these sprites first, in this order. */
  resetSpriteDrawList(ids?: readonly number[]): void {
    if (ids?.length) reorder(this.#layers, ids, runOf(this.#layers, 'sprite'))
  }

  // Pen

  #penLayer(id: number): PenLayerSkin | undefined {
    const skin = this._allSkins[id]
    return skin instanceof PenLayerSkin ? skin : undefined
  }

  penPoint(penSkinId: number, attributes: PenAttributes, x: number, y: number): void {
    this.#penLayer(penSkinId)!.drawPoint(attributes, x, y)
  }

  penLine(
    penSkinId: number,
    attributes: PenAttributes,
    x0: number,
    y0: number,
    x1: number,
    y1: number,
  ): void {
    this.#penLayer(penSkinId)!.drawLine(attributes, x0, y0, x1, y1)
  }

  /** Copies what shows of a drawable on the stage, hidden or not, into the pen layer. */
  penStamp(penSkinId: number, drawableId: number): void {
    const { gl } = this
    const layer = this.#penLayer(penSkinId)
    const drawable = this._allDrawables[drawableId]
    const bounds = drawable && touchingBounds(this, drawable)
    if (!layer || !bounds || gl.isContextLost()) return
    const projection = this.enterQuery(bounds, [0, 0, 0, 0])
    gl.disable(gl.BLEND)
    this._drawThese([drawableId], 'stamp', projection, { isAsked: true, ignoreVisibility: true })
    gl.enable(gl.BLEND)
    layer.drawTexture(this.queryBuffer.texture, bounds.left, bounds.top)
  }

  penClear(penSkinId: number): void {
    this.#penLayer(penSkinId)?.clear()
  }

  /** Clears the pen drawing; what the camera preview shows on a layer of its own stays. */
  penLayerReset(): void {
    const shown = this.#drawables('video').map(({ skin }) => skin)
    for (const skin of this._allSkins) if (skin instanceof PenLayerSkin && !shown.includes(skin)) skin.clear()
  }

  /** Makes the pen's drawables take the new size of their layers. */
  updatePenSkin(): void {
    for (const drawable of this.#drawables('pen')) drawable.updateProperties({ dirty: true })
  }

  // Drawing

  /**
   * Brings the canvas up to date. Programs ask for it in every step, and others when nothing has changed: a frame that
   * would show the same is not drawn. Without a graphics card, each holds up the whole page.
   */
  draw(): void {
    const { gl } = this
    cancelAnimationFrame(this.#frameRequest)
    this.#frameRequest = 0
    const callback = this.#screenshot
    if (gl.isContextLost() || (this.isHeld && !callback)) return
    if (callback) {
      this.#screenshot = undefined
      this.#drawFrame([], id => isKept(this._allDrawables[id]!))
      callback(this.canvas.toDataURL('image/jpeg'))
      // The page must not be left with the picture's frame, which lacks something.
      if (!this.#drawables().every(isKept)) this.#drawFrame(frameContents(this))
    } else if (document.hidden) {
      // Nothing holds back the frames of a page that is not seen: they would take the time of those that are. The
      // browser runs this request as soon as the page shows again. It may have dropped the picture by then.
      this.#shown = []
      this.requestDraw()
    } else {
      const contents = frameContents(this)
      if (!this.#isShown(contents)) this.#drawFrame(contents)
    }
  }

  /** After a frame without contents, the next one is drawn in any case. */
  #drawFrame(contents: unknown[], filter?: (id: number) => boolean): void {
    const { gl } = this
    // The browser may drop what nobody has seen.
    this.#shown = document.hidden || this.isHeld ? [] : contents
    this.fitCanvas()
    this.drawInto()
    gl.clearColor(...this.#backgroundColor)
    gl.clear(gl.COLOR_BUFFER_BIT)
    this._drawThese(this.drawList, 'default', this.projection, { filter })
  }

  /** Draws soon, unless somebody else does before. */
  override requestDraw(): void {
    this.#frameRequest ||= requestAnimationFrame(() => this.draw())
  }

  #isShown(contents: unknown[]): boolean {
    return contents.length === this.#shown.length && contents.every((part, at) => part === this.#shown[at])
  }

  /** The next frame goes to the callback, without grid and camera, as a JPEG. */
  takeScreenshot(callback: (dataAddress: string) => void): void {
    this.#screenshot ??= callback
  }

  /** The stage as it is now, to be fetched once; nothing when the browser has lost its WebGL, now or by then. */
  keepStill(): (() => HTMLCanvasElement | undefined) | undefined {
    return keepStill(this)
  }

  /** Draws these drawables, in this order, into the framebuffer that is bound. */
  _drawThese(ids: readonly number[], mode: DrawMode, projection: Matrix, options: DrawOptions = {}): void {
    const { gl } = this
    if (gl.isContextLost()) return
    const { filter, ignoreVisibility, effectMask = allEffects, extraUniforms, isAsked } = options
    const canvasScale = isAsked ? stageScale : this.canvasScale
    for (const id of ids) {
      const drawable = this._allDrawables[id]!
      if ((filter && !filter(id)) || !(drawable.visible || ignoreVisibility)) continue
      const { skin, scale } = drawable
      const texture = isAsked
        ? skin?.getAskedTexture(scale)
        : skin?.getTexture([scale[0] * canvasScale[0], scale[1] * canvasScale[1]])
      if (!skin || !texture) continue
      drawable.update(canvasScale)
      const program = this.programs.get(mode, drawable.effects.enabled & effectMask)
      this.enterDrawRegion(program, () => {
        program.use()
        this.bindGeometry()
        const { fudge = 0 } = globalThis as { fudge?: number }
        program.set({ u_projectionMatrix: projection, u_fudge: fudge })
      })
      program.set({ ...extraUniforms, u_skin: texture }, drawable.uniforms, skin.uniforms)
      setNearest(gl, texture, drawable.nearest)
      gl.drawArrays(gl.TRIANGLES, 0, 6)
    }
    this.leaveDrawRegion()
  }

  // Questions about what is seen

  getBounds(id: number): Rectangle {
    const drawable = this.#withHull(id)
    const bounds = drawable.getFastBounds()
    showBounds(this, bounds)
    return bounds
  }

  /** Where a bubble beside the drawable takes its place from. */
  getBoundsForBubble(id: number): Rectangle {
    const bounds = this.#withHull(id).getBoundsForBubble()
    showBounds(this, bounds)
    return bounds
  }

  #withHull(id: number): Drawable {
    const drawable = this._allDrawables[id]!
    drawable.updateHull()
    return drawable
  }

  /** Whether an opaque point of the drawable lies on the colour, or one of the mask's colour does. */
  isTouchingColor(id: number, color: ArrayLike<number>, mask?: ArrayLike<number>): boolean {
    return isTouchingColor(this, id, color, mask)
  }

  isTouchingDrawables(id: number, ids = this.drawList): boolean {
    return isTouchingDrawables(this, id, ids)
  }

  clientSpaceToScratchBounds(x: number, y: number, width?: number, height?: number): Rectangle {
    return clientSpaceToScratchBounds(this, x, y, width, height)
  }

  /** Whether the drawable lies under a point, or a small area, of the canvas's box in the page. */
  drawableTouching(id: number, x: number, y: number, width?: number, height?: number): boolean {
    return drawableTouching(this, id, clientSpaceToScratchBounds(this, x, y, width, height))
  }

  /** The drawable in front there: -1 for none, false when there is nothing to choose from. Pointers go through the grid. */
  pick(
    x: number,
    y: number,
    width?: number,
    height?: number,
    ids: readonly number[] = this.drawList.filter(id => this._allDrawables[id]!.group !== 'grid'),
  ): number | false {
    return pick(this, clientSpaceToScratchBounds(this, x, y, width, height), ids)
  }

  extractDrawable(id: number, x: number, y: number): ExtractedDrawable | null {
    return extractDrawable(this, id, x, y)
  }

  /** The same under its older name. */
  canHazPixels(id: number, x: number, y: number): ExtractedDrawable | null {
    return extractDrawable(this, id, x, y)
  }

  /** The colour under a point of the canvas's box, with the picture around it. */
  extractColor(x: number, y: number, radius: number): ExtractedColor {
    return extractColor(this, x, y, radius)
  }

  /** The position nearest to the wanted one that keeps a part of the drawable on the stage. */
  getFencedPositionOfDrawable(id: number, x: number, y: number): Point {
    return fencedPosition(this, id, x, y)
  }

  static sampleColor3b = sampleColor3b
}
