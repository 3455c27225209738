import type { StageSizeMode } from '../layout/stage-dimensions'
import { action } from './action'
import { mergingReducer } from './merging-reducer'

export const setStageSize = action('scratch-gui/StageSize/SET_STAGE_SIZE', (stageSize: StageSizeMode) => ({
  stageSize,
}))

export const stageSize = mergingReducer({ stageSize: 'landscape_4_3' as StageSizeMode }, [setStageSize])
