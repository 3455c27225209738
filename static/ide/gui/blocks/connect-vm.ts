/*
 * Wires the VM and the blocks workspace to each other and returns one function that ends the
 * connections. Events of the VM redraw scripts, switch glows, show reported values and define
 * blocks of extensions; edits of scripts and palette go back to the VM. Edits still pending are
 * told before another sprite or project takes the place of the present one. The palette follows
 * the store: handlers dispatch new toolbox XML, and a subscription asks for a redraw when it
 * differs. The listeners must be in place before the first refresh at the end, which draws the
 * scripts.
 */
import { throttle } from '#common/throttle'
import { TrashEvent } from '#ide/blocks/dragger'
import { listenForEdits } from '#ide/blocks/edits'
import { glowBlock, glowStack, reportValue } from '#ide/blocks/glow-and-report'
import type { BlockLibrary, BlocksWorkspaceSvg } from '#ide/blocks/library'
import { hideLockedScripts } from '#ide/blocks/locks'
import { loadDocument } from '#ide/blocks/show-scripts'
import { dispatch, tellNow } from '#ide/blocks/tell-now'
import { isTooLongToShow } from '#ide/vm/block-xml'
import type { DrawableTarget } from '#ide/vm/drawable-target'
import { errorText, logFailure } from '../log'
import { captureEvent } from '../mirror/capture'
import { endAll } from '../session/end-all'
import type { IdeSession } from '../session/session'
import { updateToolbox } from '../store/toolbox'
import { setHideLockBlocks } from '../store/workspace'
import type { CloudProject } from './cloud-project'
import { fetchExtensions, PaletteRefresh, writePosition } from './palette'
import { Views } from './scroll-and-zoom'
import { tellEdits } from './tell-edits'

/** After these a mirrored page edits another sprite. */
const changesSprite = ['duplicateSprite', 'deleteSprite']

const cannotShow = '这个角色的积木无法显示，请重新打开作品试试。'
const tooLong = '这里有一段脚本太长，显示不出来。它还在作品里，也能照常运行。'

