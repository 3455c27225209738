/*
 * Remembers how to undo the last deletion and what kind of item it was. An update may be partial:
 * fields that it leaves out keep their values.
 */
import type { UnknownAction } from '@reduxjs/toolkit'
import { action } from './action'

/** What the Edit menu can bring back. */
export interface RestoreDeletion {
  restoreFun: (() => unknown) | null
  deletedItem: '' | 'Sprite' | 'Costume' | 'Sound'
}

export const setRestore = action(
  'scratch-gui/restore-deletion/RESTORE_UPDATE',
  (state: Partial<RestoreDeletion>) => ({ state }),
)

export function restoreDeletion(
  state: RestoreDeletion = { restoreFun: null, deletedItem: '' },
  action: UnknownAction,
): RestoreDeletion {
  return setRestore.match(action) ? { ...state, ...action.payload.state } : state
}
