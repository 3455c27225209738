/*
 * Keeps the stage's grid type; the creator turns anything but 1 or 2 into 0 before it reaches the
 * state.
 */
import { action } from './action'
import { mergingReducer } from './merging-reducer'

/** 0 no grid, 1 light, 2 dark. */
export type GridType = 0 | 1 | 2

export const setStageGrid = action('scratch-gui/StageSize/SET_STAGE_GRID', (type?: number) => ({
  gridType: (type === 1 || type === 2 ? type : 0) as GridType,
}))

export const stageGrid = mergingReducer({ gridType: 0 as GridType }, [setStageGrid])
