/*
 * Holds what a target looks and sounds like in plain fields and passes changes on to the renderer,
 * the audio engine and the runtime. Most setters write the field first and then go through
 * `#show`, which updates the drawable and asks for a redraw and a refresh of the target. Code that
 * assigns fields directly must call `updateAllDrawableProperties` afterwards. `saveState` and
 * `reset` bracket a run: in between, `state` holds the values to return to, and edits that should
 * survive have to be written there with `keepEdit` or `keepVariable`.
 */
import { AssetTarget } from './asset-target'
import { MAX_CLONES } from './clone-limit'
import type { CostumeRecord } from './costume'
import { type GraphicEffects, noEffects } from './graphic-effects'
import { wrapIndex } from './item-lists'
import { BACKGROUND_LAYER, type LayerGroup, SPRITE_LAYER } from './layer-groups'
import {
  costumeAtRest,
  keepFields,
  type RunStartField,
  type RunStartState,
  restoreState,
  takeState,
} from './run-start-state'
import type { Runtime } from './runtime'
import { noSoundEffects, type SoundEffects } from './sound'
import type { Sprite } from './sprite'
import type { Bounds, ColourBytes, DrawableProperties, Pair, StageRenderer } from './stage-renderer'
import { copyValue, type Variable } from './variable'

export type RotationStyle = 'all around' | 'left-right' | "don't rotate"
export type VideoState = 'off' | 'on' | 'on-flipped'

export type TargetEvents = {
  /** The target, its old place, and whether the move was forced. */
  TARGET_MOVED: [DrawableTarget, number, number, boolean]
  EVENT_TARGET_VISUAL_CHANGE: [DrawableTarget]
}

/** An edit from the sprite pane or a drag on the stage. */
export interface SpriteInfo {
  x?: number
  y?: number
  /** Moves the sprite even while it is dragged. */
  force?: boolean
  direction?: number
  draggable?: boolean
  rotationStyle?: RotationStyle
  visible?: boolean
  size?: number
}

/**
 * `force` is left out because it describes a single move and is no property of the sprite.
 */
export type SpriteInfoState = Required<Omit<SpriteInfo, 'force'>> & { marked: boolean }
export type TargetInfo = ReturnType<DrawableTarget['toJSON']>

/** The stage, a sprite or a clone: what scripts run on and what the stage shows. */
export class DrawableTarget extends AssetTarget<TargetEvents> {
  static readonly EVENT_TARGET_MOVED = 'TARGET_MOVED'
  static readonly EVENT_TARGET_VISUAL_CHANGE = 'EVENT_TARGET_VISUAL_CHANGE'
  static readonly ROTATION_STYLE_ALL_AROUND = 'all around'
  static readonly ROTATION_STYLE_LEFT_RIGHT = 'left-right'
  static readonly ROTATION_STYLE_NONE = "don't rotate"
  static readonly VIDEO_STATE = { OFF: 'off', ON: 'on', ON_FLIPPED: 'on-flipped' } as const

  /**
   * Null until `initDrawable` has got a drawable from a renderer, and again after `dispose`.
   * Methods that ask the renderer about this target check it first.
   */
  drawableID: number | null = null
  isStage = false
  x = 0
  y = 0
  /** Degrees from above -180 to 180; 0 draws the costume unturned, 90 points up. */
  direction = 0
  /**
   * `size`, `width` and `height` are percentages of the costume. Width and height stretch the
   * sprite apart from each other, but the left-right style draws by `size` alone.
   */
  size = 100
  width = 100
  height = 100
  rotationStyle: RotationStyle = DrawableTarget.ROTATION_STYLE_ALL_AROUND
  draggable = false
  visible = true
  dragging = false
  effects: GraphicEffects = noEffects()
  volume = 100
  soundEffects = noSoundEffects
  tempo = 60
  videoTransparency = 50
  videoState: VideoState = DrawableTarget.VIDEO_STATE.OFF
  isLock = false
  marked = false
  /**
   * Not null from `saveState` to `reset`. Its presence tells the edit methods that there are
   * values to be brought back later.
   */
  state: RunStartState | null = null

