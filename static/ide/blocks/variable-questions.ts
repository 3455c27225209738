import * as Blockly from 'blockly/core'
import type { VariableKind } from '#common/blocks/row'
import type { BlockHooks } from './hooks'
import { isAuthor } from './locks'
import { ProjectVariable } from './variable-map'

/** Message ids of the dialogs for each kind of variable. */
const wording: Record<VariableKind, { create: [string, string]; rename: [string, string]; taken: string }> = {
  '': {
    create: ['NEW_VARIABLE_TITLE', 'VARIABLE_MODAL_TITLE'],
    rename: ['RENAME_VARIABLE_TITLE', 'RENAME_VARIABLE_MODAL_TITLE'],
    taken: 'VARIABLE_ALREADY_EXISTS',
  },
  list: {
    create: ['NEW_LIST_TITLE', 'LIST_MODAL_TITLE'],
    rename: ['RENAME_LIST_TITLE', 'RENAME_LIST_MODAL_TITLE'],
    taken: 'LIST_ALREADY_EXISTS',
  },
  broadcast_msg: {
    create: ['NEW_BROADCAST_MESSAGE_TITLE', 'BROADCAST_MODAL_TITLE'],
    rename: ['RENAME_BROADCAST_MSG_TITLE', 'RENAME_BROADCAST_MSG_MODAL_TITLE'],
    taken: 'VARIABLE_ALREADY_EXISTS_FOR_MSG',
  },
  cloud_variable: {
    create: ['NEW_CLOUD_VARIABLE_TITLE', 'CLOUD_VARIABLE_MODAL_TITLE'],
    rename: ['RENAME_VARIABLE_TITLE', 'RENAME_VARIABLE_MODAL_TITLE'],
    taken: 'VARIABLE_ALREADY_EXISTS',
  },
  cloud_list: {
    create: ['NEW_CLOUD_LIST_TITLE', 'CLOUD_LIST_MODAL_TITLE'],
    rename: ['RENAME_LIST_TITLE', 'RENAME_LIST_MODAL_TITLE'],
    taken: 'LIST_ALREADY_EXISTS',
  },
}

type Variable = Blockly.IVariableModel<Blockly.IVariableState>

/**
 * The typed name, or nothing when it is empty; a name in use is refused with a message. A sprite's own variable may be
 * called like another sprite's.
 */
function freeName(
  hooks: BlockHooks,
  workspace: Blockly.Workspace,
  kind: VariableKind,
  name: string | null,
  taken: readonly string[] = [],
): string | undefined {
  const wanted = name?.trim()
  if (!wanted) return
  if (!taken.includes(wanted) && !workspace.getVariableMap().getVariable(wanted, kind)) return wanted
  hooks.alert(Blockly.Msg[wording[kind].taken]!.replace('%1', wanted))
}

const isCloud = (kind: string) => kind.startsWith('cloud_')

/** Asks for a name and makes the variable. */
export function createVariable(
  hooks: BlockHooks,
  workspace: Blockly.Workspace,
  kind: VariableKind,
  done?: (variable: Variable) => void,
) {
  const [question, title] = wording[kind].create
  hooks.prompt(
    Blockly.Msg[question]!,
    '',
    (typed, taken, scope) => {
      const name = freeName(hooks, workspace, kind, typed, scope === 'local' ? [] : taken)
      if (!name) return
      // One step takes back both.
      Blockly.Events.setGroup(true)
      // But to undo cloud data would delete the values of all players unasked.
      Blockly.Events.setRecordUndo(!isCloud(kind))
      const variable = workspace.getVariableMap().createVariable(name, kind)
      Blockly.Events.setRecordUndo(true)
      if (variable instanceof ProjectVariable) variable.isLocal = scope === 'local'
      done?.(variable)
      Blockly.Events.setGroup(false)
    },
    Blockly.Msg[title],
    kind,
  )
}

/** Asks for another name and renames the variable everywhere. */
export function renameVariable(hooks: BlockHooks, workspace: Blockly.Workspace, variable: Variable) {
  const kind = variable.getType() as VariableKind
  const [question, title] = wording[kind].rename
  hooks.prompt(
    Blockly.Msg[question]!.replace('%1', variable.getName()),
    variable.getName(),
    (typed, taken) => {
      if (typed?.trim() === variable.getName()) return
      const isLocal = variable instanceof ProjectVariable && variable.isLocal
      const name = freeName(hooks, workspace, kind, typed, isLocal ? [] : taken)
      // The scripts may have been shown anew while the student typed.
      const present = workspace.getVariableMap().getVariableById(variable.getId())
      if (name && present) workspace.getVariableMap().renameVariable(present, name)
    },
    Blockly.Msg[title],
    kind,
  )
}

/**
 * Deletes the variable with all blocks that name it, in all sprites; asks first when there are others than one here. Of
 * cloud data no undo brings back the values, so it always asks.
 */
export function deleteVariable(hooks: BlockHooks, workspace: Blockly.Workspace, variable: Variable) {
  if (!isAuthor(workspace) && hooks.usedByLocked?.(variable.getId()))
    return hooks.alert(`锁定的脚本用到了“${variable.getName()}”，不能删除。`)
  const here = Blockly.Variables.getVariableUsesById(workspace, variable.getId()).length
  const uses = here + (hooks.usesElsewhere?.(variable.getId()) ?? 0)
  const remove = () => {
    const present = workspace.getVariableMap().getVariableById(variable.getId())
    if (present) workspace.getVariableMap().deleteVariable(present)
  }
  const hasValues = isCloud(variable.getType())
  if (!hasValues && uses === here && uses < 2) return remove()
  const question = hasValues ? 'DELETE_CLOUD_DATA_CONFIRMATION' : 'DELETE_VARIABLE_CONFIRMATION'
  hooks.confirm(
    Blockly.Msg[question]!.replace('%1', `${uses}`).replace('%2', variable.getName()),
    confirmed => confirmed && remove(),
  )
}
