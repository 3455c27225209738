import * as Blockly from 'blockly/core'
import { aimPastGap } from './aim'
import { refuseDeletion, usedDefinition } from './procedures/deletion'
import { solidBlock } from './solid-block'
import { forgetPull, stepsOf } from './undo'

abstract class DragEvent extends Blockly.Events.UiBase {
  readonly blockId: string

  constructor(
    block: Blockly.BlockSvg,
    readonly isOutside: boolean,
  ) {
    super(block.workspace.id)
    this.blockId = block.id
  }
}

/** Dragged blocks cross the border of the blocks area. */
export class DragOutside extends DragEvent {
  override type = 'drag_outside'
}

/** Dragged blocks are somewhere else now. */
export class DragStep extends DragEvent {
  override type = 'drag_step'
}

/** Dragged blocks have been let go, with what they looked like then. */
export class EndDrag extends DragEvent {
  override type = 'end_drag'
  readonly xml: Element

  constructor(block: Blockly.BlockSvg, isOutside: boolean) {
    super(block, isOutside)
    this.xml = Blockly.Xml.blockToDomWithXY(block) as Element
  }
}

/** The bin over the palette: shown while blocks are near, open when they would be thrown away. */
export class TrashEvent extends Blockly.Events.UiBase {
  override type = 'toolbox_trash'

  constructor(
    workspace: Blockly.WorkspaceSvg,
    readonly show: boolean,
    readonly open: boolean,
  ) {
    super(workspace.id)
  }
}

/** How near to the palette the bin appears, in pixels. */
const nearPalette = 80

/** What the library keeps to itself of a press. */
interface Press {
  startBlock: Blockly.BlockSvg | null
  mouseDownXY: Blockly.utils.Coordinate
}

const pressIn = (workspace: Blockly.WorkspaceSvg) =>
  (workspace as unknown as { currentGesture_: Press | null }).currentGesture_

/** A block of the palette gets the size of the others, and stays under the pointer where it was taken. */
function putUnderPointer(block: Blockly.BlockSvg) {
  const { workspace } = block
  const press = pressIn(workspace)
  const place = block.getSvgRoot().getScreenCTM()
  const palette = workspace.getFlyout()?.getWorkspace()
  if (!press || !place || !palette) return
  const part = 1 / workspace.scale - 1 / palette.scale
  const { x, y } = press.mouseDownXY
  block.moveBy((x - place.e) * part, (y - place.f) * part)
}

/** Where a block hangs on another one, and what hangs below it. */
const tiesOf = (block?: Blockly.BlockSvg) => ({
  above: block?.outputConnection?.targetConnection ?? block?.previousConnection?.targetConnection,
  below: block?.getNextBlock(),
})

/** The names in the signature of a custom block are there to be taken: each drag makes another one. */
function takenArgument(workspace: Blockly.WorkspaceSvg): Blockly.BlockSvg | undefined {
  // The library itself always drags the hat around a signature.
  const pressed = pressIn(workspace)?.startBlock
  if (!pressed?.isShadow() || pressed.getParent()?.type !== 'procedures_prototype') return
  const { x, y } = pressed.getRelativeToSurfaceXY()
  const copy = workspace.newBlock(pressed.type)
  copy.setFieldValue(pressed.getFieldValue('VALUE'), 'VALUE')
  copy.initSvg()
  copy.moveBy(x, y)
  copy.queueRender()
  Blockly.getFocusManager().focusNode(copy)
  return copy
}

/**
 * Lets blocks leave the blocks area: whoever takes them there gets a copy, and they return to their place. Also keeps
 * custom blocks that are in use from being thrown away.
 */
export class BlocksDragger extends Blockly.dragging.Dragger {
  private isOutside = false
  /** Only there blocks join others: what is thrown away must not take them along. */
  private isOverScripts = false
  private trash = ''
  /** Made for this drag, so there is no place to return to. */
  private isNew = false
  private ties = tiesOf()
  private readonly steps = stepsOf(this.workspace)
  /** Blocks that are thrown away cancel the gesture that throws them. */
  private hasEnded = false

  private get block() {
    return this.draggable instanceof Blockly.BlockSvg ? this.draggable : undefined
  }

