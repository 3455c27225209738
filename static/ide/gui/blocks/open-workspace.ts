/*
 * Builds the block editor in a pane: it creates the library, fills in its hooks, injects the
 * workspace, joins it with the VM and returns the few operations that the page needs. The hooks
 * carry the library's questions to the `screen`, the store or the VM, and the answers come back
 * through callbacks. A resize observer takes a pane without width for hidden, and has the scripts
 * put away or shown again accordingly. Whoever opens a workspace must also call `close`, because
 * listeners are added to the document as well as to the pane.
 */
import { typesOutside } from '#common/ui/typing'
import { sharedAudioContext } from '#ide/audio/shared-audio-context'
import { workspaceColours } from '#ide/blocks/colours'
import { BlocksDragger } from '#ide/blocks/dragger'
import type { VariableScope } from '#ide/blocks/hooks'
import { createBlockLibrary } from '#ide/blocks/library'
import { setAuthor } from '#ide/blocks/locks'
import { closeFields } from '#ide/blocks/tell-now'
import { ActionControls } from '#ide/blocks/tool-buttons'
import { type BlockRecord, variableFieldOf } from '#ide/vm/block-records'
import { usedByLocked } from '#ide/vm/locked-uses'
import type { VariableType } from '#ide/vm/variable'
import { usesElsewhere } from '#ide/vm/variable-uses'
import { isPad } from '../kit/device'
import { captureEvent } from '../mirror/capture'
import { scriptEvent } from '../mirror/script-event'
import { endAll } from '../session/end-all'
import type { IdeSession } from '../session/session'
import { isDebug } from '../start/address'
import { activateColorPicker } from '../store/color-picker'
import { activateCustomProcedures } from '../store/custom-procedures'
import {
  setBlockly,
  setPopoverDigOpen,
  setPopoverOpen,
  setWorkspace,
  showFullScreen,
} from '../store/workspace'
import type { BlocksWorkspaceProps } from './BlocksWorkspace'
import { blockMenus } from './block-menus'
import { CloudProject } from './cloud-project'
import { connectVm } from './connect-vm'
import { HiddenScripts } from './hidden-scripts'
import { categoriesOf } from './palette'

/** The library asks for a name. */
export interface NamePrompt {
  title: string
  label: string
  placeholder: string
  showMoreOptions: boolean
  isCloud: boolean
  callback(name: string, scope: VariableScope): void
}

export interface Question {
  message: string
  callback(confirmed: boolean): void
}

/**
 * What the caller shows on behalf of the library. Neither method returns an answer; it comes
 * through the callback in the argument.
 */
interface Screen {
  ask(prompt: NamePrompt): void
  confirm(question: Question): void
}

/** The names in use in the whole project. Cloud variables belong to no sprite. */
function namesOfKind({ runtime }: IdeSession['vm'], kind: VariableType): string[] {
  // Cloud variables have a manager of their own and are added to the others by kind: with 'a' in a
  // sprite and 'b' in the cloud, both of the kind asked for, the result is 'a' and 'b'.
  const cloud = Object.values(runtime.getCloudVarManager().getVariables())
  return [
    ...runtime.getAllVarNamesOfType(kind),
    ...cloud.filter(({ type }) => type === kind).map(({ name }) => name),
  ]
}

/** Of a reporter with a box, such as "秒" of the present time. Its readout will show that, whenever it is ticked. */
function menuChoices(block: BlockRecord | undefined): Record<string, string> {
  // The field of a variable or list says which one is meant and is no menu choice, so such a block
  // gives an empty record. Otherwise a field `UNIT` with the value 5 becomes `{ UNIT: '5' }`,
  // always as text.
  if (!block || variableFieldOf(block.fields)) return {}
  return Object.fromEntries(Object.values(block.fields).map(({ name, value }) => [name, `${value}`]))
}

/** Where open menus and text boxes of blocks lie. */
const menus = '.blocklyDropDownDiv, .blocklyWidgetDiv'

/**
 * Found out once, when the module loads. A pad starts at scale 0.8 and zooms between 0.4 and 1.4,
 * and its toolbox is drawn at 0.75.
 */
const compact = isPad()
const zoom = compact
  ? { controls: true, wheel: true, startScale: 0.8, maxScale: 1.4, minScale: 0.4 }
  : { controls: true, wheel: true, startScale: 1, maxScale: 1.5, minScale: 0.5 }

