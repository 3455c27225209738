import type { UnknownAction } from '@reduxjs/toolkit'
import type { DragType } from '../drag/drop'
import { action } from './action'

/** The drag of a sprite, costume or sound tile. */
export interface AssetDrag {
  dragging: boolean
  currentOffset: { x: number; y: number } | null
  img: string | null
  /** Off on tablets, where no picture follows the finger. */
  needDragging: boolean
  dragType?: DragType | null
  index?: number | null
  payload?: unknown
}

export const updateAssetDrag = action('scratch-gui/asset-drag/DRAG_UPDATE', (state: Partial<AssetDrag>) => ({
  state,
}))

const start: AssetDrag = { dragging: false, currentOffset: null, img: null, needDragging: true }

export function assetDrag(state = start, action: UnknownAction): AssetDrag {
  return updateAssetDrag.match(action) ? { ...state, ...action.payload.state } : state
}
