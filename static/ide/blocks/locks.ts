import * as Blockly from 'blockly/core'

/** Which scripts of a workspace the author has locked, by the id of their first block. */
interface Locks {
  scripts: Set<string>
  /** Authors may change them all the same. */
  isAuthor: boolean
  areHidden: boolean
}

const locks = new WeakMap<Blockly.Workspace, Locks>()

function locksOf(workspace: Blockly.Workspace): Locks {
  const known = locks.get(workspace)
  if (known) return known
  const none: Locks = { scripts: new Set(), isAuthor: false, areHidden: false }
  locks.set(workspace, none)
  workspace.addChangeListener(lockCreated)
  return none
}

/** What an edit or an undo puts into a locked script, or brings back with it, is locked, too. */
function lockCreated(event: Blockly.Events.Abstract) {
  if (!(event instanceof Blockly.Events.BlockCreate)) return
  const block = event.getEventWorkspace_().getBlockById(event.blockId!)
  if (block && isLocked(block)) setFree(block as Blockly.BlockSvg, isAuthor(block.workspace))
}

export function setAuthor(workspace: Blockly.WorkspaceSvg, isAuthor: boolean) {
  locksOf(workspace).isAuthor = isAuthor
}

export function isAuthor(workspace: Blockly.Workspace) {
  return locksOf(workspace).isAuthor
}

export function isLocked(block: Blockly.Block) {
  return locksOf(block.workspace).scripts.has(block.getRootBlock().id)
}

/** Whether the script that begins with this block is locked, be it there or not. */
export function isLockedScript(workspace: Blockly.Workspace, topId: string) {
  return locksOf(workspace).scripts.has(topId)
}

/** Whether the student must leave this block as it is. */
export function isClosed(block: Blockly.Block) {
  return isLocked(block) && !isAuthor(block.workspace)
}

/** Locks exactly these scripts. */
export function setLocks(workspace: Blockly.WorkspaceSvg, scripts: Iterable<string>) {
  locksOf(workspace).scripts = new Set(scripts)
  for (const block of workspace.getTopBlocks(false)) applyLock(block)
}

/** Locked scripts disappear, and come back. */
export function hideLockedScripts(workspace: Blockly.WorkspaceSvg, areHidden: boolean) {
  locksOf(workspace).areHidden = areHidden
  for (const block of workspace.getTopBlocks(false)) applyLock(block)
}

/** The author locks or unlocks a script; whoever listens hears a change of the element "isLock". */
export function lockScript(block: Blockly.BlockSvg, isLocked: boolean) {
  const { scripts } = locksOf(block.workspace)
  if (scripts.has(block.id) === isLocked) return
  if (isLocked) scripts.add(block.id)
  else scripts.delete(block.id)
  applyLock(block)
  const event = new Blockly.Events.BlockChange(block, 'isLock', null, !isLocked, isLocked)
  event.recordUndo = false
  Blockly.Events.fire(event)
}

function applyLock(top: Blockly.BlockSvg) {
  const { scripts, isAuthor, areHidden } = locksOf(top.workspace)
  const isLocked = scripts.has(top.id)
  top.getSvgRoot().classList.toggle('blockLocked', isLocked)
  top.getSvgRoot().style.display = isLocked && areHidden ? 'none' : ''
  const isFree = !isLocked || isAuthor
  // Nearly all scripts are free, as they were made.
  if (isFree !== top.isOwnMovable()) setFree(top, isFree)
}

function setFree(script: Blockly.BlockSvg, isFree: boolean) {
  for (const block of script.getDescendants(false)) {
    block.setMovable(isFree)
    block.setDeletable(isFree)
    block.setEditable(isFree)
  }
}

/** Whether blocks can be put there: neither into a locked script, nor into one that nobody sees. */
export function takesBlocks(block: Blockly.Block) {
  const { isAuthor, areHidden } = locksOf(block.workspace)
  return !isLocked(block) || (isAuthor && !areHidden)
}

export class LockedChecker extends Blockly.ConnectionChecker {
  override doDragChecks(a: Blockly.RenderedConnection, b: Blockly.RenderedConnection, distance: number) {
    return takesBlocks(b.getSourceBlock()) && super.doDragChecks(a, b, distance)
  }
}

Blockly.Css.register(`
.blockLocked > .blocklyPath {
  stroke: #ffd34e;
  stroke-dasharray: 5 4;
}
`)
