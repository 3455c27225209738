import * as Blockly from 'blockly/core'
import type { BlockRow } from '#common/blocks/row'
import { blockRows } from '#common/blocks/table'
import { answerWindowInSight } from './answer-window'
import { ScriptChecker } from './around'
import { keepComposing } from './block-comments'
import { soundAfterFirstPress, withoutSound } from './block-sounds'
import { ScriptPaster } from './clipboard'
import { Colours, type InterfaceColours } from './colours'
import { constants, type ExtensionStatus } from './constants'
import { defineBlocks } from './define-blocks'
import { defineExtensionBlocks } from './extension-blocks'
import { FieldColourSlider } from './fields/colour'
import { makeDefaultToolbox, makeRobotDefaultToolbox } from './host-toolboxes'
import { PaletteFlyout } from './palette/flyout'
import { putScript, scriptToDom } from './show-scripts'
import './palette/register'
import { rendererName } from './block-look'
import { type BlockHooks, plainHooks } from './hooks'
import { keepKeysAfterDeletion } from './keys-after-deletion'
import { Messages } from './messages'
import { type Mirror, mirrorEdits } from './mirror'
import type { PaletteSettings } from './palette/settings'
import { PaletteToolbox } from './palette/toolbox'
import { type EditSignature, proceduresCategory } from './procedures/category'
import { setSignatureEditor } from './procedures/change-everywhere'
import type { ProjectMenus } from './project-menus'
import './palette/styles'
import './styles'
import { createTheme } from './theme'
import { keepViewInUndo } from './undo'
import { endUnheardPresses } from './unheard-release'
import { defineUnknownBlocks } from './unknown-blocks'
import './variable-map'
import { variablesCategory } from './variables-category'

export interface BlockLibraryOptions {
  /** Blocks beside the system's own; a row takes the place of an earlier one with its opcode. */
  rows?: readonly BlockRow[]
  /** Texts for their message ids, by locale. */
  messages?: Record<string, Record<string, string>>
  /** The address of the media folder, with a slash at its end. */
  media: string
  /** What the menus list of the project. */
  menus?: ProjectMenus
  /** Whether the monitor with this id is shown: its box in the palette is ticked. Without it there are no boxes. */
  isMonitored?(id: string): boolean
  /** What a monitor has in its menus, by field. Its block in the palette has the same. */
  monitoredChoices?(id: string): Record<string, string>
  extensionStatus?(extension: string): ExtensionStatus
  /** Offers cloud variables and cloud lists. */
  cloudVariables?: boolean
}

export interface WorkspaceOptions extends Blockly.BlocklyOptions {
  colours?: Partial<InterfaceColours>
  /** With what blocks sound; without it they are silent. */
  audio?: () => AudioContext | undefined
  /** Size of the blocks in the palette. */
  toolboxScale?: number
}

export type BlockLibrary = ReturnType<typeof createBlockLibrary>
export interface BlocksWorkspaceSvg extends Blockly.WorkspaceSvg {
  getToolbox(): PaletteToolbox | null
}

/** Whether the categories that fill themselves have other blocks now. */
function changesPalette(event: Blockly.Events.Abstract, workspace: Blockly.Workspace): boolean {
  const { BlockChange, BlockCreate, BlockDelete, VarBase } = Blockly.Events
  if (event instanceof BlockCreate) return event.json?.type === constants.PROCEDURES_DEFINITION_BLOCK_TYPE
  if (event instanceof BlockDelete) return event.oldJson?.type === constants.PROCEDURES_DEFINITION_BLOCK_TYPE
  if (event instanceof BlockChange)
    return (
      event.element === 'mutation' &&
      workspace.getBlockById(event.blockId ?? '')?.type === constants.PROCEDURES_PROTOTYPE_BLOCK_TYPE
    )
  return event instanceof VarBase
}

