import type { BlockLibrary, BlocksWorkspaceSvg } from '#ide/blocks/library'
import { tellNow } from '#ide/blocks/tell-now'
import type { ActionControls } from '#ide/blocks/tool-buttons'
import { isTooLongToShow } from '#ide/vm/block-xml'
import type { WorkspaceMetrics } from '#ide/vm/project-model'
import { dropBlock, putScript } from '#ide/vm/put-script'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import type { Views } from '../blocks/scroll-and-zoom'
import type { IdeSession } from '../session/session'

// The VM's blocks are changed first, and then drawn: the library tells its own edits a frame later, which on a hidden
// page never comes.

interface Pane {
  library: BlockLibrary
  workspace: BlocksWorkspaceSvg & { actionControls_: ActionControls; views_: Views }
}

function paneOf({ store }: IdeSession): Pane {
  const { workspace, blockly } = store.getState().scratchGui.workspace
  return { workspace, library: blockly } as Pane
}

export function takeScript(session: IdeSession, xml: string): void {
  putScript(session.vm.editingTarget!, xml)
  drawSoon(session)
}

export function deleteBlock(
  session: IdeSession,
  { id, healStack }: { id: string; healStack?: boolean },
): void {
  dropBlock(session.vm.editingTarget!, id, healStack)
  drawSoon(session)
}

/** All that the other IDE shows. */
export function deleteAll(session: IdeSession): void {
  const target = session.vm.editingTarget!
  const { blocks } = target
  const shown = blocks.getScripts().filter(id => !isTooLongToShow(blocks, id))
  for (const id of shown) dropBlock(target, id)
  for (const { id, blockId } of Object.values(target.comments))
    if (!blocks.getBlock(blockId)) delete target.comments[id]
  drawSoon(session)
}

/** Only the library knows how much room the scripts need. */
export function cleanUp(session: IdeSession): void {
  const { vm } = session
  const { library, workspace } = paneOf(session)
  vm.refreshWorkspace()
  library.renderManagement.triggerQueuedRenders()
  library.Events.disable()
  try {
    workspace.cleanUp()
  } finally {
    library.Events.enable()
  }
  for (const top of workspace.getTopBlocks(false)) {
    const { x, y } = top.getRelativeToSurfaceXY()
    vm.editingTarget!.blocks.moveBlock({ id: top.id, newCoordinate: { x, y } })
  }
}

let isWanted = false
let earliest = 0
let drawnNames = ''

/** Draws the scripts once a frame at most, large ones less often, and those of a hidden page when it is shown. */
function drawSoon(session: IdeSession): void {
  if (isWanted) return
  isWanted = true
  const draw = () => {
    isWanted = false
    const started = performance.now()
    const { workspace } = paneOf(session)
    workspace.views_.follow({})
    session.vm.refreshWorkspace()
    const names = namesInPalette(session.vm)
    if (names !== drawnNames) workspace.getToolbox()?.redrawSoon()
    drawnNames = names
    const ended = performance.now()
    earliest = ended + 2 * (ended - started)
  }
  setTimeout(() => requestAnimationFrame(draw), earliest - performance.now())
}

/** What the palette shows of the project: variables, and the student's own blocks. */
function namesInPalette({ runtime, editingTarget }: VirtualMachine): string {
  const variables = [runtime.getTargetForStage(), editingTarget].flatMap(target =>
    Object.values(target?.variables ?? {}).map(({ id, name }) => [id, name]),
  )
  const ownBlocks = Object.values(editingTarget?.blocks._blocks ?? {}).flatMap(({ opcode, mutation }) =>
    opcode === 'procedures_prototype' ? [mutation?.proccode] : [],
  )
  return JSON.stringify([variables, ownBlocks])
}

let isPaletteMoved = false

/** The palette, which the next project finds where the student had it. */
function paletteOf(session: IdeSession) {
  const flyout = paneOf(session).workspace.getToolbox()!.getFlyout()
  if (isPaletteMoved) return flyout
  isPaletteMoved = true
  const { scrollY, scale } = flyout.getWorkspace()
  const end = session.vm.on('PROJECT_LOAD_Finished', ({ wholeProject }) => {
    if (!wholeProject) return
    end()
    isPaletteMoved = false
    flyout.setVisible(true)
    flyout.jumpTo(-scrollY / scale)
  })
  return flyout
}

/** @param y the part of the way through the palette */
export function scrollPalette(session: IdeSession, { y }: { y: number }): void {
  const flyout = paletteOf(session)
  flyout.drawWhile()
  const { scrollHeight, viewHeight } = flyout.getWorkspace().getMetrics()
  flyout.jumpTo((y * (scrollHeight - viewHeight)) / flyout.getWorkspace().scale)
}

export function showPalette(session: IdeSession, { visible }: { visible: boolean }): void {
  paletteOf(session).setVisible(visible)
}

export function tickMonitor(
  session: IdeSession,
  { blockId, value }: { blockId: string; value: boolean },
): void {
  const { vm } = session
  const toolbox = paneOf(session).workspace.getToolbox()
  if (!vm.runtime.monitorBlocks.getBlock(blockId)) {
    // Its variable may have come just now, and the palette is drawn a moment later.
    vm.refreshWorkspace()
    toolbox?.redraw()
    toolbox?.getFlyout().drawWhile()
    tellNow(paneOf(session).workspace)
  }
  const change = { type: 'change', element: 'checkbox', blockId, newValue: value }
  vm.flyoutBlockListener(change)
  vm.monitorBlockListener(change)
  toolbox?.getFlyout().refreshMonitorBoxes()
}

export function pressTool(session: IdeSession, { type, state }: { type: string; state: boolean }): void {
  const { actionControls_: controls } = paneOf(session).workspace
  if (type === 'delete') controls.selectDel_(state)
  else if (type === 'clone') controls.selectClone_(state)
}

/** How the other IDE shows the scripts of each sprite. */
export function showViews(session: IdeSession, text: string): void {
  const valid = Object.entries(JSON.parse(text) as WorkspaceMetrics).filter(
    ([, { scrollX, scrollY, scale }]) => Number.isFinite(scrollX) && Number.isFinite(scrollY) && scale > 0,
  )
  paneOf(session).workspace.views_.follow(Object.fromEntries(valid))
}
