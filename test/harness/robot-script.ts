import * as Blockly from 'blockly/core'

export type Content = string | number | ScriptBlock
/** A block: what names a field is its value, numbers and texts in inputs become shadows, lists are scripts. */
export interface ScriptBlock {
  type: string
  values: Record<string, Content | ScriptBlock[]>
}

/** What the robot does when it is switched on, and then again and again. */
export interface RobotProgram {
  start: ScriptBlock[]
  loop?: ScriptBlock[]
}

export const b = (type: string, values: ScriptBlock['values'] = {}): ScriptBlock => ({ type, values })

export const get = (VARIABLE: string) => b('data_variable', { VARIABLE })
export const set = (VARIABLE: string, VALUE: Content) => b('data_setvariableto', { VARIABLE, VALUE })
export const say = (value: Content) => b('rovik_bluetooth_send_str', { value })
export const compare = (OPERAND1: Content, OPERATOR: string, OPERAND2: Content) =>
  b('operator_compare', { OPERAND1, OPERATOR, OPERAND2 })

/** Puts the block into the workspace, with all that it holds. */
export function put(workspace: Blockly.Workspace, { type, values }: ScriptBlock): Blockly.Block {
  const block = workspace.newBlock(type)
  for (const [name, value] of Object.entries(values)) {
    const input = block.getInput(name)?.connection
    if (!input) {
      const known = workspace
        .getVariableMap()
        .getAllVariables()
        .find(variable => variable.getName() === value)
      block.setFieldValue(known ? known.getId() : String(value), name)
    } else if (Array.isArray(value)) {
      let end = input
      for (const item of value) {
        const next = put(workspace, item)
        end.connect(next.previousConnection!)
        end = next.nextConnection!
      }
    } else {
      const inner =
        typeof value === 'object'
          ? value
          : typeof value === 'number'
            ? b('math_number', { NUM: value })
            : b('text', { TEXT: value })
      input.connect(put(workspace, inner).outputConnection!)
    }
  }
  return block
}

/** A workspace with the robot's program, and these variables and lists. */
export function robotWorkspace(
  program: RobotProgram,
  variables: Record<string, '' | 'list' | 'cloud_variable' | 'cloud_list'>,
): Blockly.Workspace {
  const workspace = new Blockly.Workspace()
  // Nobody hears them, and they would take most of the time.
  Blockly.Events.disable()
  for (const [name, type] of Object.entries(variables)) workspace.getVariableMap().createVariable(name, type)
  put(workspace, b('rovik_start', { SUBSTACK: program.start, SUBSTACK2: program.loop ?? [] }))
  Blockly.Events.enable()
  return workspace
}
