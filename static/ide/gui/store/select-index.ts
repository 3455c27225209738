import { action } from './action'
import { mergingReducer } from './merging-reducer'

/** A request to the costume tab to select this costume; the tab answers with -1. */
export const setCostumeIndex = action('scratch-gui/index/SET_COSTUME', (costumeIndex: number) => ({
  costumeIndex,
}))
export const setSoundIndex = action('scratch-gui/index/SET_SOUND', (soundIndex: number) => ({ soundIndex }))

export const selectIndex = mergingReducer({ costumeIndex: -1, soundIndex: -1 }, [
  setCostumeIndex,
  setSoundIndex,
])
