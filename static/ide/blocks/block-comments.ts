import * as Blockly from 'blockly/core'
import { composes, takesText } from '#common/ui/typing'

const ids = new WeakMap<Blockly.Block, string>()

/** To the library, an Escape that drops the letters of a Chinese word ends the comment, too. */
export function keepComposing(workspace: Blockly.WorkspaceSvg) {
  const area = workspace.getInjectionDiv() as HTMLElement
  const holdBack = (event: KeyboardEvent) => {
    if (takesText(event.target as HTMLElement) && composes(event)) event.stopPropagation()
  }
  area.addEventListener('keydown', holdBack, true)
}

/** A block has at most one comment, so its id stays with the block, even while the comment is gone. */
export function commentIdOf(block: Blockly.Block): string {
  const id = ids.get(block) ?? Blockly.utils.idGenerator.genUid()
  ids.set(block, id)
  return id
}

function setCommentId(block: Blockly.Block, id: string) {
  ids.set(block, id)
}

export interface CommentState extends Blockly.icons.CommentState {
  id?: string
}

/** A block's comment has been moved, resized, opened or closed, or somebody types in it. */
export class CommentLayout extends Blockly.Events.UiBase {
  override type = 'block_comment_layout'
  readonly commentId: string

  constructor(
    readonly block: Blockly.Block,
    readonly change:
      | { place: Blockly.utils.Coordinate }
      | { width: number; height: number }
      | { minimized: boolean }
      | { text: string },
  ) {
    super(block.workspace.id)
    this.commentId = commentIdOf(block)
  }
}

/** The library's comment, which keeps its id and tells about its bubble. */
class BlockComment extends Blockly.icons.CommentIcon {
  /** Where the bubble was when that was told last. */
  private told: Blockly.utils.Coordinate | null = null
  private isMoving = false
  /** Where the shown document has it. The library puts it there a moment later, which is no edit. */
  private coming: Blockly.utils.Coordinate | null = null
  private isMadeAnew = false

  private tell(change: CommentLayout['change']) {
    // The copy that shows where a dragged block would go has the comment's id, too.
    if (this.sourceBlock.isInsertionMarker() || this.sourceBlock.isDeadOrDying()) return
    Blockly.Events.fire(new CommentLayout(this.sourceBlock, change))
  }

  override saveState(): CommentState {
    const { width, height } = this.getBubbleSize()
    const { x, y } = this.coming ?? this.getBubbleLocation() ?? {}
    const id = commentIdOf(this.sourceBlock)
    const pinned = this.isMadeAnew || this.bubbleIsVisible()
    return { text: this.getText(), pinned, width, height, x, y, id }
  }

  override loadState(state: CommentState) {
    if (state.id) setCommentId(this.sourceBlock, state.id)
    super.loadState(state)
  }

  expectAt(place: Blockly.utils.Coordinate) {
    this.coming = place
  }

  override setBubbleLocation(place: Blockly.utils.Coordinate) {
    if (Blockly.utils.Coordinate.equals(place, this.coming)) {
      this.coming = null
      this.told = place
    }
    super.setBubbleLocation(place)
  }

  override onSizeChange() {
    super.onSizeChange()
    const { width, height } = this.getBubbleSize()
    this.tell({ width, height })
  }

  override onBubbleLocationChange() {
    super.onBubbleLocationChange()
    this.tellPlace()
  }

  /** The bubble goes along with its block. */
  override onLocationChange(origin: Blockly.utils.Coordinate) {
    super.onLocationChange(origin)
    this.tellPlace()
    if (this.isMoving) return
    this.isMoving = true
    // Blocks that make room for a dropped one pass places on the way, and nobody hears of some of them.
    void Blockly.renderManagement.finishQueuedRenders().then(() => {
      this.isMoving = false
      if (!this.sourceBlock.isDeadOrDying()) this.tellPlace()
    })
  }

  private tellPlace() {
    const place = this.getBubbleLocation()
    if (
      !place ||
      this.coming ||
      !Blockly.Events.isEnabled() ||
      Blockly.utils.Coordinate.equals(this.told, place)
    )
      return
    this.told = place
    this.tell({ place })
  }

  /** The library takes a text when the hand leaves it. */
  get typedText(): string | undefined {
    return this.getBubble()?.getEditor().getDom().querySelector('textarea')?.value
  }

  protected override createBubble() {
    super.createBubble()
    // The library has put it in its place before anyone listens.
    this.onBubbleLocationChange()
    // It tells a text as a change when the hand leaves it; the work may be saved before.
    const line = this.getBubble()?.getEditor().getDom().querySelector('textarea')
    line?.addEventListener('input', () => this.tell({ text: line.value }))
  }

  /** The library closes an open bubble, and opens another one a moment later, which is no edit. */
  override async updateEditable() {
    if (!this.bubbleIsVisible()) return super.updateEditable()
    this.isMadeAnew = true
    await super.updateEditable()
    this.isMadeAnew = false
  }

  override async setBubbleVisible(visible: boolean) {
    if (visible !== this.bubbleIsVisible() && !this.isMadeAnew) this.tell({ minimized: !visible })
    await super.setBubbleVisible(visible)
  }
}

/** A document has been shown: its comments have their ids and places from there. */
export function takeOverComment(block: Blockly.Block, element: Element) {
  if (element.id) setCommentId(block, element.id)
  const [x, y] = ['x', 'y'].map(name => Number.parseInt(element.getAttribute(name) ?? '', 10))
  const comment = block.getIcon(Blockly.icons.IconType.COMMENT) as BlockComment | undefined
  if (Number.isFinite(x) && Number.isFinite(y)) comment?.expectAt(new Blockly.utils.Coordinate(x!, y!))
}

/** The block's comment as it is now, also while it is empty or being typed, which the library leaves out. */
export function commentToDom(block: Blockly.Block): Element | undefined {
  const comment = block.getIcon(Blockly.icons.IconType.COMMENT) as BlockComment | undefined
  if (!comment) return undefined
  const element = Blockly.utils.xml.createElement('comment')
  const { pinned, width, height, x = 0, y = 0, id } = comment.saveState()
  const attributes = { id, x, y, w: width, h: height, pinned, minimized: !pinned }
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, String(value))
  element.textContent = comment.typedText ?? comment.getText()
  return element
}

/** Gives the block an empty comment, open to type in. */
export async function addComment(block: Blockly.BlockSvg) {
  block.setCommentText('')
  const comment = block.getIcon(Blockly.icons.IconType.COMMENT) as BlockComment | undefined
  await comment?.setBubbleVisible(true)
  // The library would put it over the block above.
  const { right, top } = block.getBoundingRectangleWithoutChildren()
  comment?.setBubbleLocation(new Blockly.utils.Coordinate(right + 24, top))
  const editor = comment?.getBubble()?.getEditor()
  if (editor) Blockly.getFocusManager().focusNode(editor)
}

Blockly.registry.register(
  Blockly.registry.Type.ICON,
  Blockly.icons.IconType.COMMENT.toString(),
  BlockComment,
  true,
)

// It lies over the words of its own block.
Blockly.Css.register(`
.blocklyBubbleTail {
  opacity: 0.35;
  pointer-events: none;
}
`)
