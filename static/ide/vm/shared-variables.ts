import { variableKindOf } from '#common/blocks/table'
import type { BlockRecord, FieldRecord } from './block-records'
import type { DrawableTarget } from './drawable-target'
import { freeName } from './free-name'
import { uniqueId } from './unique-id'
import { copyValue, Variable, type VariableType } from './variable'

interface Reference {
  field: FieldRecord
  type: VariableType
}

/** Fields that name variables, lists and messages. Cloud variables belong to no target and need no care. */
function* referencesIn(blocks: Iterable<BlockRecord>): Generator<Reference> {
  for (const { fields } of blocks) {
    for (const [name, field] of Object.entries(fields)) {
      const type = variableKindOf(name)
      if (type !== undefined && !type.startsWith('cloud_') && field.id) yield { field, type }
    }
  }
}

function point(field: FieldRecord, { id, name }: Variable): void {
  field.id = id
  field.value = name
}

/**
 * Settles the variables of a sprite that has come from elsewhere. Its own ones get an id and a name that nobody in
 * the project has; what it used of its old stage is found here by name, or made.
 */
export function fixUpVariableReferences(target: DrawableTarget): void {
  const { runtime, blocks } = target
  const stage = runtime.getTargetForStage()
  if (!stage || target.isStage) return
  const others = runtime.targets.filter(other => other !== target && other.isOriginal)
  for (const variable of Object.values(target.variables)) {
    const isTaken = others.some(other => Object.hasOwn(other.variables, variable.id))
    const name = freeName(variable.name, stage.getAllVariableNamesInScopeByType(variable.type))
    if (!isTaken && name === variable.name) continue
    const { id } = variable
    delete target.variables[id]
    variable.name = name
    if (isTaken) variable.id = uniqueId()
    target.variables[variable.id] = variable
    blocks.replaceVariable(id, variable)
  }
  findVariables(target, Object.values(blocks._blocks))
  blocks.resetCache()
}

/**
 * Blocks from elsewhere name variables by ids that may be unknown here. Then their names count; what is missing under
 * that name, too, is made for the whole project, or for the target alone when it `isLocal`.
 */
export function findVariables(
  target: DrawableTarget,
  blocks: Iterable<BlockRecord>,
  isLocal = (_id: string) => false,
): void {
  const { runtime } = target
  for (const { field, type } of referencesIn(blocks)) {
    const id = field.id!
    if (target.lookupVariableById(id)) continue
    const name = String(field.value)
    const known = target.lookupVariableByNameAndType(name, type)
    const owner = isLocal(id) ? target : runtime.getTargetForStage()
    if (!known) owner?.createVariable(id, freeName(name, runtime.getAllVarNamesOfType(type)), type)
    const variable = known ?? owner?.variables[id]
    if (variable) point(field, variable)
  }
}

/**
 * Prepares blocks that are copied to another target: where they use a variable of the giver's own, they get the
 * receiver's variable of that name, made with the same value when it has none.
 */
export function resolveVariableSharingConflicts(
  blocks: BlockRecord[],
  giver: DrawableTarget,
  receiver: DrawableTarget,
): void {
  if (giver === receiver) return
  for (const { field, type } of referencesIn(blocks)) {
    const own = Object.hasOwn(giver.variables, field.id!) ? giver.variables[field.id!] : undefined
    if (!own || giver.isStage) continue
    let variable = receiver.lookupVariableByNameAndType(own.name, type)
    if (!variable) {
      const name = receiver.isStage
        ? freeName(own.name, receiver.runtime.getAllVarNamesOfType(type))
        : own.name
      variable = new Variable(null, name, type)
      variable.value = copyValue(own.value)
      receiver.variables[variable.id] = variable
    }
    point(field, variable)
  }
}
