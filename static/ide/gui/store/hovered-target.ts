/*
 * Tracks the tile under the pointer and whether blocks were received there. Hover updates are
 * throttled to one in 30 milliseconds, reports of received blocks are not.
 */
import type { UnknownAction } from '@reduxjs/toolkit'
import { action } from './action'

export interface HoveredTarget {
  /** The tile under the pointer: a sprite's id, or the place of a costume or sound. */
  sprite: string | number | null
  receivedBlocks: boolean
}

export const setHoveredSprite = action(
  'scratch-gui/hovered-target/SET_HOVERED_SPRITE',
  (spriteId: string | number | null) => ({ spriteId }),
  30,
)
export const setReceivedBlocks = action(
  'scratch-gui/hovered-target/SET_RECEIVED_BLOCKS',
  (receivedBlocks: boolean) => ({ receivedBlocks }),
)

export function hoveredTarget(
  state: HoveredTarget = { sprite: null, receivedBlocks: false },
  action: UnknownAction,
): HoveredTarget {
  // Each hover update clears the flag, so blocks received by one tile are not counted for the
  // next.
  if (setHoveredSprite.match(action)) return { sprite: action.payload.spriteId, receivedBlocks: false }
  if (setReceivedBlocks.match(action)) return { ...state, receivedBlocks: action.payload.receivedBlocks }
  return state
}