  override onDragStart(event: PointerEvent) {
    // The group of events is open before the start only for a block that has just been made.
    this.isNew = Blockly.Events.getGroup() !== ''
    if (!this.isNew) Blockly.Events.setGroup(true)
    const { block } = this
    if (this.isNew && block) {
      putUnderPointer(block)
      this.startLoc = block.getRelativeToSurfaceXY()
    }
    const argument = this.isNew ? undefined : takenArgument(this.workspace)
    if (argument) {
      this.isNew = true
      this.draggable = argument
      this.startLoc = argument.getRelativeToSurfaceXY()
    }
    // The library's own remembers a place in another script from one drag to the next, and would return there.
    const moved = solidBlock(this.block ?? null)
    if (moved) {
      const strategy = new Blockly.dragging.BlockDragStrategy(moved)
      aimPastGap(strategy, moved, () => this.isOverScripts)
      moved.setDragStrategy(strategy)
    }
    // Only a block that has been drawn knows where it joins others, and held ones never learn it.
    if (this.isNew) Blockly.renderManagement.triggerQueuedRenders(this.workspace)
    this.markArea(true)
    this.ties = tiesOf(this.block)
    super.onDragStart(event)
    this.clearPalette()
  }

  private markArea(isDragging: boolean) {
    this.workspace.getInjectionDiv().classList.toggle('blocksDragged', isDragging)
  }

  override onDrag(event: PointerEvent, way: Blockly.utils.Coordinate) {
    const isOutside = this.leaves(event)
    this.isOverScripts = !isOutside && !this.isOverPalette(event)
    super.onDrag(event, way)
    const { block } = this
    if (!block) return
    Blockly.Events.fire(new DragStep(block, isOutside))
    this.showTrash(event, isOutside)
    if (isOutside === this.isOutside) return
    this.isOutside = isOutside
    Blockly.Events.fire(new DragOutside(block, isOutside))
  }

  override onDragEnd(event: PointerEvent, way = new Blockly.utils.Coordinate(0, 0)) {
    if (this.hasEnded) return
    this.hasEnded = true
    this.markArea(false)
    const { block } = this
    // A slow machine may have missed the last part of the way.
    this.onDrag(event, way)
    const isKept = block && !this.isOutside && this.isOverPalette(event) && usedDefinition(block)
    if (block) Blockly.Events.fire(new EndDrag(block, this.isOutside))
    this.tellTrash(false, false)
    // Its way back is no edit: an undo would take it out there again.
    const returns = !!block && this.shouldReturnToStart(event, block)
    if (returns) block.moveDuringDrag(this.startLoc)
    const group = Blockly.Events.getGroup()
    super.onDragEnd(event)
    const { above, below } = tiesOf(block)
    const isBack = returns || (above && above === this.ties.above && below === this.ties.below)
    if (block && (isBack || (this.isNew && block.isDeadOrDying()))) void forgetPull(block, group, this.steps)
    if (isKept) refuseDeletion()
  }

  /** The library forgets the ring around a block that the pointer has crossed on its way out. */
  private clearPalette() {
    const blocks = this.workspace.getFlyout()?.getWorkspace().getTopBlocks(false) ?? []
    for (const block of blocks) block.removeSelect()
  }

  private leaves({ clientX, clientY }: PointerEvent) {
    const { left, right, top, bottom } = this.workspace.getInjectionDiv().getBoundingClientRect()
    return clientX < left || clientX > right || clientY < top || clientY > bottom
  }

  private isOverPalette(event: PointerEvent, distance = 0) {
    const palette = (this.workspace.getFlyout() as Blockly.Flyout | null)?.getClientRect()
    return !!palette && event.clientX < palette.right + distance
  }

  private showTrash(event: PointerEvent, isOutside: boolean) {
    const open = !isOutside && this.isOverPalette(event)
    // A new block starts there, and nothing is lost when it goes back.
    this.tellTrash(!this.isNew && !isOutside && this.isOverPalette(event, nearPalette), open)
  }

  private tellTrash(show: boolean, open: boolean) {
    const state = show ? `${open}` : ''
    if (state === this.trash) return
    this.trash = state
    Blockly.Events.fire(new TrashEvent(this.workspace, show, show && open))
  }

  protected override shouldReturnToStart(event: PointerEvent, root: Blockly.IDraggable) {
    if (this.isOutside) return !this.isNew
    const isKept = this.isOverPalette(event) && root instanceof Blockly.BlockSvg && usedDefinition(root)
    return isKept || super.shouldReturnToStart(event, root)
  }

  protected override wouldDeleteDraggable(
    event: PointerEvent,
    root: Blockly.IDraggable & Blockly.IDeletable,
  ) {
    if (this.leaves(event)) return this.isNew
    if (!super.wouldDeleteDraggable(event, root)) return false
    return !(root instanceof Blockly.BlockSvg && usedDefinition(root))
  }
}

// A button under dropped blocks would end their drag by itself, and be pressed.
Blockly.Css.register(`
.blocksDragged .blocklyFlyoutButton,
.blocksDragged .blocklyFlyoutLabel {
  pointer-events: none;
}
`)
