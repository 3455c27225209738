/*
 * Translates the events of the block library into plain edits that a program model can follow.
 * listenForEdits hears the workspace, and changesOf hands each event to the function for its
 * family, which answers with a list of changes: empty where the model need not know, longer where
 * one event stands for several edits. The listener gets them in that order, each with the
 * recordUndo of its event. Two things are taken from the page itself: whether a block was selected
 * when the pointer went down, and text typed into workspace comments.
 */
import * as Blockly from 'blockly/core'
import { CommentLayout, type CommentState, commentIdOf } from './block-comments'
import { DragOutside, EndDrag } from './dragger'
import { isLockedScript } from './locks'
import { ProjectVariable } from './variable-map'

interface Place {
  x: number
  y: number
}

interface CommentFields {
  commentId: string
  /** Missing for a comment on the workspace itself. */
  blockId?: string
}

/** One change of the scripts, as the program model takes it. */
export type Edit = { recordUndo: boolean } & (
  | { type: 'create'; blockId: string; xml: Element }
  | { type: 'delete'; blockId: string }
  | {
      /**
       * A parent and an input name say where a block is attached. Without a new parent the block
       * lies loose, and newCoordinate tells its place.
       */
      type: 'move'
      blockId: string
      oldParentId?: string
      oldInputName?: string
      newParentId?: string
      newInputName?: string
      newCoordinate?: Place
    }
  | { type: 'change'; blockId: string; element: string; name?: string; oldValue?: unknown; newValue: unknown }
  | { type: 'click'; element: 'stackclick'; blockId: string }
  | { type: 'click'; element: 'selected'; newValue: null }
  | { type: 'dragOutside'; blockId: string; isOutside: boolean }
  | { type: 'endDrag'; blockId: string; isOutside: boolean; xml: Element }
  | { type: 'var_create'; varId: string; varType: string; varName: string; isLocal: boolean }
  | { type: 'var_rename'; varId: string; varType: string; oldName: string; newName: string }
  | { type: 'var_delete'; varId: string; varType: string }
  | ({
      type: 'comment_create'
      text: string
      xy: Place
      width: number
      height: number
      minimized: boolean
    } & CommentFields)
  | ({
      type: 'comment_change'
      /**
       * Holds just what has changed; a missing key means that this part stays as it was.
       */
      newContents_: { text?: string; width?: number; height?: number; minimized?: boolean }
    } & CommentFields)
  | ({ type: 'comment_move'; newCoordinate_: Place } & CommentFields)
  | ({ type: 'comment_delete' } & CommentFields)
)

/**
 * Omit on the whole union would keep only the keys that all edits share. The conditional type
 * applies it to one member after the other, so each keeps its own fields.
 */
type Change = Edit extends infer E ? (E extends Edit ? Omit<E, 'recordUndo'> : never) : never

/** Tells every edit in a workspace or a palette; hands back the end of it. */
export function listenForEdits(workspace: Blockly.WorkspaceSvg, listener: (edit: Edit) => void): () => void {
  // The library deselects in many cases; only a click beside the blocks lets go of a block on purpose.
  let heldBlock = false
  const svg = workspace.getParentSvg()
  // Remembers the selection as it was before this press; when the click event arrives, the library
  // may have deselected the block already.
  const press = () => {
    heldBlock = Blockly.common.getSelected() instanceof Blockly.BlockSvg
  }
  const hear = (event: Blockly.Events.Abstract) => {
    const { recordUndo } = event
    for (const change of changesOf(event, workspace, heldBlock))
      listener({ ...change, recordUndo } as unknown as Edit)
  }
  // Of a comment on the ground the library tells the text when the hand leaves it; the page may end before.
  const type = ({ target }: Event) => {
    // Input from elsewhere, such as a field's editor or the comment of a block, leads to no
    // workspace comment here and is passed over.
    const commentId = (target as Element).closest('[data-id]')?.getAttribute('data-id')
    if (!commentId || !workspace.getCommentById(commentId)) return
    const { value: text } = target as HTMLTextAreaElement
    // Not for undo: this is a state in between, and the library's own event for the text follows
    // with its own flag.
    listener({ type: 'comment_change', commentId, newContents_: { text }, recordUndo: false })
  }
  // Listens in the capture phase, to run before handlers further inside the drawing can change the
  // selection. The removal below must repeat the flag, or the listener would stay.
  svg.addEventListener('pointerdown', press, true)
  svg.addEventListener('input', type)
  workspace.addChangeListener(hear)
  return () => {
    svg.removeEventListener('input', type)
    svg.removeEventListener('pointerdown', press, true)
    workspace.removeChangeListener(hear)
  }
}

const { Events } = Blockly

/**
 * Events that match no branch, such as the steps of a drag, give an empty list and so never reach
 * the listener.
 */
