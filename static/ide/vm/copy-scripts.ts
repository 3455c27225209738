import { type Area, freePlace } from '#common/free-place'
import type { BlockContainer } from './block-container'
import type { BlockRecord } from './block-records'
import type { DrawableTarget } from './drawable-target'
import { resolveVariableSharingConflicts } from './shared-variables'
import { uniqueId } from './unique-id'
import type { VirtualMachine } from './virtual-machine'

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
function placeCopies({ id, blocks, runtime }: DrawableTarget, copies: readonly string[]): void {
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

/** Copies scripts to another target. Copies get ids of their own where the target has them already. */
export function shareBlocksToTarget(
  vm: VirtualMachine,
  blocks: readonly BlockRecord[],
  targetId: string,
  fromTargetId?: string,
): void {
  const { runtime } = vm
  const receiver = runtime.getTargetById(targetId)
  if (!receiver) return
  const copies = structuredClone(blocks) as BlockRecord[]
  const giver = fromTargetId ? runtime.getTargetById(fromTargetId) : undefined
  if (giver) resolveVariableSharingConflicts(copies, giver, receiver)
  const ids = new Map(copies.map(({ id }) => [id, receiver.blocks.getBlock(id) ? uniqueId() : id]))
  const renamed = (id: string | null) => (id === null ? null : (ids.get(id) ?? id))
  for (const copy of copies) {
    copy.id = ids.get(copy.id)!
    copy.next = renamed(copy.next)
    copy.parent = renamed(copy.parent)
    // Comments stay with the target that they were written on.
    copy.comment = undefined
    for (const input of Object.values(copy.inputs)) {
      input.block = renamed(input.block)
      input.shadow = renamed(input.shadow)
    }
    receiver.blocks.createBlock(copy, runtime)
  }
  placeCopies(
    receiver,
    copies.filter(({ topLevel }) => topLevel).map(({ id }) => id),
  )
  receiver.blocks.updateTargetSpecificBlocks(receiver.isStage)
}
