/*
 * Shows or hides the monitor of a variable or list on the stage. `setMonitor` is called once for
 * each kind of field and returns the operation, which finds the variable, makes sure its monitor
 * block exists, and then sets that block's checkbox. The monitor block carries the variable's own
 * id, so there is one for each variable, and showing it twice makes no second one.
 */
import type { Opcode } from '#common/blocks/table'
import type { NamedId } from '../block-package'
import type { BlockRecord } from '../block-records'
import type { BlockUtility } from '../engine/block-utility'
import type { Variable } from '../variable'

/** Fields that name a variable, with the reporter that shows its value. */
const reporters = {
  VARIABLE: 'data_variable',
  LIST: 'data_listcontents',
  CLOUD_VARIABLE: 'data_variable_cloud',
  CLOUD_LIST: 'data_listcontents_cloud',
} as const satisfies Record<string, Opcode>

type FieldName = keyof typeof reporters

/**
 * Cloud variables are found by id alone. For others the name helps out when the id is unknown to
 * the target, and the type keeps a list and a plain variable of the same name apart.
 */
function variableOf(fieldName: FieldName, { id, name }: NamedId, { runtime, target }: BlockUtility) {
  if (fieldName.startsWith('CLOUD_')) return runtime.getCloudVarManager().lookupCloudVariableById(id)
  const type = fieldName === 'LIST' ? 'list' : ''
  return target.lookupVariableById(id) ?? target.lookupVariableByNameAndType(name, type)
}

/** Ticks or clears the box of the variable's monitor, which is made when there is none yet. */
export const setMonitor = (fieldName: FieldName, isShown: boolean) =>
  function showOrHide(args: { [name: string]: NamedId }, util: BlockUtility): void {
    // From here on the id of the variable found counts, not the field's, since the two differ when
    // it was found by name.
    const variable = variableOf(fieldName, args[fieldName]!, util)
    if (!variable) return
    const { runtime, target } = util
    const { monitorBlocks } = runtime
    if (!monitorBlocks.getBlock(variable.id)) monitorBlocks.createBlock(monitorBlock(variable, fieldName))
    monitorBlocks.changeBlock(
      { id: variable.id, element: 'checkbox', value: isShown, targetId: target.id },
      runtime,
    )
  }

/**
 * A reporter that stands alone: it has no parent or next block, and its opcode follows from the
 * field, so `LIST` gives `data_listcontents`.
 */
function monitorBlock({ id, name, type }: Variable, fieldName: FieldName): BlockRecord {
  return {
    id,
    opcode: reporters[fieldName],
    inputs: {},
    fields: { [fieldName]: { name: fieldName, id, value: name, variableType: type } },
    next: null,
    parent: null,
    topLevel: true,
    shadow: false,
    x: 0,
    y: 0,
  }
}
