import { ContinuousFlyout } from '@blockly/continuous-toolbox'
import * as Blockly from 'blockly/core'
import { hasMonitor } from '../extension-blocks'
import type { PaletteInflater } from './inflater'
import { PaletteMetrics } from './metrics'
import { boxSize, MonitorBox } from './monitor-box'
import type { PaletteSettings } from './settings'
import { StatusLight } from './status'

const margin = 14
const boxGap = 12
/** Nearly all blocks fit in; the few longer ones are shown whole under the pointer. */
const width = 312
const glideTime = 250

type BlockState = Blockly.serialization.blocks.State
type Contents = Blockly.utils.toolbox.FlyoutItemInfoArray

/** So often a palette that waits for an open menu looks whether it has closed. */
const menuPause = 100

/** So many blocks also a slow processor draws in a moment. */
const portionSize = 8

/** What is in sight comes first, and the project: nobody waits for what is below. Tablets cannot tell when they are idle. */
function whenIdle(work: () => void) {
  if ('requestIdleCallback' in globalThis) requestIdleCallback(work, { timeout: 100 })
  else setTimeout(work, 30)
}

const isBlock = ({ kind }: Contents[number]) => kind.toLowerCase() === 'block'

/** What is drawn in one go. A gap stays with the block above it. */
function portionsOf(contents: Contents): Contents[] {
  const portions: Contents[] = [[]]
  let blocks = 0
  for (const item of contents) {
    if (blocks >= portionSize && item.kind.toLowerCase() !== 'sep') {
      portions.push([])
      blocks = 0
    }
    if (isBlock(item)) blocks++
    portions.at(-1)!.push(item)
  }
  return portions
}

function withoutIds({ id: _, inputs = {}, ...state }: BlockState): BlockState {
  const connections = Object.entries(inputs).map(([name, { block, shadow }]) => [
    name,
    { block: block && withoutIds(block), shadow: shadow && withoutIds(shadow) },
  ])
  return { ...state, inputs: Object.fromEntries(connections) }
}

/**
 * The blocks to choose from: one long column that scrolls through all categories and never closes. What is in sight is
 * drawn at once, and the rest in short portions between which the student can work already.
 */
export abstract class PaletteFlyout extends ContinuousFlyout {
  override readonly GAP_Y = 12
  /** In the palette's own units. */
  contentSize = { width, height: 0 }
  private boxes = new Map<string, MonitorBox>()
  private lights: StatusLight[] = []
  private place: Blockly.utils.Rect | null = null
  private glide = 0
  /** What is still to be drawn below. */
  private portions: Contents[] = []
  private drawings = 0
  private waiting?: ReturnType<typeof setTimeout>
  /** Told whenever blocks have been drawn. */
  onDrawn = () => {}

  constructor(options: Blockly.Options) {
    super(options)
    this.workspace_.setMetricsManager(new PaletteMetrics(this.workspace_, this))
  }

  protected abstract settings(): PaletteSettings

  override show(contents: Blockly.utils.toolbox.FlyoutDefinition) {
    clearTimeout(this.waiting)
    // With every block that goes the library closes the open menu, whichever block it belongs to.
    if (Blockly.WidgetDiv.isVisible()) {
      this.waiting = setTimeout(() => this.show(contents), menuPause)
      return
    }
    const items = Blockly.utils.toolbox.convertFlyoutDefToJsonArray(contents)
    // While the blocks are still to come, nobody needs the headings alone.
    const [first, ...others] = portionsOf(items.some(isBlock) ? items : [])
    this.portions = others
    this.draw(() => super.show(first!))
  }

  /** Draws the next portion below what is there. */
  private append() {
    const contents = this.portions.shift()!
    const workspace = this.workspace_
    this.draw(() => {
      workspace.setResizesEnabled(false)
      Blockly.Events.setRecordUndo(false)
      // biome-ignore lint/complexity/useLiteralKeys: the base class keeps it to itself
      const items = this['createFlyoutInfo'](contents)
      Blockly.renderManagement.triggerQueuedRenders(workspace)
      this.setContents([...this.getContents(), ...items])
      this.arrange(items)
      Blockly.Events.setRecordUndo(true)
      workspace.setResizesEnabled(true)
      // biome-ignore lint/complexity/useLiteralKeys: as above
      this['recordScrollPositions']()
      workspace.resizeContents()
    })
  }

  private draw(work: () => void) {
    const drawing = ++this.drawings
    this.place ??= super.getClientRect()
    try {
      work()
    } finally {
      this.place = null
    }
    if (this.portions.length) whenIdle(() => drawing === this.drawings && this.append())
    else {
      this.targetWorkspace.recordDragTargets()
      for (const type of ['block', 'label', 'button']) {
        const inflater = this.getInflaterForType(type)
        if (inflater && 'dropKept' in inflater) (inflater as PaletteInflater).dropKept()
      }
    }
    this.onDrawn()
  }