  constructor(sprite: Sprite, runtime: Runtime, id?: string) {
    super(sprite, runtime, id)
  }

  get renderer(): StageRenderer | undefined {
    return this.runtime.renderer
  }

  /** A clone's "when I start as a clone" scripts start as soon as it can be seen. */
  initDrawable(layer: LayerGroup): void {
    this.drawableID = this.renderer?.createDrawable(layer) ?? null
    // The scripts are started from here, so a clone's fields and variables have to be filled in
    // before this method is called.
    if (!this.isOriginal) this.runtime.startHats('control_start_as_clone', undefined, this)
  }

  /** Tells the renderer what changed. */
  #show(properties: DrawableProperties): void {
    if (this.drawableID !== null) this.renderer?.updateDrawableProperties(this.drawableID, properties)
    this.#changed()
  }

  /**
   * A hidden target causes neither event nor redraw, since nothing on the stage looks different.
   * The runtime hears of the change in either case.
   */
  #changed(): void {
    if (this.renderer && this.visible) {
      this.emit(DrawableTarget.EVENT_TARGET_VISUAL_CHANGE, this)
      this.runtime.requestRedraw()
    }
    this.runtime.requestTargetsUpdate(this)
  }

  /**
   * Coordinates that are not finite leave their axis as it was, so one bad value does not spoil
   * the other. The stage stays put, and a sprite in the student's hand yields only to a forced
   * move.
   */
  setXY(x: number, y: number, force = false): void {
    if (this.isStage || (this.dragging && !force)) return
    const { x: oldX, y: oldY } = this
    if (Number.isFinite(x)) this.x = roundPlace(x)
    if (Number.isFinite(y)) this.y = roundPlace(y)
    this.#show({ position: [this.x, this.y] })
    // Sent after the fields have changed, so listeners read the new place from the target and get
    // the old one as arguments. It is sent even when both are the same.
    this.emit(DrawableTarget.EVENT_TARGET_MOVED, this, oldX, oldY, force)
  }

  setDirection(direction: number): void {
    if (this.isStage || !Number.isFinite(direction)) return
    this.direction = wrapDirection(direction)
    this.#show(this.#renderedDirectionAndScale())
  }

  /**
   * An unknown style keeps the old one. The comparisons with the literals also narrow the string
   * to `RotationStyle`, so the assignment needs no cast.
   */
  setRotationStyle(style: string): void {
    if (style === 'all around' || style === 'left-right' || style === "don't rotate")
      this.rotationStyle = style
    this.#show(this.#renderedDirectionAndScale())
  }

  /**
   * Works out the turn and scale from the stored fields without changing them. The real direction
   * therefore survives a change of style and shows again when the sprite may turn.
   */
  #renderedDirectionAndScale(): { direction: number; scale: Pair } {
    const { direction, size, width, height } = this
    if (this.rotationStyle === DrawableTarget.ROTATION_STYLE_LEFT_RIGHT) {
      // Straight up counts as left and straight down as right, so every direction has exactly one
      // side. With size 80, direction 120 gives the scale [-80, 80] and direction -90 gives [80,
      // 80].
      const facesLeft = direction >= 90 || direction < -90
      return { direction: 0, scale: [facesLeft ? -size : size, size] }
    }
    // A negative width or height stands for "not stretched" and falls back to `size`, whereas 0 is
    // a real width. `setSize` itself stores no negative values.
    const scale: Pair = [width >= 0 ? width : size, height >= 0 ? height : size]
    return { direction: this.rotationStyle === DrawableTarget.ROTATION_STYLE_NONE ? 0 : direction, scale }
  }

  /** A costume may grow to three times the stage. A width or height that is left out becomes 0. */
  setSize(size: number, width = 0, height = 0): void {
    if (this.isStage) return
    const { renderer, runtime } = this
    // The upper limit depends on the skin's size, which only the renderer knows. Without a
    // drawable the old sizes therefore stay, and no new value is stored.
    if (!renderer || this.drawableID === null) {
      runtime.requestTargetsUpdate(this)
      return
    }
    // The tighter of the two sides decides. On a stage of 960 by 720, a skin of 240 by 120 may
    // grow 12 times by width and 18 times by height, so the limit is 1200 percent.
    const [skinWidth, skinHeight] = renderer.getCurrentSkinSize(this.drawableID)
    const largest =
      Math.min((3 * runtime.STAGE_WIDTH) / skinWidth, (3 * runtime.STAGE_HEIGHT) / skinHeight) * 100
    // NaN and negative percentages become 0.
    const clamp = (percent: number) => Math.min(Math.max(percent || 0, 0), largest)
    this.size = clamp(size)
    this.width = clamp(width)
    this.height = clamp(height)
    this.#show(this.#renderedDirectionAndScale())
  }

  /**
   * Any option but WIDTH and HEIGHT changes all three, starting from `size`, and so ends an
   * earlier stretch: size 100 and width 50, changed by 10, give 110 for each. A negative width or
   * height counts as 0 before the change is added.
   */
  changeWHBy(option: string, change: number): void {
    const { size, width, height } = this
    if (option === 'WIDTH') this.setSize(size, Math.max(width, 0) + change, height)
    else if (option === 'HEIGHT') this.setSize(size, width, Math.max(height, 0) + change)
    else this.setSize(size + change, size + change, size + change)
  }

  setWHTo(option: string, value: number): void {
    if (option === 'WIDTH') this.setSize(this.size, value, this.height)
    else if (option === 'HEIGHT') this.setSize(this.size, this.width, value)
    else this.setSize(value, value, value)
  }

  setVisible(visible: boolean): void {
    if (this.isStage) return
    const wasVisible = this.visible
    this.visible = Boolean(visible)
    this.#show({ visible: this.visible })
    // What hangs on the sprite has to hear that it is gone.
    if (wasVisible && !this.visible) {
      // `#show` ran with `visible` already false, and `#changed` is silent for hidden targets.
      // Without these two calls the sprite would vanish from the fields but listeners would not be
      // told, and no redraw would be asked for.
      this.emit(DrawableTarget.EVENT_TARGET_VISUAL_CHANGE, this)
      this.runtime.requestRedraw()
    }
  }

  /**
   * The mouse device reads this flag too: a draggable target is clicked on the release, any other
   * on the press.
   */
  setDraggable(draggable: boolean): void {
    if (this.isStage) return
    this.draggable = Boolean(draggable)
    this.runtime.requestTargetsUpdate(this)
  }

  /** Bubbles are drawn by the looks blocks. */
  setSay(type: string, text: string): void {
    if (this.isStage) return
    if (type && text) console.log('Setting say bubble:', type, text)
    else console.log('Clearing say bubble')
  }

  setEffect(name: string, value: number): void {
    // Names that are not effects are ignored. Checking for own properties also keeps out inherited
    // names such as "toString".
    if (!Object.hasOwn(this.effects, name)) return
    const effect = name as keyof GraphicEffects
    this.effects[effect] = value
    this.#show({ [effect]: value })
  }

  clearEffects(): void {
    // Writes into the existing object, so the target keeps the same `effects` throughout. This is
    // why clones and duplicates need an object of their own.
    Object.assign(this.effects, noEffects())
    this.#show(this.effects)
  }

  setSound(volume: number, effects: SoundEffects): void {
    this.volume = Math.max(0, Math.min(100, volume))
    this.soundEffects = effects
    // Comes after both fields are set, because the engine is handed the target itself and no
    // values.
    this.runtime.audioEngine?.adjust(this)
  }

  /**
   * Sends everything in one go. It is needed after fields were written past the setters, as in
   * `makeClone`, `duplicate` and `reset`. Without a renderer or a costume only the refresh is
   * requested.
   */
  updateAllDrawableProperties(): void {
    const costume = this.getCurrentCostume()
    if (!this.renderer || !costume) {
      this.runtime.requestTargetsUpdate(this)
      return
    }
    const { draggable, visible, effects } = this
    this.#show({
      position: [this.x, this.y],
      ...this.#renderedDirectionAndScale(),
      draggable,
      visible,
      ...costumeProperties(costume),
      ...effects,
    })
  }

  /** The nearest place to the wanted one at which the target lies inside the fence (the stage by default). */
  keepInFence(newX: number, newY: number, fence?: Bounds): Pair | undefined {
    // The bounds belong to the present place, so they are shifted by the wanted move before they
    // are compared. The target is not moved here; the caller does that with the result. Undefined
    // means that there are no bounds to go by.
    const bounds = this.getBounds()
    if (!bounds) return undefined
    const [right, top] = [this.runtime.STAGE_WIDTH / 2, this.runtime.STAGE_HEIGHT / 2]
    const edges = fence ?? { left: -right, right, bottom: -top, top }
    const [dx, dy] = [newX - this.x, newY - this.y]
    let [x, y] = [newX, newY]
    if (bounds.left + dx < edges.left) x += edges.left - (bounds.left + dx)
    // With the fence's right edge at 480, a target at x 0 whose bounds end at 50 and that wants to
    // go to 460 would end at 510; it gets 460 - 30 = 430. If the target is wider than the fence,
    // both corrections can apply, and they add up.
    if (bounds.right + dx > edges.right) x += edges.right - (bounds.right + dx)
    if (bounds.top + dy > edges.top) y += edges.top - (bounds.top + dy)
    if (bounds.bottom + dy < edges.bottom) y += edges.bottom - (bounds.bottom + dy)
    return [x, y]
  }

  getBounds(): Bounds | null {
    return this.drawableID === null ? null : (this.renderer?.getBounds(this.drawableID) ?? null)
  }

  getBoundsForBubble(): Bounds | null {
    return this.drawableID === null ? null : (this.renderer?.getBoundsForBubble(this.drawableID) ?? null)
  }

  /** Should the next stop put the deleted costume on again, its neighbour takes its part. */
  override deleteCostume(index: number): CostumeRecord | undefined {
    // Has to be read before the list gets shorter, as it is an index into the list with the
    // costume still in it.
    const atRest = costumeAtRest(this)
    const deleted = super.deleteCostume(index)
    if (this.state && deleted && deleted === this.state.costume) {
      const costumes = this.getCostumes()
      // After the deletion the same index holds the next costume. If the last one was deleted, the
      // new last one is taken: index 2 of three costumes becomes min(2, 1) = 1.
      this.state.costume = costumes[Math.min(atRest, costumes.length - 1)]
    }
    return deleted
  }

  setCostume(index: number): void {
    const { costumes } = this.sprite
    // The index is wrapped into the list, so callers may step past either end. If the sprite has
    // no costumes, the renderer is not called.
    this.currentCostume = wrapIndex(index, costumes.length)
    const costume = costumes[this.currentCostume]
    if (costume) this.#show(costumeProperties(costume))
    else this.runtime.requestTargetsUpdate(this)
  }

  /**
   * The two reserved names are tested before sprite names. Touching the mouse is false until the
   * pointer has been over the stage, because there is no place to test before that.
   */
  isTouchingObject(name: string): boolean {
    if (name === '_edge_') return this.isTouchingEdge()
    if (name !== '_mouse_') return this.isTouchingSprite(name)
    const mouse = this.runtime.ioDevices.mouse
    const [x, y] = [mouse?.getClientX(), mouse?.getClientY()]
    return x !== undefined && y !== undefined && this.isTouchingPoint(x, y)
  }

  /** @param x in page pixels from the canvas's corner, as `y` */
  isTouchingPoint(x: number, y: number): boolean {
    if (!this.renderer || this.drawableID === null) return false
    // The renderer is given this drawable as the only candidate, so sprites lying on top do not
    // hide it from the point.
    return this.renderer.pick(x, y, undefined, undefined, [this.drawableID]) === this.drawableID
  }

  isTouchingEdge(): boolean {
    const bounds = this.getBounds()
    if (!bounds) return false
    const [right, top] = [this.runtime.STAGE_WIDTH / 2, this.runtime.STAGE_HEIGHT / 2]
    // The bounds must go past the edge. A target that `keepInFence` has set exactly against it
    // does not touch it.
    return bounds.left < -right || bounds.right > right || bounds.top > top || bounds.bottom < -top
  }

  /**
   * Touching one of the sprite's clones is enough. Those being dragged are passed over, as are
   * those without a drawable.
   */
  isTouchingSprite(name: string): boolean {
    const other = this.runtime.getSpriteTargetByName(name)
    if (!other || !this.renderer || this.drawableID === null) return false
    const candidates = other.sprite.clones
      .filter(clone => !clone.dragging && clone.drawableID !== null)
      .map(clone => clone.drawableID!)
    return this.renderer.isTouchingDrawables(this.drawableID, candidates)
  }

  isTouchingColor(colour: ColourBytes): boolean {
    if (this.drawableID === null) return false
    return this.renderer?.isTouchingColor(this.drawableID, colour) ?? false
  }

  colorIsTouchingColor(colour: ColourBytes, mask: ColourBytes): boolean {
    if (this.drawableID === null) return false
    return this.renderer?.isTouchingColor(this.drawableID, colour, mask) ?? false
  }

  getLayerOrder(): number | null {
    return this.drawableID === null ? null : (this.renderer?.getDrawableOrder(this.drawableID) ?? null)
  }

  /**
   * With `relative` the order is a number of steps from the present place, otherwise a place in
   * the sprite layer. The stage is refused, as it lies in the background layer.
   */
  #setOrder(order: number, relative = false): void {
    if (this.isStage || this.drawableID === null) return
    this.renderer?.setDrawableOrder(this.drawableID, order, SPRITE_LAYER, relative)
    this.runtime.requestRedraw()
  }

  goToFront(): void {
    // Infinity saves counting the drawables: it lies beyond every place in the layer, as its
    // negative does below them all.
    this.#setOrder(Number.POSITIVE_INFINITY)
  }

  goToBack(): void {
    this.#setOrder(Number.NEGATIVE_INFINITY)
  }

  goForwardLayers(count: number): void {
    this.#setOrder(count, true)
  }

  goBackwardLayers(count: number): void {
    this.#setOrder(-count, true)
  }

  /** Takes the other target's place in the drawing order, which moves up by one. */
  goBehindOther(other: DrawableTarget): void {
    if (other.drawableID === null) return
    // A relative move by 0 leaves the other target where it is and is used only to learn its
    // place.
    const order = this.renderer?.setDrawableOrder(other.drawableID, 0, SPRITE_LAYER, true)
    if (typeof order === 'number') this.#setOrder(order)
  }

  /**
   * Gives null for the stage and when the clone limit is reached, so callers have to check the
   * result.
   */
  makeClone(): DrawableTarget | null {
    if (!this.runtime.clonesAvailable() || this.isStage) {
      console.warn(`Hit max clone limit, or this is the stage, max clone is ${MAX_CLONES}`)
      return null
    }
    // `dispose` takes this back for every target that is not an original; the two must stay in
    // balance or the limit drifts.
    this.runtime.changeCloneCounter(1)
    const clone = this.sprite.createClone()
    const { x, y, direction, draggable, visible, size, width, height, currentCostume, rotationStyle } = this
    const { volume, soundEffects } = this
    // Written straight to the fields, since `setSize` would store nothing while there is no
    // drawable.
    Object.assign(clone, { x, y, direction, draggable, visible, size, width, height })
    Object.assign(clone, { currentCostume, rotationStyle, volume, soundEffects })
    // A separate object: otherwise an effect set on the clone would also change the fields of the
    // target it came from.
    clone.effects = { ...this.effects }
    clone.variables = this.copyVariables()
    clone.copyEdgeActivatedValues(this)
    // Starts the clone's scripts, so it follows the copying of fields and variables. The
    // properties can only be sent after it, once the drawable exists, and the place behind the
    // original can only be taken then.
    clone.initDrawable(SPRITE_LAYER)
    clone.updateAllDrawableProperties()
    clone.goBehindOther(this)
    this.runtime.fireTargetWasCreated(clone, this)
    return clone
  }

  /**
   * Makes a new sprite with its own costume records and variables, unlike `makeClone`, whose
   * result belongs to the same sprite and counts towards the limit.
   */
  async duplicate(id?: string): Promise<DrawableTarget> {
    const sprite = await this.sprite.duplicate()
    const copy = sprite.createClone(SPRITE_LAYER, id)
    // A random place up to 100 units to either side of the centre and 75 above or below it, so
    // that several copies seldom cover each other.
    copy.x = roundPlace(200 * (Math.random() - 0.5))
    copy.y = roundPlace(150 * (Math.random() - 0.5))
    // What a run has changed is no part of the copy.
    const { direction, draggable, visible, size, rotationStyle, marked, effects } = this.state ?? this
    // Width and height both take the size, so a stretched sprite gives an unstretched copy.
    Object.assign(copy, { direction, draggable, visible, size, width: size, height: size })
    Object.assign(copy, { currentCostume: costumeAtRest(this), rotationStyle, marked })
    copy.effects = { ...effects }
    // The remembered values are passed along during a run; without a run the argument is
    // undefined.
    copy.variables = this.duplicateVariables(copy, this.state?.variables)
    copy.copyComments(this)
    copy.updateAllDrawableProperties()
    this.runtime.fireTargetWasCreated(copy, this)
    return copy
  }

  /** Kept for older callers. */
  get audioPlayer(): { playSound(soundId: string): void } {
    console.log('get audioPlayer deprecated, please update to use .sprite.soundBank methods')
    console.trace()
    const value = { playSound: (soundId: string) => void this.sprite.soundBank?.playSound(this, soundId) }
    // The property on the object hides the getter of the class, so each target logs the notice
    // once and later reads get the same value.
    Object.defineProperty(this, 'audioPlayer', { value })
    return value
  }

  onGreenFlag(): void {
    this.clearEffects()
  }

  onStopAll(): void {
    this.clearEffects()
    this.sprite?.soundBank?.stopAllSounds()
  }

  /** Remembers what the target is like, unless it already does. */
  saveState(): void {
    // A second call during a run must not replace the first snapshot, or values set by scripts
    // would count as the state at rest.
    this.state ??= takeState(this)
  }

  /** Undoes the run: what `saveState` remembered comes back. */
  reset(): void {
    const { state } = this
    if (!state) return
    // The fields come first, since the audio engine and the renderer are then brought in line with
    // them.
    restoreState(this, state)
    this.runtime.audioEngine?.adjust(this)
    this.updateAllDrawableProperties()
    this._customState = state.customState
    // Whoever follows the target's moves is dropped with the run and has to subscribe again.
    this.removeAllListeners(DrawableTarget.EVENT_TARGET_MOVED)
    this.state = null
  }

  /** What the student edits must outlast the next stop, also in the middle of a script. */
  keepEdit(fields: readonly RunStartField[]): void {
    // Without a snapshot there is no reset to come, and the edit on the target itself is enough.
    if (this.state) keepFields(this, this.state, fields)
  }

  /** The same for a variable's value, unless a script may have set it. */
  keepVariable({ id, value }: Variable): void {
    if (this.state && !this.runtime.isRunningScripts()) {
      this.state.variables.set(id, copyValue(value))
    }
  }

  /**
   * Fields that are left out stay as they are; comparing with undefined lets 0 and false through.
   * A single coordinate is completed with the present other one. Everything goes through the
   * setters, so their limits hold here too, and a size also evens out width and height.
   */
  postSpriteInfo(info: SpriteInfo): void {
    if (info.x !== undefined || info.y !== undefined) {
      this.setXY(info.x ?? this.x, info.y ?? this.y, info.force)
    }
    if (info.direction !== undefined) this.setDirection(info.direction)
    if (info.draggable !== undefined) this.setDraggable(info.draggable)
    if (info.rotationStyle !== undefined) this.setRotationStyle(info.rotationStyle)
    if (info.visible !== undefined) this.setVisible(info.visible)
    if (info.size !== undefined) this.setSize(info.size, info.size, info.size)
  }

  getSpriteInfoState(): SpriteInfoState {
    const { x, y, direction, draggable, rotationStyle, visible, size, marked } = this
    return { x, y, direction, draggable, rotationStyle, visible, size, marked }
  }

  startDrag(): void {
    // From now on `setXY` needs force, and other sprites no longer count this target as touched.
    this.dragging = true
  }

  stopDrag(): void {
    this.dragging = false
  }

  /**
   * Gives the present values, also in the middle of a run. Blocks, variables, comments, costumes
   * and sounds are the target's own objects and no copies, so changing them in the result changes
   * the target. `TargetInfo` is derived from this return value and follows any field added here.
   */
  toJSON() {
    const { id, isStage, x, y, size, direction, draggable, currentCostume, visible, rotationStyle } = this
    const { comments, variables, tempo, volume, videoTransparency, videoState, isLock, marked } = this
    const { name, costumes, sounds } = this.sprite
    return {
      id,
      name,
      isStage,
      x,
      y,
      size,
      direction,
      draggable,
      currentCostume,
      costume: costumes[currentCostume],
      costumeCount: costumes.length,
      visible,
      rotationStyle,
      comments,
      blocks: this.blocks._blocks,
      variables,
      costumes,
      sounds,
      tempo,
      volume,
      videoTransparency,
      videoState,
      isLock,
      marked,
    }
  }

  /**
   * The order matters: scripts end while the target is still whole, and listeners hear of the last
   * change before they are removed.
   */
  dispose(): void {
    if (!this.isOriginal) this.runtime.changeCloneCounter(-1)
    this.runtime.endScriptsOf(this)
    this.sprite.removeClone(this)
    if (this.isOriginal) this.sprite.dispose()
    if (this.renderer && this.drawableID !== null) {
      this.renderer.destroyDrawable(this.drawableID, this.isStage ? BACKGROUND_LAYER : SPRITE_LAYER)
      // Must run before the listeners go, and asks for the redraw that takes a visible target off
      // the stage.
      this.#changed()
      this.drawableID = null
    }
    // An original's variables go with it. A clone hands its monitors to the first target left in
    // the sprite, which is why it was removed from `clones` beforehand.
    if (this.isOriginal) this.clearVariable()
    else this.runtime.passMonitors(this.id, this.sprite.clones[0])
    this.removeAllListeners()
    // Goes through the runtime and not through the target's own events, whose listeners are gone
    // by now.
    this.runtime.fireTargetWasRemoved(this)
  }
}

