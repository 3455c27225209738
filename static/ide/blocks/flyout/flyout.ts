import { ContinuousFlyout } from '@blockly/continuous-toolbox'
import * as Blockly from 'blockly/core'
import { hasMonitor } from '../extension-blocks'
import { PaletteButtons, PaletteLabels } from './labels'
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

function withoutIds({ id: _, inputs = {}, ...state }: BlockState): BlockState {
  const connections = Object.entries(inputs).map(([name, { block, shadow }]) => [
    name,
    { block: block && withoutIds(block), shadow: shadow && withoutIds(shadow) },
  ])
  return { ...state, inputs: Object.fromEntries(connections) }
}

/** The blocks to choose from: one long column that scrolls through all categories and never closes. */
export abstract class PaletteFlyout extends ContinuousFlyout {
  override readonly GAP_Y = 12
  /** In the palette's own units. */
  contentSize = { width, height: 0 }
  private boxes = new Map<string, MonitorBox>()
  private lights: StatusLight[] = []
  private place: Blockly.utils.Rect | null = null
  private glide = 0

  constructor(options: Blockly.Options) {
    super(options)
    this.workspace_.setMetricsManager(new PaletteMetrics(this.workspace_, this))
  }

  protected abstract settings(): PaletteSettings

  override show(contents: Blockly.utils.toolbox.FlyoutDefinition | string) {
    this.place ??= super.getClientRect()
    Blockly.utils.dom.startTextWidthCache()
    try {
      super.show(contents)
    } finally {
      Blockly.utils.dom.stopTextWidthCache()
      this.place = null
    }
    this.targetWorkspace.recordDragTargets()
    for (const type of ['label', 'button']) {
      const inflater = this.getInflaterForType(type)
      if (inflater instanceof PaletteLabels || inflater instanceof PaletteButtons) inflater.dropKept()
    }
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
    super.dispose()
  }

  /** Ticks or clears a reporter's box as if the student had. */
  setCheckboxState(id: string, ticked: boolean) {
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
    const { scale, rowOf, isMonitored } = this.settings()
    this.workspace_.scale = scale
    for (const part of [...this.boxes.values(), ...this.lights]) part.dispose()
    this.boxes = new Map()
    this.lights = []
    let y = this.GAP_Y / 2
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
