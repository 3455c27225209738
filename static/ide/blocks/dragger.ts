import * as Blockly from 'blockly/core'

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

/** Dragged blocks have been let go, with what they looked like then. */
export class EndDrag extends DragEvent {
  override type = 'end_drag'
  readonly xml: Element

  constructor(block: Blockly.BlockSvg, isOutside: boolean) {
    super(block, isOutside)
    this.xml = Blockly.Xml.blockToDomWithXY(block) as Element
  }
}

/** Lets blocks leave the blocks area: whoever takes them there gets a copy, and they return to their place. */
export class BlocksDragger extends Blockly.dragging.Dragger {
  private isOutside = false
  /** Fresh from the palette, so there is no place to return to. */
  private isNew = false

  private get block() {
    return this.draggable instanceof Blockly.BlockSvg ? this.draggable : undefined
  }

  override onDragStart(event: PointerEvent) {
    // The library opens the group of events before the start only for a block that it has just made.
    this.isNew = Blockly.Events.getGroup() !== ''
    super.onDragStart(event)
  }

  override onDrag(event: PointerEvent, way: Blockly.utils.Coordinate) {
    super.onDrag(event, way)
    const { block } = this
    const isOutside = this.leaves(event)
    if (!block || isOutside === this.isOutside) return
    this.isOutside = isOutside
    Blockly.Events.fire(new DragOutside(block, isOutside))
  }

  override onDragEnd(event: PointerEvent, way = new Blockly.utils.Coordinate(0, 0)) {
    const { block } = this
    // A slow machine may have missed the last part of the way.
    this.onDrag(event, way)
    if (block) Blockly.Events.fire(new EndDrag(block, this.isOutside))
    super.onDragEnd(event)
  }

  private leaves({ clientX, clientY }: PointerEvent) {
    const { left, right, top, bottom } = this.workspace.getInjectionDiv().getBoundingClientRect()
    return clientX < left || clientX > right || clientY < top || clientY > bottom
  }

  protected override shouldReturnToStart(event: PointerEvent, root: Blockly.IDraggable) {
    return (this.isOutside && !this.isNew) || super.shouldReturnToStart(event, root)
  }

  protected override wouldDeleteDraggable(
    event: PointerEvent,
    root: Blockly.IDraggable & Blockly.IDeletable,
  ) {
    return (this.leaves(event) && this.isNew) || super.wouldDeleteDraggable(event, root)
  }
}
