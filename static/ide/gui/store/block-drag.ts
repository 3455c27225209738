/*
 * Keeps one flag about dragged blocks; its updates are throttled to one in 30 milliseconds, and
 * the last of a burst still arrives.
 */
import type { UnknownAction } from '@reduxjs/toolkit'
import { action } from './action'

/** Whether dragged blocks have left the blocks area. */
export const updateBlockDrag = action(
  'scratch-gui/block-drag/BLOCK_DRAG_UPDATE',
  (areBlocksOverGui: boolean) => ({ areBlocksOverGui }),
  30,
)

export function blockDrag(state = false, action: UnknownAction): boolean {
  return updateBlockDrag.match(action) ? action.payload.areBlocksOverGui : state
}
