import * as Blockly from 'blockly/core'

/** A variable or message. A local one belongs to the sprite that is being edited. */
export class ProjectVariable extends Blockly.VariableModel {
  isLocal = false
}

/**
 * The variables of a workspace, known by their ids: "score" and "SCORE" are two variables, and two cloud variables may
 * even share a name.
 */
export class ProjectVariables extends Blockly.VariableMap {
  /** Undoing may bring them back. */
  private readonly deletedLocals = new Set<string>()

  override deleteVariable(variable: Blockly.IVariableModel<Blockly.IVariableState>) {
    if (variable instanceof ProjectVariable && variable.isLocal) this.deletedLocals.add(variable.getId())
    super.deleteVariable(variable)
  }

  override getVariable(name: string, type = '') {
    return this.getVariablesOfType(type).find(variable => variable.getName() === name) ?? null
  }

  override createVariable(name: string, type = '', id?: string) {
    const known = id ? this.getVariableById(id) : this.getVariable(name, type)
    if (known) return known
    const variable = new ProjectVariable(this.workspace, name, type, id)
    variable.isLocal = this.deletedLocals.delete(variable.getId())
    this.addVariable(variable)
    if (!this.potentialMap) Blockly.Events.fire(new Blockly.Events.VarCreate(variable))
    return variable
  }
}

Blockly.registry.register(
  Blockly.registry.Type.VARIABLE_MODEL,
  Blockly.registry.DEFAULT,
  ProjectVariable,
  true,
)
Blockly.registry.register(
  Blockly.registry.Type.VARIABLE_MAP,
  Blockly.registry.DEFAULT,
  ProjectVariables,
  true,
)
