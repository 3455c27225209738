/*
 * Carries what happens in the blocks workspace over to the running project: its blocks, variables
 * and comments. applyWorkspaceEvent answers a few events by their element and hands the rest, if
 * they carry an id, to the handler of their type. The container passed in also decides whose data
 * changes, since the handlers for variables and comments find their target through it. Deleting
 * and creating a variable belong together: deletion calls keepUses, and creation calls
 * bringBackUses with the same id.
 */
import type { BlockContainer } from './block-container'
import { blocksFromXML } from './block-xml'
import type { Runtime } from './runtime'
import type { VariableType } from './variable'
import { bringBackUses, keepUses } from './variable-uses'

/** A change that the blocks workspace reports: an `Edit` of its own, whose names these have to match. */
export interface WorkspaceEvent {
  type?: string
  blockId?: string | null
  varId?: string
  commentId?: string
  /** Of a change: what changed about the block; also "selected" and "stackclick". */
  element?: string
  name?: string
  newValue?: unknown
  /** Of a ticked monitor box: the target whose value is shown. */
  targetId?: string | null
  /** Of "create" and "endDrag". */
  xml?: string | Element
  /** Of a drag: the blocks are outside the workspace. */
  isOutside?: boolean
  oldParentId?: string | null
  oldInputName?: string | null
  newParentId?: string | null
  newInputName?: string | null
  newCoordinate?: { x: number; y: number } | null
  varType?: string
  varName?: string
  oldName?: string
  newName?: string
  isLocal?: boolean
  text?: string
  xy?: { x: number; y: number }
  width?: number
  height?: number
  minimized?: boolean
  newContents_?: { minimized?: boolean; width?: number; height?: number; text?: string }
  newCoordinate_?: { x: number; y: number }
}

type Handler = (blocks: BlockContainer, event: WorkspaceEvent, runtime: Runtime) => void

export function applyWorkspaceEvent(blocks: BlockContainer, event: WorkspaceEvent, runtime: Runtime): void {
  if (typeof event !== 'object' || event === null) return
  // Stands before the check for ids, since a cleared selection may carry none of the three and
  // would be dropped there. Only null counts; a missing newValue does not.
  if (event.element === 'selected' && event.newValue === null) {
    runtime.stopAll()
    runtime.emit('SYN_VM_CHANGE', { eventType: 'runtimeStopAll', data: {} })
    return
  }
  if (event.element === 'checkbox') runtime.refreshMonitors()
  const { blockId, varId, commentId } = event
  // One string among the three is enough, and which one it is makes no difference here.
  // dragOutside and endDrag have to pass too, though their handlers read no id.
  if (![blockId, varId, commentId].some(id => typeof id === 'string')) return
  if (event.element === 'stackclick') {
    runtime.toggleScript(blockId!, { stackClick: true })
    runtime.emit('SYN_VM_CHANGE', { eventType: 'toggleScript', data: { blockId } })
    return
  }
  const type = event.type ?? ''
  // Own keys only, so a type such as "toString" finds no inherited function. An unknown or missing
  // type does nothing.
  if (Object.hasOwn(handlers, type)) handlers[type]!(blocks, event, runtime)
}

const handlers: Record<string, Handler> = {
  create(blocks, { xml }, runtime) {
    for (const block of blocksFromXML(xml ?? '')) blocks.createBlock(block, runtime)
  },
  change(blocks, { blockId, element, name, newValue, targetId }, runtime) {
    blocks.changeBlock({ id: blockId!, element, name, value: newValue, targetId }, runtime)
  },
  move(blocks, event) {
    // A shadow leaves its input only while a reporter covers it, and comes back afterwards.
    if (!event.newParentId && blocks.getBlock(event.blockId)?.shadow) return
    blocks.moveBlock({
      id: event.blockId!,
      oldParent: event.oldParentId,
      oldInput: event.oldInputName,
      newParent: event.newParentId,
      newInput: event.newInputName,
      newCoordinate: event.newCoordinate,
    })
  },
  delete(blocks, { blockId }, runtime) {
    const block = blocks.getBlock(blockId)
    // A covered shadow stays. One that was covered again before its place was told never had any.
    if (!block || (block.shadow && !block.topLevel)) return
    if (block.topLevel) runtime.quietGlow(block.id)
    blocks.deleteBlock(block.id)
  },
  dragOutside(_blocks, { isOutside }, runtime) {
    runtime.emitBlockDragUpdate(Boolean(isOutside))
  },
  endDrag(_blocks, { isOutside, xml }, runtime) {
    // Reported for a drop inside as well, so that the drag does not stay marked as outside. The
    // blocks are handed over only after a drop outside.
    runtime.emitBlockDragUpdate(false)
    if (isOutside) runtime.emitBlockEndDrag(blocksFromXML(xml ?? ''))
  },
  var_create: createVariable,
  var_rename: renameVariable,
  var_delete: deleteVariable,
  comment_create(blocks, event, runtime) {
    const { commentId, blockId, text = '', xy = { x: 0, y: 0 }, width, height, minimized } = event
    runtime
      .getTargetOfBlocks(blocks)
      ?.createComment(commentId!, blockId, text, xy.x, xy.y, width, height, minimized)
  },
  comment_change(blocks, { commentId, newContents_ = {} }, runtime) {
    const comment = knownComment(commentId!, blocks, runtime)
    if (!comment) return
    const { minimized, width, height, text } = newContents_
    // Each value is written only if the event has it, so a change of text leaves the size alone.
    // Testing for undefined lets false and an empty text through.
    if (minimized !== undefined) comment.minimized = minimized
    // The size changes as a pair; a width without a height is ignored.
    if (width !== undefined && height !== undefined) Object.assign(comment, { width, height })
    if (text !== undefined) comment.text = text
  },
  comment_move(blocks, { commentId, newCoordinate_ }, runtime) {
    const comment = knownComment(commentId!, blocks, runtime)
    if (comment && newCoordinate_) Object.assign(comment, { x: newCoordinate_.x, y: newCoordinate_.y })
  },
  comment_delete(blocks, { commentId, blockId }, runtime) {
    // Without a target the empty object makes the next check end the handler.
    const comments = runtime.getTargetOfBlocks(blocks)?.comments ?? {}
    if (!Object.hasOwn(comments, commentId!)) return
    delete comments[commentId!]
    if (!blockId) return
    const block = blocks.getBlock(blockId)
    if (block) delete block.comment
    else console.warn(`Could not find block referenced by comment with id: ${commentId}`)
  },
}

