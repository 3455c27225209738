import type { UnknownAction } from '@reduxjs/toolkit'
import { action } from './action'

/** Monitor records by id, in the runtime's order. */
export type Monitors = ReadonlyMap<string, unknown>

export const updateMonitors = action(
  'scratch-gui/monitors/UPDATE_MONITORS',
  (monitors: Monitors) => ({ monitors }),
  30,
)

const start: Monitors = new Map()

export function monitors(state = start, action: UnknownAction): Monitors {
  return updateMonitors.match(action) ? action.payload.monitors : state
}
