/*
 * Implements the stage renderer in memory, so that tests can read back what the program model
 * asked for. Skins and drawables take their ids from one counter, so no number stands for both.
 * The map of drawables and the draw list have to hold the same ids, since ordering looks up the
 * group of each listed id without a check. Frames, pen marks and bubble texts are only recorded,
 * and questions about pixels get fixed answers.
 */
import type { Bounds, DrawableProperties, Pair, PenAttributes, StageRenderer } from '../stage-renderer'

interface Drawable {
  group: string
  properties: DrawableProperties
}

/** Stands in for the stage renderer where no pixels are needed: it keeps what it is told. Every skin is 100 by 100. */
export class RecordingRenderer implements StageRenderer {
  readonly drawables = new Map<number, Drawable>()
  /** Texts of bubbles and subtitles by skin. */
  readonly texts = new Map<number, string>()
  /**
   * All drawables, kept together by group in the order of the layer groups. The index is the order
   * number that the ordering methods take and answer.
   */
  drawList: number[] = []
  frames = 0
  penResets = 0
  /** What the pen has drawn since the layer was cleared: lines as their ends, dots and stamps. */
  penMarks: { attributes?: PenAttributes; at: number[] }[] = []
  skinSize: Pair = [100, 100]
  #groups: readonly string[] = []
  #lastId = 0

  /**
   * Does not sort what is there already; a new order takes effect when the next drawable is
   * created.
   */
  setLayerGroupOrdering(groups: readonly string[]): void {
    this.#groups = groups
  }

  draw(): void {
    this.frames++
  }

  /**
   * Counts at once and for each call: three requests make three frames, where the interface speaks
   * of one draw for all.
   */
  requestDraw(): void {
    this.draw()
  }

  takeScreenshot(callback: (dataUrl: string) => void): void {
    callback('data:image/jpeg;base64,')
  }

  keepStill(): undefined {}

  createSVGSkin(): number {
    return ++this.#lastId
  }

  createBitmapSkin(): number {
    return ++this.#lastId
  }

  createPenSkin(): number {
    return ++this.#lastId
  }

  async updateSVGSkin(): Promise<void> {}
  updateBitmapSkin(): void {}

  /**
   * Only text skins leave a trace here; for others this does nothing. Ids are not used again.
   */
  destroySkin(skinId: number): void {
    this.texts.delete(skinId)
  }

  clearSkin(): void {
    this.texts.clear()
  }

  getSkinSize(): Pair {
    return this.skinSize
  }

  getSkinRotationCenter(): Pair {
    return [this.skinSize[0] / 2, this.skinSize[1] / 2]
  }

  getCurrentSkinSize(): Pair {
    return this.skinSize
  }

  createTextSkin(_type: string, text: string): number {
    this.texts.set(++this.#lastId, text)
    return this.#lastId
  }

  updateTextSkin(skinId: number, _type: string, text: string): void {
    this.texts.set(skinId, text)
  }

  createSubtitleTextSkin(text: string): number {
    return this.createTextSkin('subtitle', text)
  }

  updateSubtitleTextSkin(skinId: number, text: string): void {
    this.texts.set(skinId, text)
  }

  createDrawable(group: string): number {
    const id = ++this.#lastId
    this.drawables.set(id, { group, properties: {} })
    this.drawList.push(id)
    // Needs the entry in the map, which gives the group. Sorting is stable, so the new drawable,
    // pushed last, ends up last within its group.
    this.#sort()
    return id
  }

  destroyDrawable(drawableId: number): void {
    this.drawables.delete(drawableId)
    this.drawList = this.drawList.filter(id => id !== drawableId)
  }

  updateDrawableProperties(drawableId: number, properties: DrawableProperties): void {
    const drawable = this.drawables.get(drawableId)
    // Merges, so properties not named keep their earlier values. An unknown id is ignored.
    if (drawable) Object.assign(drawable.properties, properties)
  }

  updateBackground(): void {}

  getDrawableOrder(drawableId: number): number {
    return this.drawList.indexOf(drawableId)
  }

  /**
   * Moves a drawable within its group, which has to be its own. With a background 1 and sprites 2,
   * 3 and 4, order Infinity for sprite 2 is limited to index 3 and gives 1, 3, 4, 2. A relative -1
   * for sprite 4 goes from index 3 to 2.
   */
  setDrawableOrder(drawableId: number, order: number, group: string, isRelative?: boolean): number | null {
    const from = this.drawList.indexOf(drawableId)
    if (from < 0) return null
    // Order 0 only asks for the present place, also when it is not relative.
    if (order === 0) return from
    const members = this.drawList.filter(id => this.drawables.get(id)!.group === group)
    const start = this.drawList.indexOf(members[0]!)
    const wanted = isRelative ? from + order : order
    const to = Math.max(start, Math.min(wanted, start + members.length - 1))
    // The inner splice runs first, so the target index counts in the list without the drawable.
    this.drawList.splice(to, 0, ...this.drawList.splice(from, 1))
    return to
  }

  #sort(): void {
    // A group missing from the ordering ranks -1 and comes before all others.
    const rank = (id: number) => this.#groups.indexOf(this.drawables.get(id)!.group)
    this.drawList.sort((one, other) => rank(one) - rank(other))
  }

  getSpriteDrawList(): number[] {
    return this.drawList.filter(id => ['sprite', 'subtitle'].includes(this.drawables.get(id)!.group))
  }

  /**
   * Puts the given ids, in their order, right after background, video and pen. The number of those
   * serves as the index, which holds as long as they stand first in the list. Sprites that are not
   * named follow after the given ones.
   */
  resetSpriteDrawList(drawableIds: number[]): void {
    const rest = this.drawList.filter(id => !drawableIds.includes(id))
    const start = rest.filter(id =>
      ['background', 'video', 'pen'].includes(this.drawables.get(id)!.group),
    ).length
    this.drawList = rest.toSpliced(start, 0, ...drawableIds)
  }

  penPoint(_skin: number, attributes: PenAttributes, x: number, y: number): void {
    this.penMarks.push({ attributes, at: [x, y] })
  }

  penLine(_skin: number, attributes: PenAttributes, ...ends: [number, number, number, number]): void {
    this.penMarks.push({ attributes, at: ends })
  }

  /**
   * The length of the position tells the marks apart: one number is a stamped drawable, two are a
   * dot, four a line.
   */
  penStamp(_skin: number, drawableId: number): void {
    this.penMarks.push({ at: [drawableId] })
  }

  penClear(): void {
    this.penMarks = []
  }

  penLayerReset(): void {
    this.penResets++
    this.penMarks = []
  }

  /**
   * Half the size is size times percent over 200: at 100 by 100, scale [200, 50] and position [10,
   * 0], the edges are -90, 110, 25 and -25. A mirrored drawable has the same bounds through the
   * absolute value. Direction and rotation centre do not count, and an unknown id is taken as
   * unscaled at the origin.
   */
  getBounds(drawableId: number): Bounds {
    const { position: [x, y] = [0, 0], scale = [100, 100] } = this.drawables.get(drawableId)?.properties ?? {}
    const width = (this.skinSize[0] * Math.abs(scale[0])) / 200
    const height = (this.skinSize[1] * Math.abs(scale[1])) / 200
    return { left: x - width, right: x + width, top: y + height, bottom: y - height }
  }

  getBoundsForBubble(drawableId: number): Bounds {
    return this.getBounds(drawableId)
  }

  pick(): number | false {
    return -1
  }

  isTouchingDrawables(): boolean {
    return false
  }

  isTouchingColor(): boolean {
    return false
  }
}
