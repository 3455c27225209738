import type { BlockContainer } from './block-container'
import type { BlockRecord } from './block-records'
import { isTooLongToShow } from './block-xml'
import type { DrawableTarget } from './drawable-target'
import type { MonitorRecord } from './monitors'
import type { Runtime } from './runtime'
import { copyValue, Variable, type VariableValue } from './variable'

const names = ({ fields }: BlockRecord, variableId: string) =>
  Object.values(fields).some(({ id }) => id === variableId)

/** The blocks that name a variable. */
export const usesIn = ({ _blocks }: BlockContainer, variableId: string) =>
  Object.values(_blocks).filter(block => names(block, variableId))

/** By target. The blocks workspace looks after those itself that it shows of the edited one. */
const usesOutOfSight = (runtime: Runtime, edited: DrawableTarget | undefined, variableId: string) =>
  runtime.targets
    .filter(({ isOriginal }) => isOriginal)
    .map(target => {
      const { blocks } = target
      if (target !== edited) return { target, uses: usesIn(blocks, variableId) }
      const hidden = blocks.getScripts().filter(id => isTooLongToShow(blocks, id))
      const uses = hidden.flatMap(id => blocks.getDescendants(id)).filter(block => names(block, variableId))
      return { target, uses }
    })

/** How many blocks name a variable that the blocks workspace doesn't show. */
export const usesElsewhere = (runtime: Runtime, variableId: string): number =>
  usesOutOfSight(runtime, runtime.getEditingTarget(), variableId).reduce(
    (count, { uses }) => count + uses.length,
    0,
  )

interface LostScript {
  target: DrawableTarget
  place: number
  blocks: BlockRecord[]
}

interface Lost {
  value?: VariableValue
  /** How the stage showed it, and the palette's tick. */
  monitor?: MonitorRecord
  monitorBlock?: BlockRecord
  scripts: LostScript[]
}

/** What deleted variables took along, by their ids; it goes with the project's stage. */
const lost = new WeakMap<object, Map<string, Lost>>()

/** Called before a variable and its blocks go: the student may undo that. */
export function keepUses(
  runtime: Runtime,
  edited: DrawableTarget | undefined,
  variableId: string,
  variable?: Variable,
): void {
  const stage = runtime.getTargetForStage()
  if (!stage) return
  const scripts = usesOutOfSight(runtime, edited, variableId).flatMap(({ target, uses }) => {
    const { blocks } = target
    const tops = new Set(uses.map(({ id }) => blocks.getTopLevelScript(id)!))
    return [...tops].map(top => ({
      target,
      place: blocks.getScripts().indexOf(top),
      blocks: structuredClone(blocks.getDescendants(top)),
    }))
  })
  const known = lost.get(stage) ?? new Map<string, Lost>()
  const monitor = runtime.getMonitorState().get(variableId)
  const monitorBlock = runtime.monitorBlocks.getBlock(variableId)
  const value = variable && copyValue(variable.value)
  lost.set(stage, known.set(variableId, { value, monitor, monitorBlock, scripts }))
}

/** The variable is there again: so are its value, its display, and its blocks in the targets that are not edited. */
export function bringBackUses(
  runtime: Runtime,
  edited: DrawableTarget | undefined,
  variableId: string,
): void {
  const known = lost.get(runtime.getTargetForStage() ?? {})
  const { value, monitor, monitorBlock, scripts = [] } = known?.get(variableId) ?? {}
  known?.delete(variableId)
  const variable = edited?.lookupVariableById(variableId)
  if (variable && value !== undefined) variable.value = value
  if (monitor) runtime.requestAddMonitor(monitor)
  if (monitorBlock) {
    runtime.monitorBlocks.deleteBlock(variableId)
    runtime.monitorBlocks.createBlock(monitorBlock)
    runtime.announceMonitors()
  }
  for (const { target, place, blocks } of scripts) {
    for (const { id } of blocks) {
      const rest = target.blocks.getBlock(id)
      if (rest) target.blocks.takeOut(rest)
    }
    for (const block of blocks) target.blocks.createBlock(block, runtime)
    target.blocks.moveScript(blocks[0]!.id, place)
  }
}

/** Messages have no place where a student could delete them, so they go when no block names them any more. */
export function dropUnusedMessages(runtime: Runtime): void {
  const stage = runtime.getTargetForStage()
  if (!stage) return
  const used = new Set<unknown>()
  for (const { blocks } of runtime.targets) {
    for (const { fields } of Object.values(blocks._blocks)) used.add(fields.BROADCAST_OPTION?.id)
  }
  for (const { id, type } of Object.values(stage.variables)) {
    if (type === Variable.BROADCAST_MESSAGE_TYPE && !used.has(id)) stage.deleteVariable(id)
  }
}
