/*
 * Holds the latest map of monitors, replaced whole by each update; the project number is left to
 * the reducer in `monitor-layout.ts`.
 */
import type { UnknownAction } from '@reduxjs/toolkit'
import type { MonitorMap } from '#ide/vm/monitors'
import { action } from './action'

export const updateMonitors = action(
  'scratch-gui/monitors/UPDATE_MONITORS',
  (monitors: MonitorMap, project: number) => ({ monitors, project }),
  30,
)

const start: MonitorMap = new Map()

export function monitors(state = start, action: UnknownAction): MonitorMap {
  return updateMonitors.match(action) ? action.payload.monitors : state
}
