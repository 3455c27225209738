/*
 * Carries one edit from the blocks workspace into the stored block with the same id. The kind of
 * element decides the path: field edits and monitor ticks go through helpers of their own, the
 * others are written in place. A block, field or element that isn't known ends the call early; an
 * applied edit ends with resetCache. Without a runtime no monitor is told, and fields that name a
 * variable keep their old one, since it can't be looked up.
 */
import type { BlockContainer } from './block-container'
import type { BlockRecord, FieldRecord } from './block-records'
import { mutationFromXML } from './block-xml'
import type { DrawableTarget } from './drawable-target'
import { newMonitor, ownerOfVariable } from './monitors'
import type { Runtime } from './runtime'

export interface BlockChange {
  id: string
  element?: string
  name?: string
  value?: unknown
  /** With "checkbox": the target whose value the monitor shows. */
  targetId?: string | null
}

const listReporters = ['data_listcontents', 'data_listcontents_cloud']

/** Applies the change of one block that the workspace reports. */
export function changeBlock(blocks: BlockContainer, change: BlockChange, runtime?: Runtime): void {
  const block = blocks.getBlock(change.id)
  if (!block) return
  if (change.element === 'field') {
    // False means that the block has no such field: nothing has changed, so the cache stays.
    if (!changeField(blocks, block, change, runtime)) return
  } else if (change.element === 'mutation') {
    block.mutation = mutationFromXML(change.value as string | Element)
  } else if (change.element === 'checkbox') {
    changeCheckbox(blocks, block, change, runtime)
  } else if (change.element === 'isLock') {
    block.isLock = Boolean(change.value)
  } else if (change.element === 'var_switch') {
    const chosen = change.value as { id: string; value: string } | null
    if (block.shadow || !chosen) return
    blocks.switchVar(change.id, chosen.id, chosen.value)
  } else return
  blocks.resetCache()
}

function changeField(
  blocks: BlockContainer,
  block: BlockRecord,
  { name = '', value }: BlockChange,
  runtime?: Runtime,
): boolean {
  // An own property only, so that a name such as "constructor" doesn't find something inherited.
  const field = Object.hasOwn(block.fields, name) ? block.fields[name]! : undefined
  if (!field) return false
  const isCloud = name === 'CLOUD_VARIABLE' || name === 'CLOUD_LIST'
  if (isCloud || name === 'VARIABLE' || name === 'LIST' || name === 'BROADCAST_OPTION') {
    const id = String(value)
    const variable = isCloud
      ? runtime?.getCloudVarManager().lookupCloudVariableById(id)
      : runtime?.getTargetOfBlocks(blocks)?.lookupVariableById(id)
    // An id that finds no variable leaves the old name and id as a matching pair.
    if (variable) {
      field.value = variable.name
      field.id = variable.id
    }
    return true
  }
  field.value = value as FieldRecord['value']
  // An edit inside a shadow input concerns the monitor of the parent block, whose params include
  // that input.
  const monitored = block.shadow && block.parent ? blocks.getBlock(block.parent) : block
  if (monitored?.isMonitored) {
    runtime?.requestUpdateMonitor({ id: monitored.id, params: blocks._getBlockParams(monitored) })
  }
  return true
}

/** A reporter's box in the palette was ticked or cleared: its monitor is shown or hidden. */
function changeCheckbox(
  blocks: BlockContainer,
  block: BlockRecord,
  { value, targetId }: BlockChange,
  runtime?: Runtime,
): void {
  // Read before the next line overwrites it: hiding is requested only when the box goes from
  // ticked to cleared.
  const wasMonitored = Boolean(block.isMonitored)
  block.isMonitored = Boolean(value)
  if (!runtime) return
  const { id, opcode } = block
  const owner = monitoredTarget(block, runtime, targetId ? runtime.getTargetById(targetId) : undefined)
  block.targetId = owner?.id ?? null
  const shown = { id, targetId: block.targetId, spriteName: owner?.getName() ?? null }
  // The call in the second condition does the showing; only when it returns something falsy is a
  // new monitor built.
  if (wasMonitored && !block.isMonitored) runtime.requestHideMonitor(id)
  else if (block.isMonitored && !runtime.requestShowMonitor(id)) {
    const isList = listReporters.includes(opcode)
    runtime.requestAddMonitor(
      newMonitor({
        ...shown,
        opcode,
        params: blocks._getBlockParams(block),
        value: isList ? [] : '',
        mode: isList ? 'list' : 'default',
      }),
    )
  }
  // One that a stored work brought may have had no owner.
  runtime.requestUpdateMonitor(shown)
}

/** Whose value a monitor shows. A variable has its owner, whichever sprite is edited. */
function monitoredTarget(
  { opcode, fields }: BlockRecord,
  runtime: Runtime,
  named: DrawableTarget | undefined,
): DrawableTarget | undefined {
  const edited = runtime.getEditingTarget()
  // Any other opcode has an owner only if it is sprite-specific; otherwise the caller stores null
  // as targetId.
  if (opcode !== 'data_variable' && opcode !== 'data_listcontents')
    return runtime.monitorBlockInfo[opcode]?.isSpriteSpecific ? (named ?? edited) : undefined
  const variableId = (fields.VARIABLE ?? fields.LIST)?.id ?? ''
  return ownerOfVariable(variableId, [named, edited, ...runtime.targets])
}
