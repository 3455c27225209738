/*
 * Keeps the rectangles of the monitors on the stage and finds room for new or growing ones. The
 * reducer adds, moves, resizes and removes rectangles by monitor id; an action that it can't apply
 * is logged and leaves the state untouched. `getInitialPosition` and `getClearPosition` only
 * compute a place from a given layout, so the result must be dispatched to take effect. Positions
 * from moves, and from adds that ask for it, are remembered until the project number changes.
 */
import type { UnknownAction } from '@reduxjs/toolkit'
import { action } from './action'
import { updateMonitors } from './monitors'

export interface Point {
  x: number
  y: number
}

/** In pixels of the monitors' layer. */
export interface MonitorRect {
  upperStart: Point
  lowerEnd: Point
}

export interface MonitorLayout {
  monitors: Record<string, MonitorRect>
  /** Where a monitor was last; a monitor that comes back returns there. */
  savedMonitorPositions: Record<string, Point>
  /** Counts up whenever another project opens: only its own file knows where its monitors stand. */
  project?: number
}

/** The area in which monitors find their first place. */
export const PADDING = 5
export const SCREEN_WIDTH = 720
export const SCREEN_HEIGHT = 700

/**
 * `savePosition` is off by default, so a place that was merely computed isn't remembered unless
 * the caller asks for it.
 */
export const addMonitorRect = action(
  'scratch-gui/monitors/ADD_MONITOR_RECT',
  (monitorId: string, upperStart: Point, lowerEnd: Point, savePosition = false) => ({
    monitorId,
    upperStart,
    lowerEnd,
    savePosition,
  }),
)
export const moveMonitorRect = action(
  'scratch-gui/monitors/MOVE_MONITOR_RECT',
  (monitorId: string, newX: number, newY: number) => ({ monitorId, newX, newY }),
)
export const resizeMonitorRect = action(
  'scratch-gui/monitors/RESIZE_MONITOR_RECT',
  (monitorId: string, newWidth: number, newHeight: number) => ({ monitorId, newWidth, newHeight }),
)
export const removeMonitorRect = action('scratch-gui/monitors/REMOVE_MONITOR_RECT', (monitorId: string) => ({
  monitorId,
}))

const start: MonitorLayout = { monitors: {}, savedMonitorPositions: {} }
const malformed = 'Monitor rectangle not formatted correctly'

export function monitorLayout(state = start, action: UnknownAction): MonitorLayout {
  // Returns the same state object, so a refused action doesn't count as a change.
  const refuse = (reason: string) => {
    console.error(reason)
    return state
  }
  const missing = (verb: string, id: string) =>
    refuse(`Can't ${verb} monitor, monitor with id ${id} does not exist.`)

  if (addMonitorRect.match(action)) {
    const { monitorId, upperStart, lowerEnd, savePosition } = action.payload
    if (state.monitors[monitorId])
      return refuse(`Can't add monitor, monitor with id ${monitorId} already exists.`)
    // Both sides must be longer than zero: a rectangle from x 9 to x 1 is refused.
    if (!isRect({ upperStart, lowerEnd })) return refuse(malformed)
    return {
      ...state,
      monitors: { ...state.monitors, [monitorId]: { upperStart, lowerEnd } },
      savedMonitorPositions: savePosition
        ? { ...state.savedMonitorPositions, [monitorId]: upperStart }
        : state.savedMonitorPositions,
    }
  }
  if (moveMonitorRect.match(action)) {
    const { monitorId, newX, newY } = action.payload
    const rect = state.monitors[monitorId]
    if (!rect) return missing('move', monitorId)
    if (![newX, newY].every(isNumber)) return refuse(malformed)
    // A move to the same place returns the old state and doesn't save the position either.
    if (newX === rect.upperStart.x && newY === rect.upperStart.y) return state
    const upperStart = { x: newX, y: newY }
    const { width, height } = sizeOf(rect)
    // The size is taken from the old rectangle, so both corners shift together, and the new corner
    // becomes the remembered place.
    return {
      ...state,
      monitors: { ...state.monitors, [monitorId]: rectAt(upperStart, width, height) },
      savedMonitorPositions: { ...state.savedMonitorPositions, [monitorId]: upperStart },
    }
  }
  if (resizeMonitorRect.match(action)) {
    const { monitorId, newWidth, newHeight } = action.payload
    const rect = state.monitors[monitorId]
    if (!rect) return missing('resize', monitorId)
    if (![newWidth, newHeight].every(size => isNumber(size) && size > 0)) return refuse(malformed)
    const { width, height } = sizeOf(rect)
    if (newWidth === width && newHeight === height) return state
    // The upper left corner stays where it is, so the remembered position needs no update.
    return {
      ...state,
      monitors: { ...state.monitors, [monitorId]: rectAt(rect.upperStart, newWidth, newHeight) },
    }
  }
  if (removeMonitorRect.match(action)) {
    const { monitorId } = action.payload
    // Only the rectangle goes; the saved position stays, so that the monitor can return to it.
    const { [monitorId]: removed, ...monitors } = state.monitors
    return removed ? { ...state, monitors } : missing('remove', monitorId)
  }
  // Saved places are dropped when the project number differs, since ids may recur in another
  // project. The rectangles themselves stay until they are removed. At the start `project` is
  // undefined, so the first numbered update clears the saved places too.
  if (updateMonitors.match(action) && action.payload.project !== state.project)
    return { ...state, savedMonitorPositions: {}, project: action.payload.project }
  return state
}

