/*
 * Gathers the reducers of the editor's shared state into one object, which `createIdeStore`
 * combines under `scratchGui`. Each key here is the name under which selectors find that state, so
 * renaming one breaks its readers. Every reducer sees every action, which lets `monitorLayout`
 * react to an update meant for `monitors`.
 */
import { assetDrag } from './asset-drag'
import { blockDrag } from './block-drag'
import { colorPicker } from './color-picker'
import { customProcedures } from './custom-procedures'
import { editorTab } from './editor-tab'
import { hoveredTarget } from './hovered-target'
import { library } from './library'
import { menus } from './menus'
import { modals } from './modals'
import { mode } from './mode'
import { monitorLayout } from './monitor-layout'
import { monitors } from './monitors'
import { project } from './project'
import { restoreDeletion } from './restore-deletion'
import { runtimeState } from './runtime-state'
import { selectIndex } from './select-index'
import { stageControl } from './stage-control'
import { stageGrid } from './stage-grid'
import { stageSize } from './stage-size'
import { targets } from './targets'
import { token } from './token'
import { toolbox } from './toolbox'
import { vm } from './vm'
import { projectsLib } from './works-center'
import { workspace } from './workspace'

/** What the block IDE's screens share. */
export const slices = {
  assetDrag,
  blockDrag,
  colorPicker,
  stageControl,
  customProcedures,
  editorTab,
  mode,
  hoveredTarget,
  stageGrid,
  stageSize,
  menus,
  modals,
  monitors,
  monitorLayout,
  restoreDeletion,
  runtimeState,
  targets,
  toolbox,
  vm,
  workspace,
  library,
  projectsLib,
  token,
  project,
  selectIndex,
}

/**
 * Derived from the reducers' return types, so a slice added above appears here by itself.
 */
export type GuiState = { [Name in keyof typeof slices]: ReturnType<(typeof slices)[Name]> }
