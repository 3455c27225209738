import { action } from './action'
import { mergingReducer } from './merging-reducer'

export const setFullScreen = action('scratch-gui/mode/SET_FULL_SCREEN', (isFullScreen: boolean) => ({
  isFullScreen,
}))
export const setPlayer = action('scratch-gui/mode/SET_PLAYER', (isPlayerOnly: boolean) => ({ isPlayerOnly }))
/** Homework mode: the page was opened for a homework that is not handed in yet. */
export const setIdeMode = action('scratch-gui/mode/SET_IDE_MODE', (isHomeworkMode: boolean) => ({
  isHomeworkMode,
}))

export const mode = mergingReducer({ isFullScreen: false, isPlayerOnly: false, isHomeworkMode: false }, [
  setFullScreen,
  setPlayer,
  setIdeMode,
])
