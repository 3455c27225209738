/*
 * Holds one flag, `running`, which `setRuntimeState` overwrites with the value it is given.
 */
import { action } from './action'
import { mergingReducer } from './merging-reducer'

export const setRuntimeState = action('scratch-gui/RuntimeState/SET_RUNTIME_STATE', (running: boolean) => ({
  running,
}))

export const runtimeState = mergingReducer({ running: false }, [setRuntimeState])