/** Puts the blocks into the page and joins them with the VM. */
export function openWorkspace(
  pane: HTMLElement,
  session: IdeSession,
  features: BlocksWorkspaceProps,
  screen: Screen,
) {
  const { vm, store, layers } = session
  const library = createBlockLibrary({
    media: './static/blocks-media/',
    rows: features.rows,
    messages: features.messages,
    menus: blockMenus(vm),
    cloudVariables: features.cloudVariables,
    isMonitored: features.monitors
      ? id => vm.runtime.monitorBlocks.getBlock(id)?.isMonitored ?? false
      : undefined,
    monitoredChoices: id => menuChoices(vm.runtime.monitorBlocks.getBlock(id)),
  })
  const { locale, messages } = store.getState().locales
  library.messages.setLocale(locale)
  void vm.setLocale(locale, messages)
  const { Msg } = library

  // Only where the VM runs programs may an unsaved work be given its id; elsewhere the student is
  // told that the id is missing.
  const cloud = new CloudProject(session, vm.runtime.profile.runsPrograms)
  // New names and renames both come through here and differ only by title, so the title is
  // compared with the library's own messages. Renames and broadcast messages offer no scope.
  library.prompt = (label, placeholder, callback, title = Msg.VARIABLE_MODAL_TITLE!, kind = '') => {
    const isRename = [Msg.RENAME_VARIABLE_MODAL_TITLE, Msg.RENAME_LIST_MODAL_TITLE].includes(title)
    const isCloud = kind === library.CLOUD_VARIABLE_TYPE || kind === library.CLOUD_LIST_VARIABLE_TYPE
    const ask = () =>
      screen.ask({
        title,
        label,
        placeholder,
        showMoreOptions: !isRename && kind !== library.BROADCAST_MESSAGE_VARIABLE_TYPE,
        isCloud,
        // The names in use are gathered when the student answers and not when the prompt opens, so
        // one that was added in between counts too.
        callback: (name, scope) => callback(name, namesOfKind(vm, kind as VariableType), scope),
      })
    // The prompt for a cloud variable opens only after the checks for a student and a work id. If
    // one of them fails, it never opens and the library's callback is not called.
    if (isCloud) void cloud.beforeNew(ask)
    else ask()
  }
  library.confirm = (message, callback) => screen.confirm({ message, callback })
  // The callback runs as soon as `customAlert` returns; it gets no word of when the student closes
  // the message.
  library.alert = (message, callback) => {
    layers.customAlert(message)
    callback?.()
  }
  if (features.customBlocks)
    library.Procedures.externalProcedureDefCallback = (mutation, done) =>
      store.dispatch(activateCustomProcedures(mutation, done))
  library.namesInUse = kind => namesOfKind(vm, kind)
  library.usesElsewhere = id => usesElsewhere(vm.runtime, id)
  library.usedByLocked = id => usedByLocked(vm.runtime, id)
  if (features.broadcastMarks)
    library.forBroadcastTarget = (kind, message) => vm.handleBroadcastTarget(kind, message)
  library.FieldColourSlider.activateEyedropper_ = features.eyedropper
    ? callback => {
        // The colour comes from the stage.
        if (store.getState().scratchGui.workspace.isFullScreen) store.dispatch(showFullScreen(false))
        // Gets null when no colour was taken. The focus returns to the scripts either way, in a
        // microtask, and so after the dispatch under way has finished.
        const take = (colour: string | null) => {
          if (colour) callback(colour)
          // The store is still busy.
          queueMicrotask(takeFocus)
        }
        store.dispatch(activateColorPicker(take))
      }
    : undefined

  const workspace = library.inject(pane, {
    toolbox: categoriesOf(store.getState().scratchGui.toolbox.toolboxXML),
    colours: workspaceColours,
    toolboxScale: compact ? 0.75 : 1,
    zoom,
    grid: { spacing: 20, length: 20, colour: '#424789' },
    comments: true,
    collapse: false,
    audio: sharedAudioContext,
    scrollbars: true,
    // It zooms with Ctrl.
    move: { wheel: true },
    plugins: { blockDragger: BlocksDragger },
  })
  // This hook uses `workspace`, so it can be set only after `inject`.
  library.synBlockly = (record, throttled) =>
    captureEvent(vm, workspace, scriptEvent(library, workspace, record), throttled)
  setAuthor(workspace, isDebug())
  library.getMainWorkspace = () => workspace
  Object.assign(globalThis, { Blockly: library })
  store.dispatch(setWorkspace(workspace))
  store.dispatch(setBlockly(library))

  // Hands back a handler, so nothing is dispatched until a control calls it.
  const showFull = (isFull: boolean) => () => void store.dispatch(showFullScreen(isFull))
  const controls = new ActionControls(workspace, { enter: showFull(true), exit: showFull(false) })
  Object.assign(workspace, { actionControls_: controls })

  // It looks at the pane before anything is drawn there.
  const scripts = new HiddenScripts(vm, workspace, pane)
  const disconnect = endAll([
    connectVm(session, library, workspace, features.palette, cloud),
    vm.on('PROJECT_LOAD_Finished', ({ wholeProject }) => wholeProject && controls.letGo()),
  ])
  const closePopovers = () => {
    // Dispatches only for a popover that is open, so an ordinary press on the blocks leaves the
    // store alone.
    const { popoverOpen, popoverDigOpen } = store.getState().scratchGui.workspace
    if (popoverOpen) store.dispatch(setPopoverOpen(false))
    if (popoverDigOpen) store.dispatch(setPopoverDigOpen(false, ''))
  }
  pane.addEventListener('pointerup', closePopovers)
  // The library sees presses among the blocks only, and there it must know what was open. Edits are told before the
  // press hides the blocks: afterwards they would have to be drawn anew.
  const closeMenus = ({ target }: Event) => {
    // A press on an entry of an open dropdown finds `.blocklyDropDownDiv` and closes nothing here;
    // a press on a button elsewhere on the page finds none of these and closes the fields.
    if (!(target as Element).closest(`.blocklySvg, .blocklyToolboxFlyout, ${menus}`)) closeFields(workspace)
  }
  // In the capture phase this runs before the handlers of the pressed element, even if one of them
  // stops the event. Removing it takes the same `true`.
  document.addEventListener('pointerdown', closeMenus, true)
  const size = new ResizeObserver(() => {
    // Nothing can be measured at width 0, so the rest is left for the time when the pane is back.
    // `svgResize` then comes before `show`, so that scripts drawn anew find the right size.
    if (!pane.clientWidth) return scripts.hide()
    library.svgResize(workspace)
    // On a plain resize `show` hands back false, so the focus moves only when the pane has just
    // come into sight again.
    if (scripts.show() && document.hasFocus() && !store.getState().scratchGui.stageControl.isToggleOn)
      takeFocus()
    // A toolbox of 60 and a flyout of 250 give 310px. It is set on the parent, where neighbours of
    // the pane can use it too.
    const paletteWidth = workspace.getToolbox()!.getWidth() + workspace.getToolbox()!.getFlyout().getWidth()
    pane.parentElement?.style.setProperty('--palette-width', `${paletteWidth}px`)
  })
  // An observer also reports once right after it starts, which sets the palette width for the
  // first time.
  size.observe(pane)
  /** After a dialog the keys go to the scripts again, unless they have another place to go to. */
  function takeFocus() {
    if (typesOutside()) return
    const { activeElement } = document
    const palette = workspace.getFlyout()?.getWorkspace().getParentSvg()
    // The focus falls to the body when the element that had it disappears, as with a closed
    // dialog. A button or text box elsewhere that holds the focus keeps it.
    if (activeElement === document.body || palette?.contains(activeElement))
      library.getFocusManager().focusNode(workspace)
  }
  return {
    /** Shows the palette's blocks that the student has made. */
    showOwnBlocks() {
      // Redrawn first, so that a block made just now is there to scroll to.
      workspace.getToolbox()?.redraw()
      workspace.getToolbox()?.scrollToCategoryById('myBlocks')
    },
    updateFullScreen: (isFull: boolean) => controls.updateFullScreen(isFull),
    hideChaff: () => workspace.hideChaff(),
    takeFocus,
    // The workspace goes last, because the steps before it still reach into it, for instance to
    // remove their change listeners.
    close() {
      pane.removeEventListener('pointerup', closePopovers)
      document.removeEventListener('pointerdown', closeMenus, true)
      controls.dispose()
      size.disconnect()
      scripts.dispose()
      disconnect()
      workspace.dispose()
    },
  }
}