function changesOf(
  event: Blockly.Events.Abstract,
  workspace: Blockly.WorkspaceSvg,
  heldBlock: boolean,
): Change[] {
  if (event instanceof Events.BlockBase) return blockChanges(event, workspace)
  if (event instanceof Events.Click) return clicks(event, workspace, heldBlock)
  if (event instanceof DragOutside) {
    const { blockId, isOutside } = event
    return [{ type: 'dragOutside', blockId, isOutside }]
  }
  if (event instanceof EndDrag) {
    const { blockId, isOutside, xml } = event
    return [{ type: 'endDrag', blockId, isOutside, xml }]
  }
  // The palette shows the same variables.
  if (event instanceof Events.VarBase) return workspace.isFlyout ? [] : variableChanges(event, workspace)
  if (event instanceof Events.CommentBase) return commentChanges(event)
  if (event instanceof CommentLayout) return layoutChanges(event)
  return []
}

/** Reporters whose name is a variable that their menu switches. */
const variableReporters = new Set(['data_variable', 'data_listcontents'])

function blockChanges(event: Blockly.Events.BlockBase, workspace: Blockly.WorkspaceSvg): Change[] {
  const blockId = event.blockId!
  // Events are told a moment after the change, so the block may be gone by now, as it is after a
  // deletion. Whatever uses it has to allow for null.
  const block = workspace.getBlockById(blockId)
  if (event instanceof Events.BlockCreate) {
    const xml = event.xml as Element
    if (isLockedScript(workspace, blockId)) xml.setAttribute('isLock', 'true')
    const created: Change = { type: 'create', blockId, xml }
    // The block comes first, since the move and the comments refer to it by its id. The event's
    // JSON covers the blocks inside and below as well, and so do the comments.
    return [created, ...placeOfShadow(block), ...commentsIn(event.json).map(createdComment)]
  }
  if (event instanceof Events.BlockDelete) {
    // The block can no longer be asked, so its comments are read from the state saved in the
    // event. They are told before the deletion, while the model still has their block.
    const gone = commentsIn(event.oldJson).map(
      ({ id, block }): Change => ({ type: 'comment_delete', commentId: id, blockId: block }),
    )
    return [...gone, { type: 'delete', blockId }]
  }
  if (event instanceof Events.BlockMove) {
    const { oldParentId, oldInputName, newParentId, newInputName, newCoordinate } = event
    return [{ type: 'move', blockId, oldParentId, oldInputName, newParentId, newInputName, newCoordinate }]
  }
  if (event instanceof Events.BlockFieldIntermediateChange) {
    // A typed text is told as a change only when its editor closes; the program must run with it before.
    const { name, oldValue, newValue } = event
    return [{ type: 'change', blockId, element: 'field', name, oldValue, newValue }]
  }
  if (!(event instanceof Events.BlockChange)) return []
  const { element = '', name, oldValue, newValue } = event
  // The text alone isn't enough: the comment's id has to be read from the block, so nothing is
  // told when the block is gone.
  if (element === 'comment') return block ? textChange(block, oldValue, newValue) : []
  if (element === 'field' && block && variableReporters.has(block.type)) {
    // The field's values are ids of variables, and the model gets the name beside each. An id 'a'
    // of a variable named score becomes { id: 'a', value: 'score' }; one that the map doesn't know
    // gets an empty name.
    const reference = (id: unknown) => ({
      id,
      value: workspace.getVariableMap().getVariableById(String(id))?.getName() ?? '',
    })
    const [old, chosen] = [reference(oldValue), reference(newValue)]
    return [{ type: 'change', blockId, element: 'var_switch', name, oldValue: old, newValue: chosen }]
  }
  return [{ type: 'change', blockId, element, name, oldValue, newValue }]
}

/** A shadow that comes back when its input is empty again: the library doesn't tell where. */
function placeOfShadow(block: Blockly.Block | null): Change[] {
  // Only a shadow that is a block's child gets this extra move; for other created blocks the list
  // stays empty.
  const parent = block?.isShadow() ? block.getParent() : null
  if (!block || !parent) return []
  const newInputName = parent.getInputWithBlock(block)?.name
  return [{ type: 'move', blockId: block.id, newParentId: parent.id, newInputName }]
}

function clicks(
  { targetType, blockId }: Blockly.Events.Click,
  workspace: Blockly.WorkspaceSvg,
  heldBlock: boolean,
): Change[] {
  // A click anywhere in a script counts for its topmost block: one on a reporter inside the third
  // block tells the id of the first.
  const script = blockId && workspace.getBlockById(blockId)?.getRootBlock()
  if (targetType === 'block' && script) return [{ type: 'click', element: 'stackclick', blockId: script.id }]
  if (targetType === 'workspace' && heldBlock && !workspace.isFlyout)
    return [{ type: 'click', element: 'selected', newValue: null }]
  return []
}

