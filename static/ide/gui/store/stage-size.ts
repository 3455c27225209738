/*
 * Keeps the stage's shape by name, at first `landscape_4_3`; `getStageDimensions` turns such a
 * name into sizes.
 */
import { action } from './action'
import { mergingReducer } from './merging-reducer'
import type { StageSizeMode } from './stage-dimensions'

export const setStageSize = action('scratch-gui/StageSize/SET_STAGE_SIZE', (stageSize: StageSizeMode) => ({
  stageSize,
}))

export const stageSize = mergingReducer({ stageSize: 'landscape_4_3' as StageSizeMode }, [setStageSize])
