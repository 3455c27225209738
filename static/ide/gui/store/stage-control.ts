import { action } from './action'
import { mergingReducer } from './merging-reducer'

/** The run button: on from the green flag until everything has stopped. */
export const setControlState = action('scratch-gui/StageControl/SET_TOGGLE_ON', (isToggleOn: boolean) => ({
  isToggleOn,
}))

export const stageControl = mergingReducer({ isToggleOn: false }, [setControlState])
