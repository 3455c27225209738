import { switchStageSize } from '../stage/size-mode'
import { activateTab } from '../store/editor-tab'
import * as dialogs from '../store/modals'
import { setFullScreen } from '../store/mode'
import { setCostumeIndex, setSoundIndex } from '../store/select-index'
import type { GuiState } from '../store/slices'
import { STAGE_SIZE_MODES, type StageSizeMode } from '../store/stage-dimensions'
import { setStageGrid } from '../store/stage-grid'
import { setPopoverOpen, showFullScreen } from '../store/workspace'
import type { MirroredState, MirroredValue } from './follow-gui-state'

function dialog(
  modal: keyof GuiState['modals'],
  open: typeof dialogs.openPaint,
  close: typeof dialogs.closePaint,
): MirroredValue {
  return {
    read: gui => gui.modals[modal],
    show: ({ store }, isOpen) => store.dispatch(isOpen ? open() : close()),
  }
}

/**
 * What a watching host sees of the block IDE's screen, beside the project. Names and values are spelled so by the IDE of
 * a teacher.
 */
export const mirroredState: MirroredState = {
  activateTab: {
    read: gui => gui.editorTab.activeTabIndex,
    atStart: true,
    show: ({ store }, index) => store.dispatch(activateTab(Number(index))),
  },
  stageFullScreen: {
    read: gui => gui.mode.isFullScreen,
    atStart: true,
    show: ({ store }, isFull) => store.dispatch(setFullScreen(Boolean(isFull))),
  },
  stageGrid: {
    read: gui => gui.stageGrid.gridType,
    atStart: true,
    show: ({ store }, type) => store.dispatch(setStageGrid(Number(type))),
  },
  stageSize: {
    read: gui => gui.stageSize.stageSize,
    show({ vm, store }, mode) {
      if (!Object.hasOwn(STAGE_SIZE_MODES, String(mode))) return
      switchStageSize(vm, store, mode as StageSizeMode)
      // Also when the size stays.
      vm.stopAll()
    },
  },
  vmRun: {
    read: gui => gui.stageControl.isToggleOn,
    // A press on stop also ends what was not started by the flag.
    told: true,
    atStart: true,
    show: ({ greenFlag, stopAll }, isRunning) => (isRunning ? greenFlag() : stopAll()),
  },
  workspaceFullScreen: {
    read: gui => gui.workspace.isFullScreen,
    atStart: true,
    show: ({ store }, isFull) => store.dispatch(showFullScreen(Boolean(isFull))),
  },
  costumeIndex: { show: ({ store }, index) => store.dispatch(setCostumeIndex(Number(index))) },
  soundIndex: { show: ({ store }, index) => store.dispatch(setSoundIndex(Number(index))) },
  backdropLibState: dialog('backdropLibrary', dialogs.openBackdropLibrary, dialogs.closeBackdropLibrary),
  cameraState: dialog('cameraCapture', dialogs.openCameraCapture, dialogs.closeCameraCapture),
  costumeLibState: dialog('costumeLibrary', dialogs.openCostumeLibrary, dialogs.closeCostumeLibrary),
  soundLibState: dialog('soundLibrary', dialogs.openSoundLibrary, dialogs.closeSoundLibrary),
  spriteLibState: dialog('spriteLibrary', dialogs.openSpriteLibrary, dialogs.closeSpriteLibrary),
  soundRecorderState: dialog('soundRecorder', dialogs.openSoundRecorder, dialogs.closeSoundRecorder),
  paintState: dialog('showPaint', dialogs.openPaint, dialogs.closePaint),
  soundEditorState: dialog('soundEditor', dialogs.openSoundEditor, dialogs.closeSoundEditor),
  show: { show: ({ layers }, isShown, { open }) => layers.showTrash(Boolean(isShown), Boolean(open)) },
  dirPopover: {
    read: gui => gui.workspace.popoverOpen,
    show: ({ store }, isOpen) => store.dispatch(setPopoverOpen(Boolean(isOpen))),
  },
}
