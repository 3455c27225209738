import type { GuiState } from '../store/slices'

/** Whether the stage is part of the editor now, where sprites and monitors can be arranged. */
export function isEditorStage({ mode, runtimeState }: GuiState): boolean {
  return !mode.isFullScreen && !mode.isPlayerOnly && !runtimeState.running
}
