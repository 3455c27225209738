/*
 * Keeps the toolbox's XML text in the store, where `updateToolbox` brings a new one.
 */
import { action } from './action'
import { mergingReducer } from './merging-reducer'

export const updateToolbox = action('scratch-gui/toolbox/UPDATE_TOOLBOX', (toolboxXML: string) => ({
  toolboxXML,
}))

export const toolbox = mergingReducer({ toolboxXML: '' }, [updateToolbox])
