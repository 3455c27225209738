import type { Drawable } from './drawable'
import { Rectangle } from './rectangle'
import type { RenderWebGL } from './renderer'
import { noneId, type Point, stageScale } from './skin'

/** Pixels that a client-space query covers at most, each way. */
const touchLimit = 3

/** A drawable that may be touched, with the part of the tested drawable's bounds that it reaches. */
export interface Candidate {
  id: number
  drawable: Drawable
  intersection: Rectangle
}

function prepare(drawable: Drawable): void {
  drawable.update(stageScale)
  drawable.updateSilhouette()
}

/** The whole units of the stage that a drawable may cover; none when there is nothing of it to see. */
export function touchingBounds(renderer: RenderWebGL, drawable: Drawable): Rectangle | undefined {
  if (!drawable.skin?.getTexture([100, 100])) return undefined
  prepare(drawable)
  const bounds = drawable.getFastBounds().intersection(renderer.stageEdges)
  if (bounds.isEmpty) return undefined
  return bounds.snapOutwards()
}

/** The visible ones of the listed drawables that may touch this one, front-most first. */
export function findCandidates(renderer: RenderWebGL, id: number, ids: readonly number[]): Candidate[] {
  const bounds = touchingBounds(renderer, renderer._allDrawables[id]!)
  const candidates: Candidate[] = []
  if (!bounds) return candidates
  for (let index = ids.length - 1; index >= 0; index--) {
    const drawable = renderer._allDrawables[ids[index]!]!
    if (drawable.id === id || !drawable.skin || !drawable.visible) continue
    const ownBounds = drawable.getFastBounds()
    if (!ownBounds.intersects(bounds)) continue
    prepare(drawable)
    candidates.push({ id: drawable.id, drawable, intersection: ownBounds.intersection(bounds) })
  }
  return candidates
}

/** All that the candidates reach, in whole units. */
export const boundsOf = (candidates: readonly Candidate[]): Rectangle =>
  candidates
    .map(({ intersection }) => intersection)
    .reduce((all, next) => all.union(next))
    .snapOutwards()

export function isTouchingDrawables(renderer: RenderWebGL, id: number, ids: readonly number[]): boolean {
  const tested = renderer._allDrawables[id]!
  const candidates = tested.visible ? findCandidates(renderer, id, ids) : []
  if (!candidates.length) return false
  const { left, right, bottom, top } = boundsOf(candidates)
  // Row by row, as the pixels lie in memory.
  for (let y = bottom; y <= top; y++)
    for (let x = left; x <= right; x++) {
      if (!tested.isOpaqueAt(x, y)) continue
      for (const { drawable } of candidates) if (drawable.isOpaqueAt(x, y)) return true
    }
  return false
}

/** The stage pixels, both ends included, under an area of the canvas's box in the page. */
export function clientSpaceToScratchBounds(
  renderer: RenderWebGL,
  x: number,
  y: number,
  width = 1,
  height = 1,
): Rectangle {
  const { canvas, stageEdges } = renderer
  const across = stageEdges.width / canvas.clientWidth
  const down = stageEdges.height / canvas.clientHeight
  const limited = (size: number) => Math.min(Math.max(Math.round(size), 1), touchLimit)
  const columns = limited(width * across)
  const rows = limited(height * down)
  const left = stageEdges.left + x * across - (columns - 1) / 2 - (columns % 2 ? 0 : 0.5)
  const bottom = stageEdges.top - (y * down + (rows - 1) / 2) - (rows % 2 ? 0 : 0.5)
  return new Rectangle(
    Math.floor(left),
    Math.floor(left + columns - 1),
    Math.ceil(bottom),
    Math.ceil(bottom + rows - 1),
  )
}

function prepareWithWarning(drawable: Drawable): void {
  if (!drawable.skin) console.warn(`Could not find skin for drawable with id: ${drawable.id}`)
  prepare(drawable)
}

export function drawableTouching(renderer: RenderWebGL, id: number, area: Rectangle): boolean {
  const drawable = renderer._allDrawables[id]
  if (!drawable) return false
  prepareWithWarning(drawable)
  for (let y = area.bottom; y <= area.top; y++)
    for (let x = area.left; x <= area.right; x++) if (drawable.isOpaqueAt(x, y)) return true
  return false
}

/** The drawable that is in front at most points of the area; the lower id of two that are equal. */
export function pick(renderer: RenderWebGL, area: Rectangle, ids: readonly number[]): number | false {
  const drawables = ids
    .map(id => renderer._allDrawables[id]!)
    .filter(({ visible, effects }) => visible && effects.amount.ghost > 0)
  for (const drawable of drawables) prepareWithWarning(drawable)
  if (!drawables.length || !Number.isFinite(area.left) || !Number.isFinite(area.bottom)) return false
  const hits = new Map<number, number>()
  for (let y = area.bottom; y <= area.top; y++)
    for (let x = area.left; x <= area.right; x++) {
      const front = drawables.findLast(drawable => drawable.isOpaqueAt(x, y))
      if (front) hits.set(front.id, (hits.get(front.id) ?? 0) + 1)
    }
  const ranked = [...hits].sort(([id, count], [otherId, otherCount]) => otherCount - count || id - otherId)
  return ranked[0]?.[0] ?? noneId
}

/** Stage units of a drawable that stay inside each edge, unless it is smaller. */
const fenceInset = 15

export function fencedPosition(renderer: RenderWebGL, id: number, x: number, y: number): Point {
  const drawable = renderer._allDrawables[id]
  if (!drawable?.skin) return [x, y]
  const fence = drawable.skin.getFenceBounds(drawable)
  const inset = Math.min(fenceInset, Math.floor(Math.min(fence.width, fence.height) / 2))
  const hold = (wanted: number, now: number, low: number, high: number, edge: number): number => {
    const limit = edge - inset
    if (high + wanted - now < -limit) return Math.ceil(now - (limit + high))
    if (low + wanted - now > limit) return Math.floor(now + (limit - low))
    return wanted
  }
  const { right, top } = renderer.stageEdges
  return [
    hold(x, drawable.position[0], fence.left, fence.right, right),
    hold(y, drawable.position[1], fence.bottom, fence.top, top),
  ]
}