function variableChanges(event: Blockly.Events.VarBase, workspace: Blockly.WorkspaceSvg): Change[] {
  const varId = event.varId!
  if (event instanceof Events.VarCreate) {
    const { varType = '', varName = '' } = event
    // The event doesn't say whether the variable is local, so the map is asked. One that is no
    // longer there counts as not local.
    const variable = workspace.getVariableMap().getVariableById(varId)
    const isLocal = variable instanceof ProjectVariable && variable.isLocal
    return [{ type: 'var_create', varId, varType, varName, isLocal }]
  }
  // A deleted variable has left the map, so its type comes from the event; a renamed one is still
  // there, and its type is looked up.
  if (event instanceof Events.VarDelete) return [{ type: 'var_delete', varId, varType: event.varType ?? '' }]
  if (!(event instanceof Events.VarRename)) return []
  const { oldName = '', newName = '' } = event
  const varType = workspace.getVariableMap().getVariableById(varId)?.getType() ?? ''
  return [{ type: 'var_rename', varId, varType, oldName, newName }]
}

interface FoundComment extends CommentState {
  id: string
  /** The block that it belongs to. */
  block: string
}

/** The comments of a block and of all blocks inside and below it. */
function commentsIn(state: Blockly.serialization.blocks.State | undefined): FoundComment[] {
  // Ends the recursion, also for an input that holds nothing but a shadow: it has no block entry.
  // For a block with one inside and one below, the order is the block itself, the inner one, the
  // lower one. Comments without an id are left out.
  if (!state) return []
  const comment = state.icons?.comment as CommentState | undefined
  const connections = [...Object.values(state.inputs ?? {}), ...(state.next ? [state.next] : [])]
  return [
    ...(comment?.id ? [{ ...comment, id: comment.id, block: state.id! }] : []),
    ...connections.flatMap(({ block }) => commentsIn(block)),
  ]
}

function createdComment({
  id,
  block,
  text = '',
  x = 0,
  y = 0,
  width = 0,
  height = 0,
  pinned,
}: FoundComment): Change {
  // An open bubble is a pinned one, so minimized is the opposite. A state without pinned therefore
  // gives a folded comment.
  return {
    type: 'comment_create',
    commentId: id,
    blockId: block,
    text,
    xy: { x, y },
    width,
    height,
    minimized: !pinned,
  }
}

/**
 * Null stands for no comment, which an empty text is not. From null to a text is a new comment,
 * from a text to null a deletion, and from 'a' to '' merely a change.
 */
function textChange(block: Blockly.Block, oldText: unknown, newText: unknown): Change[] {
  const about = { commentId: commentIdOf(block), blockId: block.id }
  if (newText === null) return [{ type: 'comment_delete', ...about }]
  if (oldText !== null) return [{ type: 'comment_change', ...about, newContents_: { text: String(newText) } }]
  // The event has only the text, so place and size of a new comment are read from its icon. If
  // that is gone already, nothing is told. The id of commentIdOf takes precedence over a saved
  // one.
  const state = block.getIcon(Blockly.icons.IconType.COMMENT)?.saveState() as CommentState | undefined
  return state ? [createdComment({ ...state, id: about.commentId, block: block.id })] : []
}

function layoutChanges({ commentId, block, change }: CommentLayout): Change[] {
  const about = { commentId, blockId: block.id }
  // A layout change is either a new place, told as a move, or anything else, passed on as it is.
  if (!('place' in change)) return [{ type: 'comment_change', ...about, newContents_: change }]
  const { x, y } = change.place
  return [{ type: 'comment_move', ...about, newCoordinate_: { x, y } }]
}

function commentChanges(event: Blockly.Events.CommentBase): Change[] {
  const commentId = event.commentId!
  if (event instanceof Events.CommentCreate) {
    // Comments on the workspace carry collapsed, which means the same as minimized, unlike pinned
    // for those of blocks. They have no blockId, which tells the two kinds apart.
    const { text = '', x = 0, y = 0, width = 0, height = 0, collapsed = false } = event.json ?? {}
    return [{ type: 'comment_create', commentId, text, xy: { x, y }, width, height, minimized: collapsed }]
  }
  if (event instanceof Events.CommentDelete) return [{ type: 'comment_delete', commentId }]
  if (event instanceof Events.CommentMove) {
    const { x, y } = event.newCoordinate_!
    return [{ type: 'comment_move', commentId, newCoordinate_: { x, y } }]
  }
  // Text, size and folding are separate events of the library, but one kind of edit with different
  // keys. Other comment events leave this undefined, and nothing is told.
  const newContents_ =
    event instanceof Events.CommentChange
      ? { text: event.newContents_ }
      : event instanceof Events.CommentResize
        ? { width: event.newSize!.width, height: event.newSize!.height }
        : event instanceof Events.CommentCollapse
          ? { minimized: event.newCollapsed }
          : undefined
  return newContents_ ? [{ type: 'comment_change', commentId, newContents_ }] : []
}
