import { type Area, freePlace } from '#common/free-place'
import type { BlockContainer } from './block-container'
import type { DrawableTarget } from './drawable-target'

/** About the room that one block takes, and a script's width. */
const [line, width] = [50, 320]

/** The part of the scripts that is surely in sight, in pixels. */
const view = { width: 420, height: 520, margin: 40 }

function areaOf(blocks: BlockContainer, id: string): Area {
  const { x = 0, y = 0 } = blocks.getBlock(id) ?? {}
  const lines = blocks.getDescendants(id).filter(({ shadow }) => !shadow).length
  return { left: x, top: y, right: x + width, bottom: y + line * (lines + 1) }
}

/** Scripts that have come from another sprite stand where the student will look, beside those that are there. */
export function placeCopies({ id, blocks, runtime }: DrawableTarget, copies: readonly string[]): void {
  const views = runtime.getWorkspaceMetrics()
  // A sprite that was never looked at will show the part that is in sight now.
  const { scrollX, scrollY, scale } = views[id] ??
    views[runtime.getEditingTarget()?.id ?? ''] ?? { scrollX: 0, scrollY: 0, scale: 1 }
  const [left, top] = [(view.margin - scrollX) / scale, (view.margin - scrollY) / scale]
  const inSight = { left, top, right: left + view.width / scale, bottom: top + view.height / scale }
  const others = blocks.getScripts().filter(script => !copies.includes(script))
  const taken = others.map(script => areaOf(blocks, script))
  for (const copy of copies) {
    const { bottom, top } = areaOf(blocks, copy)
    const { x, y } = freePlace(inSight, taken, width, bottom - top)
    blocks.moveBlock({ id: copy, newCoordinate: { x, y } })
    taken.push(areaOf(blocks, copy))
  }
}