/** Eight decimals, so that small steps do not pile up rounding errors in the project file. */
function roundPlace(place: number): number {
  // For example, 0.1 + 0.2 gives 0.30000000000000004 and is stored as 0.3.
  return Math.round(place * 1e8) / 1e8
}

export function wrapDirection(direction: number): number {
  // Takes off as many full turns as are needed to end above -180 and at most at 180. For 270,
  // ceil(90 / 360) is 1, which gives -90; for -180, ceil(-1) is -1, which gives 180. A direction
  // already in range comes back unchanged.
  return direction - Math.ceil((direction - 180) / 360) * 360
}

function costumeProperties(costume: CostumeRecord): DrawableProperties {
  const { skinId, bitmapResolution = 1, rotationCenterX: x, rotationCenterY: y } = costume
  // Testing the type lets a skin numbered 0 through. A costume without a skin adds no properties,
  // so an update says nothing about the skin.
  if (typeof skinId !== 'number') return {}
  const properties: DrawableProperties = { skinId, costumeResolution: bitmapResolution }
  if (typeof x === 'number' && typeof y === 'number') {
    // The centre is stored in picture pixels, so it is divided by the resolution: 96, 60 at
    // resolution 2 becomes 48, 30.
    properties.rotationCenter = [x / bitmapResolution, y / bitmapResolution]
  }
  return properties
}
