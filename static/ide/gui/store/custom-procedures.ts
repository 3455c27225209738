/*
 * Holds whether the dialog is open, the mutator it works on, and the callback that waits for the
 * result. Activating fills all three, and deactivating returns to the start state.
 */
import type { UnknownAction } from '@reduxjs/toolkit'
import { action } from './action'

type ProcedureCallback = (mutator: Element) => void

/** The dialog in which a block of one's own is made. */
export interface CustomProcedures {
  active: boolean
  mutator: Element | null
  callback: ProcedureCallback | null
}

export const activateCustomProcedures = action(
  'scratch-gui/custom-procedures/ACTIVATE_CUSTOM_PROCEDURES',
  (mutator: Element, callback: ProcedureCallback) => ({ mutator, callback }),
)
export const deactivateCustomProcedures = action(
  'scratch-gui/custom-procedures/DEACTIVATE_CUSTOM_PROCEDURES',
  (mutator?: Element) => ({ mutator }),
)
/**
 * There is no action creator for this type, so the reducer compares the text and casts the
 * payload.
 */
const setCallback = 'scratch-gui/custom-procedures/SET_CALLBACK'

const start: CustomProcedures = { active: false, mutator: null, callback: null }

export function customProcedures(state = start, action: UnknownAction): CustomProcedures {
  if (activateCustomProcedures.match(action)) return { active: true, ...action.payload }
  if (action.type === setCallback)
    return { ...state, callback: (action.payload as { callback: ProcedureCallback }).callback }
  if (deactivateCustomProcedures.match(action)) {
    // Closing without a mutator drops the callback uncalled. With one, the callback runs inside
    // the reducer and must not dispatch at once.
    if (action.payload.mutator) state.callback?.(action.payload.mutator)
    return start
  }
  return state
}