/**
 * Warns and gives undefined for an unknown id; both callers then change nothing.
 */
function knownComment(id: string, blocks: BlockContainer, runtime: Runtime) {
  const comments = runtime.getTargetOfBlocks(blocks)?.comments ?? {}
  if (Object.hasOwn(comments, id)) return comments[id]
  console.warn(`Cannot change comment with id ${id} because it does not exist.`)
  return undefined
}

const isCloudType = (type: string | undefined) => type === 'cloud_variable' || type === 'cloud_list'

/**
 * A cloud type goes to the cloud manager, a local variable of a sprite to that sprite, and the
 * rest to the stage. A local event from the stage itself takes the last way too. An id that the
 * sprite can already look up, or a name and type already taken in an original target, creates
 * nothing.
 */
function createVariable(blocks: BlockContainer, event: WorkspaceEvent, runtime: Runtime): void {
  const { varId = '', varName = '', varType = '', isLocal = false } = event
  const type = varType as VariableType
  const owner = runtime.getTargetOfBlocks(blocks)
  if (isCloudType(varType)) {
    runtime.getCloudVarManager().createCloudVariable(varId, varName, type, isLocal)
  } else if (isLocal && owner && !owner.isStage) {
    if (!owner.lookupVariableById(varId)) owner.createVariable(varId, varName, type)
  } else {
    const isTaken = runtime.targets.some(
      target => target.isOriginal && target.lookupVariableByNameAndType(varName, type, true),
    )
    if (!isTaken) runtime.getTargetForStage()?.createVariable(varId, varName, type)
  }
  // Runs after all three ways, even if the variable was there already and none was made.
  bringBackUses(runtime, owner, varId)
}

function renameVariable(blocks: BlockContainer, event: WorkspaceEvent, runtime: Runtime): void {
  const { varId = '', varType = '', oldName = '', newName = '' } = event
  const owner = runtime.getTargetOfBlocks(blocks)
  const own = owner && Object.hasOwn(owner.variables, varId) ? owner.variables[varId] : undefined
  // Only a variable that the owner itself holds is renamed there. One of the stage, renamed from a
  // sprite's workspace, takes the other way, and so does a broadcast message, whoever holds it.
  if (!isCloudType(varType) && own && own.type !== 'broadcast_msg') {
    owner!.renameVariable(varId, newName)
    // Blocks of any target may use a variable of the stage, but only the sprite's own blocks use a
    // sprite's variable.
    for (const { blocks } of owner!.isStage ? runtime.targets : [owner!])
      blocks.updateBlocksAfterVarRename(varId, newName)
  } else {
    if (isCloudType(varType)) {
      runtime.getCloudVarManager().renameCloudVariable(varId, varType as VariableType, oldName, newName)
    } else runtime.getTargetForStage()?.renameVariable(varId, newName)
    for (const { blocks } of runtime.targets) blocks.updateBlocksAfterVarRename(varId, newName)
  }
  // A readout is made of them when it is first shown.
  runtime.flyoutBlocks.updateBlocksAfterVarRename(varId, newName)
  runtime.announceMonitors()
}

function deleteVariable(blocks: BlockContainer, event: WorkspaceEvent, runtime: Runtime): void {
  const { varId = '', varType = '' } = event
  const owner = runtime.getTargetOfBlocks(blocks)
  // Has to come first: the lookup needs the variable still in place, and the blocks must not have
  // been updated for its deletion yet.
  keepUses(runtime, owner, varId, isCloudType(varType) ? undefined : owner?.lookupVariableById(varId))
  if (isCloudType(varType)) {
    runtime.getCloudVarManager().deleteCloudVariable(varId, varType as VariableType)
  } else if (owner && Object.hasOwn(owner.variables, varId)) owner.deleteVariable(varId)
  else runtime.getTargetForStage()?.deleteVariable(varId)
  for (const { blocks } of runtime.targets) blocks.updateBlocksAfterVarDelete(varId)
  runtime.announceMonitors()
}
