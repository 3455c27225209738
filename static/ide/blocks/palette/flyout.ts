import { ContinuousFlyout } from '@blockly/continuous-toolbox'
import * as Blockly from 'blockly/core'
import { whenIdle } from '#common/when-idle'
import { hasMonitor } from '../extension-blocks'
import { definitionOf, type Line, lineOf, mayStay, refreshMenus, renew } from './kept-blocks'
import { PaletteMetrics } from './metrics'
import { boxSize, MonitorBox } from './monitor-box'
import type { PaletteSettings } from './settings'
import { StatusLight } from './status-light'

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

/** What waits for its turn in a palette that is drawn in portions is out of sight. */
const away = -100_000

const isBlock = ({ kind }: Contents[number]) => kind.toLowerCase() === 'block'

/** A gap stays with the block above it. */
const isGap = ({ kind }: Contents[number]) => kind.toLowerCase() === 'sep'

function moveTo(element: Blockly.IBoundedElement, x: number, y: number) {
  const { left, top } = element.getBoundingRectangle()
  // The browser lays out anew whatever is moved, be it to where it was.
  if (left !== x || top !== y) element.moveBy(x - left, y - top)
}

/** Who takes hold of a loop takes it by its empty mouth as well, where there would be nothing but the background. */
function fillMouth(block: Blockly.BlockSvg) {
  const root = block.getSvgRoot()
  const hasMouth = block.inputList.some(({ type }) => type === Blockly.inputs.inputTypes.STATEMENT)
  if (!hasMouth || root.querySelector(':scope > rect')) return
  const { width, height } = block.getHeightWidth()
  root.prepend(Blockly.utils.dom.createSvgElement('rect', { width, height, fill: 'transparent' }))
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
 * drawn at once, and the rest in short portions between which the student can work already. Most of a palette is the
 * same for another sprite, and stays: drawing blocks is what takes the time.
 */
export abstract class PaletteFlyout extends ContinuousFlyout {
  override readonly GAP_Y = 12
  /** In the palette's own units. */
  contentSize = { width, height: 0 }
  private boxes = new Map<string, MonitorBox>()
  private lights: StatusLight[] = []
  /** Below the blocks. With it the browser keeps them all as one picture, instead of one for nearly each. */
  private readonly ground = Blockly.utils.dom.createSvgElement('rect', {
    width,
    fill: 'transparent',
    'pointer-events': 'none',
  })
  private glide = 0
  private lines: Line[] = []
  /** What is still to be drawn below. */
  private coming: { info: Contents[number]; definition: string }[] = []
  /** From the palette before, by their definitions. */
  private kept = new Map<string, Line[]>()
  private isKeeping = true
  private isSameSprite = false
  private drawings = 0
  private waiting?: ReturnType<typeof setTimeout>
  /** Told whenever blocks have been drawn. */
  onDrawn = () => {}

  constructor(options: Blockly.Options) {
    super(options)
    this.workspace_.setMetricsManager(new PaletteMetrics(this.workspace_, this))
    // Another sprite's palette may lack the changed block.
    this.workspace_.MAX_UNDO = 0
  }

  protected abstract settings(): PaletteSettings

  override createDom(tagName: Parameters<ContinuousFlyout['createDom']>[0]) {
    const element = super.createDom(tagName)
    this.workspace_.getCanvas().prepend(this.ground)
    return element
  }

  override setRecyclingEnabled(isEnabled: boolean) {
    this.isKeeping = isEnabled
  }

  /** @param isSameSprite what the student has typed and chosen in the palette stays there */
  override show(contents: Blockly.utils.toolbox.FlyoutDefinition, isSameSprite = false) {
    clearTimeout(this.waiting)
    // With every block that goes the library closes the open menu, whichever block it belongs to.
    if (Blockly.WidgetDiv.isVisible()) {
      this.waiting = setTimeout(() => this.show(contents, isSameSprite), menuPause)
      return
    }
    this.setContents([])
    if (!this.isVisible()) super.show([])
    const before = [...this.lines, ...[...this.kept.values()].flat()]
    this.kept.clear()
    this.isSameSprite = isSameSprite
    for (const line of before)
      if (this.isKeeping && mayStay(line, isSameSprite))
        this.kept.set(line.definition, [line, ...(this.kept.get(line.definition) ?? [])])
      else this.drop(line)
    this.workspace_.getPotentialVariableMap()?.clear()
    this.lines = []
    this.contentSize = { width, height: this.GAP_Y / 2 }
    for (const light of this.lights) light.dispose()
    this.lights = []
    const items = Blockly.utils.toolbox.convertFlyoutDefToJsonArray(contents)
    // While the blocks are still to come, nobody needs the headings alone.
    this.coming = items.some(isBlock) ? items.map(info => ({ info, definition: definitionOf(info) })) : []
    this.append()
  }

  private drop({ items }: Line) {
    for (const item of items) {
      const element = item.getElement()
      if (element instanceof Blockly.BlockSvg) this.dropBox(element)
      this.getInflaterForType(item.getType())?.disposeItem(item)
    }
  }

  private dropBox({ id }: Blockly.BlockSvg) {
    this.boxes.get(id)?.dispose()
    this.boxes.delete(id)
  }

  /** Draws the next portion below what is there. */
  private append() {
    const workspace = this.workspace_
    workspace.setResizesEnabled(false)
    Blockly.Events.setRecordUndo(false)
    const lines = this.nextLines()
    Blockly.renderManagement.triggerQueuedRenders(workspace)
    const items = this.normalizeSeparators(lines.flatMap(({ items }) => items))
    this.lines.push(...lines)
    this.setContents([...this.getContents(), ...items])
    this.arrange(items)
    const drawing = ++this.drawings
    if (this.coming.length) {
      this.stow()
      whenIdle(() => drawing === this.drawings && this.append())
    } else this.dropKept()
    Blockly.Events.setRecordUndo(true)
    workspace.setResizesEnabled(true)
    // biome-ignore lint/complexity/useLiteralKeys: the base class keeps it to itself
    this['recordScrollPositions']()
    workspace.resizeContents()
    // biome-ignore lint/complexity/useLiteralKeys: as above
    if (!this.targetWorkspace.getToolbox()?.getSelectedItem()) this['selectCategoryByScrollPosition'](0)
    this.onDrawn()
  }

  /** As many as can be drawn in a moment. */
  private nextLines(): Line[] {
    const lines: Line[] = []
    let made = 0
    for (const { info, definition } of this.coming) {
      const kept = this.kept.get(definition)?.pop()
      if (!kept && made >= portionSize && !isGap(info)) break
      // biome-ignore lint/complexity/useLiteralKeys: as above
      lines.push(kept ? renew(kept, this.isSameSprite) : lineOf(definition, this['createFlyoutInfo']([info])))
      if (!kept && isBlock(info)) made++
    }
    this.coming.splice(0, lines.length)
    return lines
  }

  /** Takes out of sight what has its turn later. */
  private stow() {
    for (const { items } of [...this.kept.values()].flat())
      for (const item of items) {
        const element = item.getElement()
        if (element instanceof Blockly.BlockSvg) this.dropBox(element)
        moveTo(element, away, 0)
      }
  }

  /** Drops what the new palette had no use for. An open menu would close with it: then the next one does. */
  private dropKept() {
    if (Blockly.WidgetDiv.isVisible()) return this.stow()
    for (const line of [...this.kept.values()].flat()) this.drop(line)
    this.kept.clear()
  }

  /** Draws at once what else has its turn later, as long as it is wanted. */
  drawWhile(isWanted = () => true) {
    while (this.coming.length && isWanted()) this.append()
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

  /** A finger that moves up or down scrolls the blocks, also when it lies on one. */
  override isBlockCreatable(block: Blockly.BlockSvg) {
    return super.isBlockCreatable(block) && !this.isSwiped()
  }

  private isSwiped() {
    const gesture = this.targetWorkspace.currentGesture_
    // biome-ignore lint/complexity/useLiteralKeys: the library keeps them to itself
    const { pointerType } = gesture?.['mostRecentEvent'] ?? {}
    // biome-ignore lint/complexity/useLiteralKeys: as above
    return pointerType === 'touch' && !this.isDragTowardWorkspace(gesture!['currentDragDeltaXY'])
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

  /** The project has other pictures, sounds or sprites. */
  refreshMenus() {
    this.lines.forEach(refreshMenus)
  }

  refreshStatusLights() {
    for (const light of this.lights) light.show(this.settings().extensionStatus(light.extension))
  }

  protected override layout_() {}

  /** Puts new blocks below the others, each with what belongs to it. */
  private arrange(contents: Blockly.FlyoutItem[]) {
    const { rowOf, isMonitored, monitoredChoices } = this.settings()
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
        for (const [name, value] of Object.entries(monitoredChoices?.(element.id) ?? {}))
          element.setFieldValue(value, name)
        const box = this.boxes.get(element.id) ?? new MonitorBox(element)
        box.show(isMonitored(element.id))
        box.moveTo(x, y + (height - boxSize) / 2)
        this.boxes.set(element.id, box)
        x += boxSize + boxGap
      }
      moveTo(element, x, y)
      if (element instanceof Blockly.BlockSvg) fillMouth(element)
      if (element instanceof Blockly.FlyoutButton && !element.isLabel())
        element.getSvgRoot().setAttribute('role', 'button')
      if (element instanceof Blockly.FlyoutButton && 'extension' in element.info)
        this.lights.push(new StatusLight(String(element.info.extension), element))
      y += height
    }
    this.contentSize = { width, height: y }
    this.ground.setAttribute('height', String(y))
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