  /** Draws at once what else has its turn later, as long as it is wanted. */
  drawWhile(isWanted = () => true) {
    while (this.portions.length && isWanted()) this.append()
  }

  /** Where a category begins. Those above it may have to be drawn first. */
  override getCategoryScrollPosition(name: string) {
    // biome-ignore lint/complexity/useLiteralKeys: as above
    this.drawWhile(() => !this['scrollPositions'].has(name))
    return super.getCategoryScrollPosition(name)
  }

  override scrollToCategory(category: Blockly.ISelectableToolboxItem) {
    const position = this.getCategoryScrollPosition(category.getName())
    if (position !== null) this.scrollTo(position)
  }

  /** Draws all that is in sight when the blocks are scrolled to this position. */
  private fillView(position: number) {
    const { viewHeight } = this.workspace_.getMetrics()
    const end = position + viewHeight / this.workspace_.scale
    this.drawWhile(() => this.contentSize.height < end)
  }

  override getFlyoutScale() {
    return this.settings().scale
  }

  /** It stays where it is while it is drawn: asking the browser would lay out the half-drawn palette again and again. */
  override getClientRect() {
    return this.place ?? super.getClientRect()
  }

  /** On its way to a category that was chosen. */
  get isGliding() {
    return this.glide !== 0
  }

  override scrollTo(position: number) {
    this.fillView(position)
    const { scrollY, scale, scrollbar } = this.workspace_
    const { scrollHeight, viewHeight } = this.workspace_.getMetrics()
    const way = Math.min(position * scale, scrollHeight - viewHeight) + scrollY
    const start = performance.now()
    const step = (now: number) => {
      const part = Math.min(1, Math.max(0, now - start) / glideTime)
      this.glide = part < 1 ? requestAnimationFrame(step) : 0
      scrollbar?.setY(way * (1 - (1 - part) ** 3) - scrollY)
    }
    cancelAnimationFrame(this.glide)
    this.glide = requestAnimationFrame(step)
  }

  jumpTo(position: number) {
    this.stopGliding()
    this.fillView(position)
    this.workspace_.scrollbar?.setY(position * this.workspace_.scale)
  }

  private stopGliding() {
    cancelAnimationFrame(this.glide)
    this.glide = 0
  }

  protected override wheel_(event: WheelEvent) {
    this.stopGliding()
    super.wheel_(event)
  }

  override dispose() {
    this.stopGliding()
    clearTimeout(this.waiting)
    this.drawings++
    super.dispose()
  }

  /** Ticks or clears a reporter's box as if the student had. */
  setCheckboxState(id: string, ticked: boolean) {
    this.drawWhile(() => !this.boxes.has(id))
    this.boxes.get(id)?.set(ticked)
  }

  /** Reads anew which monitors are shown. */
  refreshMonitorBoxes() {
    for (const [id, box] of this.boxes) box.show(!!this.settings().isMonitored?.(id))
  }

  refreshStatusLights() {
    for (const light of this.lights) light.show(this.settings().extensionStatus(light.extension))
  }

  protected override layout_(contents: Blockly.FlyoutItem[]) {
    this.workspace_.scale = this.settings().scale
    for (const part of [...this.boxes.values(), ...this.lights]) part.dispose()
    this.boxes = new Map()
    this.lights = []
    this.contentSize = { width, height: this.GAP_Y / 2 }
    this.arrange(contents)
  }

  /** Puts new blocks below the others, each with what belongs to it. */
  private arrange(contents: Blockly.FlyoutItem[]) {
    const { rowOf, isMonitored } = this.settings()
    let y = this.contentSize.height
    for (const item of contents) {
      const element = item.getElement()
      const { top, bottom } = element.getBoundingRectangle()
      // Whole numbers, so that a category's place compares exactly with how far one has scrolled.
      const height = Math.ceil(bottom - top)
      let x = margin
      const hasBox =
        element instanceof Blockly.BlockSvg && (rowOf(element.type)?.monitor || hasMonitor(element.type))
      if (isMonitored && hasBox) {
        const box = new MonitorBox(element, isMonitored(element.id))
        box.moveTo(x, y + (height - boxSize) / 2)
        this.boxes.set(element.id, box)
        x += boxSize + boxGap
      }
      element.moveBy(x, y)
      if (element instanceof Blockly.FlyoutButton && 'extension' in element.info)
        this.lights.push(new StatusLight(String(element.info.extension), element))
      y += height
    }
    this.contentSize = { width, height: y }
    this.refreshStatusLights()
  }

  protected override reflowInternal_() {
    const { scale } = this.settings()
    this.workspace_.scale = scale
    if (this.getWidth() === width * scale) return
    this.width_ = width * scale
    this.position()
    this.targetWorkspace.resizeContents()
    this.targetWorkspace.recordDragTargets()
  }

  /** Blocks that leave the palette get ids of their own. */
  protected override serializeBlock(block: Blockly.BlockSvg) {
    return withoutIds(super.serializeBlock(block))
  }
}