/** The one object through which a page uses blocks: the general library with this system's blocks, texts and palette. */
export function createBlockLibrary(options: BlockLibraryOptions) {
  const { media, menus, cloudVariables = false } = options
  const rows = [...blockRows, ...(options.rows ?? [])]
  const rowsByOpcode = new Map(rows.map(row => [row.opcode, row]))
  const messages = new Messages(options.messages)
  const edit: EditSignature = (mutation, done) =>
    library.Procedures.externalProcedureDefCallback?.(mutation, done)

  const settingsOf = (scale: number): PaletteSettings => ({
    scale,
    rowOf: opcode => rowsByOpcode.get(opcode),
    isMonitored: options.isMonitored,
    monitoredChoices: options.monitoredChoices,
    extensionStatus: extension =>
      options.extensionStatus?.(extension) ?? constants.StatusButtonState.NOT_READY,
    contentsOf: (custom, workspace) =>
      custom === constants.PROCEDURE_CATEGORY_NAME
        ? proceduresCategory(workspace, edit)
        : variablesCategory(library, workspace, cloudVariables),
  })

  function inject(container: Element | string, workspaceOptions: WorkspaceOptions = {}): BlocksWorkspaceSvg {
    const {
      colours,
      toolboxScale = 1,
      toolbox = library.Blocks.defaultToolbox,
      audio,
      ...rest
    } = workspaceOptions
    const settings = settingsOf(toolboxScale)
    class Toolbox extends PaletteToolbox {
      protected override settings() {
        return settings
      }
    }
    class Flyout extends PaletteFlyout {
      protected override settings() {
        return settings
      }
    }
    const settled: Blockly.BlocklyOptions = {
      media,
      trashcan: false,
      disable: false,
      modalInputs: false,
      renderer: rendererName,
      theme: createTheme(colours),
      ...rest,
      toolbox: toolbox ?? undefined,
      plugins: {
        connectionChecker: ScriptChecker,
        toolbox: Toolbox,
        flyoutsVerticalToolbox: Flyout,
        ...(toolbox && { metricsManager: 'ContinuousMetrics' }),
        ...rest.plugins,
      },
      sounds: false,
    }
    const workspace = withoutSound(() => Blockly.inject(container, settled)) as BlocksWorkspaceSvg
    if (audio) soundAfterFirstPress(workspace, media, audio)
    answerWindowInSight(workspace)
    keepViewInUndo(workspace)
    keepComposing(workspace)
    endUnheardPresses(workspace)
    const { toolboxSelected, toolboxHover } = { ...Colours, ...colours }
    const { style } = workspace.getInjectionDiv() as HTMLElement
    style.setProperty('--toolbox-selected', toolboxSelected)
    style.setProperty('--toolbox-hover', toolboxHover)
    workspace.addChangeListener(event => {
      if (changesPalette(event, workspace)) workspace.getToolbox()?.redrawSoon()
    })
    keepKeysAfterDeletion(workspace)
    if (toolbox) mirrorEdits(workspace, (record, throttled) => library.synBlockly?.(record, throttled))
    return workspace
  }

  const library = {
    ...Blockly,
    ...constants,
    ...plainHooks,
    /** Hears every change that a mirrored page repeats. */
    synBlockly: undefined as Mirror | undefined,
    forBroadcastTarget: undefined as BlockHooks['forBroadcastTarget'],
    namesInUse: undefined as BlockHooks['namesInUse'],
    usesElsewhere: undefined as BlockHooks['usesElsewhere'],
    usedByLocked: undefined as BlockHooks['usedByLocked'],
    Colours,
    messages,
    Blocks: Object.assign(Blockly.Blocks, {
      defaultToolbox: makeDefaultToolbox(),
      defaultToolbox1: makeRobotDefaultToolbox(),
    }) as typeof Blockly.Blocks & {
      /** The palette of a workspace that is made without one. */
      defaultToolbox: string | null
      defaultToolbox1: string
    },
    FieldColourSlider,
    Procedures: {
      ...Blockly.Procedures,
      externalProcedureDefCallback: undefined as EditSignature | undefined,
    },
    Xml: {
      ...Blockly.Xml,
      /** Replaces everything in the workspace by the document. */
      clearWorkspaceAndLoadFromXml(document: Element, workspace: Blockly.WorkspaceSvg) {
        defineUnknownBlocks(document, library)
        return Blockly.Xml.clearWorkspaceAndLoadFromXml(document, workspace)
      },
      textToDom: Blockly.utils.xml.textToDom,
      BlockStackToDom: scriptToDom,
      domChangeToWorkspace(element: Element, workspace: Blockly.WorkspaceSvg) {
        putScript(library, element, workspace)
      },
    },
    inject,
    defineBlocksWithJsonArray: defineExtensionBlocks,
    /** Shows whether the devices of extensions are connected. */
    refreshStatusButtons(workspace: BlocksWorkspaceSvg) {
      workspace.getToolbox()?.getFlyout().refreshStatusLights()
    },
  }

  // Texts keep their width, and looking it up anew would have the page laid out for each of them.
  Blockly.utils.dom.startTextWidthCache()
  setSignatureEditor(edit)
  const { registry } = Blockly
  registry.register(
    registry.Type.PASTER,
    Blockly.clipboard.BlockPaster.TYPE,
    new ScriptPaster(library, menus),
    true,
  )
  Blockly.dialog.setPrompt((message, value, callback) => library.prompt(message, value, callback))
  Blockly.dialog.setConfirm((message, callback) => library.confirm(message, callback))
  Blockly.dialog.setAlert((message, callback) => library.alert(message, callback))
  Object.assign(Blockly.config, {
    dragRadius: constants.DRAG_RADIUS,
    flyoutDragRadius: constants.FLYOUT_DRAG_RADIUS,
    snapRadius: constants.SNAP_RADIUS,
    connectingSnapRadius: constants.CONNECTING_SNAP_RADIUS,
    currentConnectionPreference: constants.CURRENT_CONNECTION_PREFERENCE,
    bumpDelay: constants.BUMP_DELAY,
  })
  defineBlocks(rows, { hooks: library satisfies BlockHooks, media, menus })
  return library
}