/** Keeps the blocks and the VM in step, in both directions, until the end that it hands back. */
export function connectVm(
  { vm, store, layers, edits }: IdeSession,
  library: BlockLibrary,
  workspace: BlocksWorkspaceSvg,
  paletteOf: (target: DrawableTarget) => string,
  cloud: CloudProject,
): () => void {
  const views = new Views(vm, workspace)
  Object.assign(workspace, { views_: views })
  const toolbox = () => store.getState().scratchGui.toolbox.toolboxXML
  const palette = new PaletteRefresh(workspace, toolbox)
  // The XML that the palette was last asked to show. The subscription below wakes at changes
  // anywhere in the store, and this comparison keeps unrelated ones from redrawing the palette.
  let drawn = toolbox()
  const flyout = workspace.getToolbox()!.getFlyout()

  /** Running scripts: their blocks are made anew whenever the sprite is shown again. */
  const glowing = new Set<string>()

  /** Scripts of which the student knows already why they are missing. */
  const explained = new Set<string>()
  function explainMissing({ blocks }: DrawableTarget) {
    // With scripts a and b too long and a explained before, only b is found, and the set then
    // holds both. However many are found, one alert is shown.
    const missing = blocks.getScripts().filter(id => !explained.has(id) && isTooLongToShow(blocks, id))
    for (const id of missing) explained.add(id)
    if (missing.length) layers.customAlert(tooLong)
  }

  // Holds the view still during the work and turns an exception into a log entry and an alert, so
  // the caller carries on after a failed draw. `loadDocument` gets this function as well, for
  // drawing of its own.
  const draw = (work: () => void) =>
    views.keepStill(() => {
      try {
        work()
      } catch (error) {
        console.warn('Cannot show the scripts:', error)
        logFailure('show_scripts', ['blocks'], errorText(error))
        layers.customAlert(cannotShow)
      }
    })

  // Answers `workspaceUpdate`. As `draw` catches what goes wrong, the glows and the explanation of
  // missing scripts follow even after a failed load.
  function showTarget({ xml }: { xml: string }) {
    if (vm.editingTarget) store.dispatch(updateToolbox(paletteOf(vm.editingTarget)))
    views.recordFirst()
    draw(() => {
      // While their blocks are still there. Edits of another project are of no use any more.
      if (!vm.projectLoadingState) tellNow(workspace)
      loadDocument(library, workspace, xml, { view: views.area, draw })
    })
    for (const id of glowing) glowStack(workspace, id, true)
    if (vm.editingTarget) explainMissing(vm.editingTarget)
  }

  /** An extension has come, or speaks another language now. */
  function defineBlocks(records: unknown[]) {
    // Records without `json` drop out, since `flatMap` flattens the empty array away: three
    // records of which one has none give two definitions.
    const blocks = (records as { json?: { type: string } }[]).flatMap(({ json }) => json ?? [])
    library.defineBlocksWithJsonArray(blocks)
    const { editingTarget } = vm
    if (!editingTarget) return
    const types = new Set(blocks.map(({ type }) => type))
    // Also those that stood in the scripts until now are made anew.
    const isShown = Object.values(editingTarget.blocks._blocks).some(({ opcode }) => types.has(opcode))
    // The refresh comes back as `workspaceUpdate`, and `showTarget` then updates the toolbox too.
    // That is why only the other branch dispatches it.
    if (isShown) vm.refreshWorkspace()
    else store.dispatch(updateToolbox(paletteOf(editingTarget)))
  }

  const showPosition = () => vm.editingTarget && writePosition(workspace, vm.editingTarget)
  // Throttled, because a running program can move its sprites many times a second.
  const followTargets = throttle(() => {
    showPosition()
    flyout.refreshMenus()
  }, 100)
  flyout.onDrawn = showPosition

  function followLoad(wholeProject: boolean) {
    // Views are taken over for a whole project only; a smaller load, such as one sprite, leaves
    // them as they are.
    if (wholeProject) views.takeOver(vm.getCacheWorkspaceMetrics())
    void palette.requestUrgently()
    void cloud.afterLoad()
  }

  const followMonitors = throttle(() => flyout.refreshMonitorBoxes(), 100)

  const followTrash = (event: object) => {
    if (!(event instanceof TrashEvent)) return
    const { show, open } = event
    layers.showTrash(show, open)
    captureEvent(vm, workspace, { eventType: 'updateGui', data: { show, open } }, show)
  }
  workspace.addChangeListener(followTrash)

  function followLocks() {
    const { isHideLockBlocks } = vm.runtime
    store.dispatch(setHideLockBlocks(isHideLockBlocks))
    hideLockedScripts(workspace, isHideLockBlocks)
  }

  // The entries each end one connection. A listener added to the VM or the store belongs in this
  // list, or it would go on working on a workspace that is gone.
  const end = endAll([
    () => workspace.removeChangeListener(followTrash),
    tellEdits(vm, workspace),
    listenForEdits(flyout.getWorkspace(), edit => {
      // Both listeners of the VM get the same edit, because a block in the palette may also have a
      // monitor. A tick of its box arrives as a change of the element 'checkbox'.
      vm.flyoutBlockListener(edit)
      vm.monitorBlockListener(edit)
      if (edit.type === 'change' && edit.element === 'checkbox') edits.readoutArranged()
    }),
    vm.on('workspaceUpdate', showTarget),
    // The page may end, or another project come, before the library tells by itself; a hidden page is told nothing.
    vm.on('PROJECT_WILL_BE_READ', dispatch),
    vm.on('targetsUpdate', followTargets),
    vm.on('MONITORS_UPDATE', followMonitors),
    vm.runtime.on('PROJECT_START', () => workspace.hideChaff(true)),
    vm.on('hideLockBlocks', followLocks),
    vm.on('SCRIPT_GLOW_ON', ({ id }) => {
      glowing.add(id)
      glowStack(workspace, id, true)
    }),
    vm.on('SCRIPT_GLOW_OFF', ({ id }) => {
      glowing.delete(id)
      glowStack(workspace, id, false)
    }),
    vm.on('BLOCK_GLOW_ON', ({ id }) => glowBlock(workspace, id, true)),
    vm.on('BLOCK_GLOW_OFF', ({ id }) => glowBlock(workspace, id, false)),
    vm.on('VISUAL_REPORT', ({ id, value }) => reportValue(workspace, id, value)),
    vm.on('EXTENSION_ADDED', defineBlocks),
    vm.on('BLOCKSINFO_UPDATE', defineBlocks),
    vm.on('PERIPHERAL_CONNECTED', () => library.refreshStatusButtons(workspace)),
    vm.on('PERIPHERAL_ERROR', () => library.refreshStatusButtons(workspace)),
    vm.on('PROJECT_LOAD_Finished', ({ wholeProject }) => followLoad(wholeProject)),
    vm.on('UPDATE_SPRITE_INFO', data => {
      // While sprite 'a' is edited, `{ spriteId: 'b' }` has a single key and another id, so
      // pending edits are told before the event is captured. `{ spriteId: 'b', x: 10 }` has two
      // keys and counts as no switch.
      const isSwitch = Object.keys(data).length === 1
      if (isSwitch && data.spriteId !== vm.editingTarget?.id) tellNow(workspace)
      captureEvent(vm, workspace, { eventType: 'updateSpriteInfo', data }, Boolean(data.ignore))
    }),
    vm.on('SYN_VM_CHANGE', change => {
      if (changesSprite.includes(change.eventType)) tellNow(workspace)
      captureEvent(vm, workspace, change)
    }),
    store.subscribe(() => {
      if (toolbox() === drawn) return
      drawn = toolbox()
      palette.request()
    }),
    () => palette.dispose(),
  ])
  // Extensions that were loaded before the listeners existed are caught up with here. This has to
  // precede the refresh, because scripts can be drawn only from block types that the library
  // knows.
  for (const { blocks, menus } of vm.runtime._blockInfo) defineBlocks([...blocks, ...menus])
  // The project may have come first.
  followLocks()
  vm.refreshWorkspace()
  // Does by hand what `PROJECT_LOAD_Finished` would have set off, as that event has passed already
  // if a target is there.
  if (vm.editingTarget) followLoad(true)
  // The first project comes in a moment, and its sprite has another palette.
  else palette.request(100)
  fetchExtensions(vm)
  return end
}
