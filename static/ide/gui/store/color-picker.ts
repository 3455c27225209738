/*
 * Holds whether a colour is being picked and who is to get it. Activating stores the callback,
 * setCallback swaps it and leaves the active flag alone, and deactivating hands over the colour
 * before the flag goes off.
 */
import type { UnknownAction } from '@reduxjs/toolkit'
import { action } from './action'

type ColorCallback = (color: string | null) => void

/** The eyedropper of the stage picks a colour for a colour field of a block. */
export interface ColorPicker {
  active: boolean
  callback: ColorCallback
}

export const activateColorPicker = action(
  'scratch-gui/color-picker/ACTIVATE_COLOR_PICKER',
  (callback: ColorCallback) => ({ callback }),
)
export const deactivateColorPicker = action(
  'scratch-gui/color-picker/DEACTIVATE_COLOR_PICKER',
  (color?: unknown) => ({ color }),
)
export const setCallback = action('scratch-gui/color-picker/SET_CALLBACK', (callback: ColorCallback) => ({
  callback,
}))

const start: ColorPicker = {
  active: false,
  callback() {
    throw new Error('Color picker callback not initialized')
  },
}

export function colorPicker(state = start, action: UnknownAction): ColorPicker {
  if (activateColorPicker.match(action)) return { active: true, callback: action.payload.callback }
  if (setCallback.match(action)) return { ...state, callback: action.payload.callback }
  if (deactivateColorPicker.match(action)) {
    const { color } = action.payload
    // Anything but a string is handed over as null. The callback runs inside the reducer, so it
    // must not dispatch at once: Redux throws on that.
    state.callback(typeof color === 'string' ? color : null)
    return { ...state, active: false }
  }
  return state
}