/** Where a monitor goes that is about to be shown: back to its saved place, else to the first free one. */
export function getInitialPosition(
  { monitors, savedMonitorPositions }: MonitorLayout,
  monitorId: string,
  width: number,
  height: number,
): MonitorRect {
  const saved = savedMonitorPositions[monitorId]
  // A saved place is used as it is, without a test for overlap or for the edge of the area.
  if (saved) return rectAt(saved, width, height)

  const placed = Object.values(monitors)
  // Candidate corners come from the far edges of the placed monitors, with columns rounded up to
  // steps of 50. A monitor that ends at 105, 35 adds column 150 and row 35 to the zeros.
  const columns = [0, ...placed.map(({ lowerEnd }) => Math.ceil(lowerEnd.x / 50) * 50)]
  const rows = [0, ...placed.map(({ lowerEnd }) => Math.ceil(lowerEnd.y))]
  let fallback: MonitorRect | undefined
  // Rows run inside columns, so monitors fill a column from top to bottom before the next one
  // starts.
  for (const x of ascending(columns))
    for (const y of ascending(rows)) {
      // The box holds the padding on all four sides: a monitor of 100 by 30 needs 110 by 40 free.
      const box = rectAt({ x, y }, width + 2 * PADDING, height + 2 * PADDING)
      if (placed.some(rect => overlap(rect, box))) continue
      const place = rectAt({ x: x + PADDING, y: y + PADDING }, width, height)
      if (box.lowerEnd.x <= SCREEN_WIDTH && box.lowerEnd.y <= SCREEN_HEIGHT) return place
      // Kept in case no box fits entirely: the first free corner with at least 40 pixels left in
      // both directions. `??=` keeps later corners from replacing it.
      if (x + 40 <= SCREEN_WIDTH && y + 40 <= SCREEN_HEIGHT) fallback ??= place
    }
  // Reached when each free corner lies too close to the far edges or beyond them; this place may
  // cover other monitors.
  const anywhere = { x: Math.ceil(Math.random() * 360), y: Math.ceil(Math.random() * 660) }
  return fallback ?? rectAt(anywhere, width, height)
}

/** Where a monitor goes whose new size would cover others; undefined when it can stay. */
export function getClearPosition(
  { monitors }: MonitorLayout,
  monitorId: string,
  width: number,
  height: number,
): Point | undefined {
  // The monitor itself is left out, or it would always collide with its own old rectangle.
  const { [monitorId]: own, ...others } = monitors
  const grown = own && rectAt(own.upperStart, width, height)
  if (!grown || !Object.values(others).some(other => overlap(other, grown))) return undefined
  // Passing no saved positions forces a search; otherwise the monitor's own saved place would come
  // straight back.
  return getInitialPosition({ monitors: others, savedMonitorPositions: {} }, monitorId, width, height)
    .upperStart
}

function rectAt(upperStart: Point, width: number, height: number): MonitorRect {
  return { upperStart, lowerEnd: { x: upperStart.x + width, y: upperStart.y + height } }
}

function sizeOf({ upperStart, lowerEnd }: MonitorRect) {
  return { width: lowerEnd.x - upperStart.x, height: lowerEnd.y - upperStart.y }
}

/**
 * NaN has the type number too, and comparisons with it are false, so it must be ruled out by
 * itself.
 */
function isNumber(value: unknown): boolean {
  return typeof value === 'number' && !Number.isNaN(value)
}

function isRect({ upperStart, lowerEnd }: MonitorRect): boolean {
  return (
    [upperStart.x, upperStart.y, lowerEnd.x, lowerEnd.y].every(isNumber) &&
    upperStart.x < lowerEnd.x &&
    upperStart.y < lowerEnd.y
  )
}

/** Boxes that only touch do not overlap. */
function overlap(a: MonitorRect, b: MonitorRect): boolean {
  return (
    a.upperStart.x < b.lowerEnd.x &&
    b.upperStart.x < a.lowerEnd.x &&
    a.upperStart.y < b.lowerEnd.y &&
    b.upperStart.y < a.lowerEnd.y
  )
}

/**
 * Duplicates are dropped so that no corner is tried twice; without the comparator the numbers
 * would sort as text, 150 before 50.
 */
function ascending(values: number[]): number[] {
  return [...new Set(values)].sort((a, b) => a - b)
}
