/*
 * Keeps the index of the open editor tab, beginning with the blocks; activateTab is the one action
 * given to the reducer.
 */
import { action } from './action'
import { mergingReducer } from './merging-reducer'

export const BLOCKS_TAB_INDEX = 0
export const COSTUMES_TAB_INDEX = 1
export const SOUNDS_TAB_INDEX = 2

export const activateTab = action('scratch-gui/navigation/ACTIVATE_TAB', (activeTabIndex: number) => ({
  activeTabIndex,
}))

export const editorTab = mergingReducer({ activeTabIndex: BLOCKS_TAB_INDEX }, [activateTab])
