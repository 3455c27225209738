/**
 * The draw list: drawable ids from back to front. The drawables of one layer group stand in one run,
 * which begins at the group's offset and ends where the next group's begins.
 */
export interface LayerGroup {
  groupIndex: number
  drawListOffset: number
}

export interface Layers {
  readonly groupOrdering: readonly string[]
  readonly layerGroups: ReadonlyMap<string, LayerGroup>
  readonly drawList: number[]
}

export function makeLayers(groupOrdering: readonly string[]): Layers {
  return {
    groupOrdering: [...groupOrdering],
    layerGroups: new Map(groupOrdering.map((name, groupIndex) => [name, { groupIndex, drawListOffset: 0 }])),
    drawList: [],
  }
}

/** Start and end (not included) of a group's run. */
export function runOf({ groupOrdering, layerGroups, drawList }: Layers, group: string): [number, number] {
  const { groupIndex, drawListOffset } = layerGroups.get(group)!
  const next = groupOrdering[groupIndex + 1]
  return [drawListOffset, next === undefined ? drawList.length : layerGroups.get(next)!.drawListOffset]
}

function shiftLaterGroups({ layerGroups }: Layers, group: string, by: number): void {
  const { groupIndex } = layerGroups.get(group)!
  for (const other of layerGroups.values()) if (other.groupIndex > groupIndex) other.drawListOffset += by
}

export function addToGroup(layers: Layers, id: number, group: string): void {
  layers.drawList.splice(runOf(layers, group)[1], 0, id)
  shiftLaterGroups(layers, group, 1)
}

function indexInRun(layers: Layers, id: number, [start, end]: [number, number]): number {
  const index = layers.drawList.indexOf(id, start)
  return index < end ? index : -1
}

/** False when the id is not in the group's run. */
export function removeFromGroup(layers: Layers, id: number, group: string): boolean {
  const index = indexInRun(layers, id, runOf(layers, group))
  if (index < 0) return false
  layers.drawList.splice(index, 1)
  shiftLaterGroups(layers, group, -1)
  return true
}

/**
 * Moves an id within its group's run and gives its new index: null when it is not there, the present one
 * for the order 0. The target counts while the id still stands at its old place.
 */
export function moveInGroup(
  layers: Layers,
  id: number,
  group: string,
  order: number,
  relative = false,
  minimum = 0,
): number | null {
  const [start, end] = runOf(layers, group)
  const index = indexInRun(layers, id, [start, end])
  if (index < 0) return null
  if (order === 0) return index
  const wanted = start + minimum
  const floor = wanted >= start && wanted < end ? wanted : start
  const target = Math.min(Math.max(relative ? order + index : order, floor), end)
  // The end of the run is the next group's first place.
  const place = Math.min(target, end - 1)
  layers.drawList.splice(index, 1)
  layers.drawList.splice(place, 0, id)
  return place
}

/** Puts the given ids first in the run from `start` to `end`; what else the run holds follows in its order. */
export function reorder({ drawList }: Layers, ids: readonly number[], [start, end]: [number, number]): void {
  const present = drawList.slice(start, end)
  const first = [...new Set(ids)].filter(id => present.includes(id))
  drawList.splice(start, end - start, ...first, ...present.filter(id => !first.includes(id)))
}
