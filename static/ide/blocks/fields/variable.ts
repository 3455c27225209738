import * as Blockly from 'blockly/core'
import type { VariableKind } from '#common/blocks/row'
import { constants } from '../constants'
import type { BlockHooks } from '../hooks'
import { ProjectVariable } from '../variable-map'
import { createVariable, deleteVariable, renameVariable } from '../variable-questions'
import { colourDropDown } from './drop-down'
import { registerField } from './register'

interface VariableConfig {
  kind: VariableKind
  /** Only those of which each student has a value of their own. */
  ownValues?: boolean
  hooks: BlockHooks
}

const isList = (kind: VariableKind) => kind === 'list' || kind === 'cloud_list'

/** Chooses among the variables, lists or messages of one kind. */
export class FieldVariableMenu extends Blockly.FieldVariable {
  constructor(protected readonly config: VariableConfig) {
    super(Blockly.Field.SKIP_SETUP)
    this.configure_({ variableTypes: [config.kind], defaultType: config.kind })
    this.menuGenerator_ = () => this.entries()
    if (config.kind === 'broadcast_msg')
      this.defaultVariableName = Blockly.Msg.DEFAULT_BROADCAST_MESSAGE_NAME!
  }

  private variables() {
    const { kind, ownValues } = this.config
    return this.getSourceBlock()!
      .workspace.getVariableMap()
      .getVariablesOfType(kind)
      .filter(variable => !ownValues || (variable instanceof ProjectVariable && variable.isLocal))
  }

  /** Scripts that are shown anew bring new objects for the same variables, and the palette's blocks may stay. */
  override getVariable() {
    const known = super.getVariable()
    const variables = known && this.getSourceBlock()?.workspace.getVariableMap()
    return variables?.getVariableById(known!.getId()) ?? known
  }

  override getText() {
    return this.getVariable()?.getName() ?? ''
  }

  /** A new block shows the first variable that there is. */
  override initModel() {
    const [first] = this.getVariable() ? [] : this.variables()
    if (first) this.doValueUpdate_(first.getId())
    else super.initModel()
  }

  override fromXml(element: Element) {
    if (!element.getAttribute('variabletype')) element.setAttribute('variabletype', this.config.kind)
    super.fromXml(element)
  }

  override loadState(state: object) {
    super.loadState({ type: this.config.kind, ...state })
  }

  protected override showEditor_(event?: MouseEvent) {
    super.showEditor_(event)
    colourDropDown(this as Blockly.Field)
  }

  private entries(): [string, string][] {
    const { kind } = this.config
    const chosen = this.getVariable()
    const variables = this.variables().sort(Blockly.Variables.compareByName)
    // The first message exists only in the palette until its block is used.
    if (chosen && !variables.includes(chosen)) variables.unshift(chosen)
    const entries = variables.map((variable): [string, string] => [variable.getName(), variable.getId()])
    if (kind === 'broadcast_msg')
      return [...entries, [Blockly.Msg.NEW_BROADCAST_MESSAGE!, constants.NEW_BROADCAST_MESSAGE_ID]]
    const [rename, remove] = isList(kind)
      ? ['RENAME_LIST', 'DELETE_LIST']
      : ['RENAME_VARIABLE', 'DELETE_VARIABLE']
    return [
      ...entries,
      [Blockly.Msg[rename]!, constants.RENAME_VARIABLE_ID],
      [Blockly.Msg[remove]!.replace('%1', this.getText()), constants.DELETE_VARIABLE_ID],
    ]
  }

  /** Where the variables live, also for a block of the palette. */
  private workspace() {
    const { workspace } = this.getSourceBlock()!
    return (workspace as Blockly.WorkspaceSvg).targetWorkspace ?? workspace
  }

  /** How to mark the sprites that use this message, where the page does that. */
  get markTargets(): ((kind: 'SHOW_SENDERS' | 'SHOW_RECEIVERS' | 'CLEAR') => void) | undefined {
    const { hooks } = this.config
    if (!hooks.forBroadcastTarget) return undefined
    return kind => hooks.forBroadcastTarget!(kind, this.getValue() ?? '')
  }

  renameVariable() {
    const variable = this.getVariable()
    if (variable) renameVariable(this.config.hooks, this.workspace(), variable)
  }

  deleteVariable() {
    const variable = this.getVariable()
    if (variable) deleteVariable(this.config.hooks, this.workspace(), variable)
  }

  protected override onItemSelected_(menu: Blockly.Menu, item: Blockly.MenuItem) {
    const { hooks, kind } = this.config
    if (!this.getSourceBlock() || this.getSourceBlock()!.isDeadOrDying()) return
    if (item.getValue() === constants.NEW_BROADCAST_MESSAGE_ID)
      createVariable(hooks, this.workspace(), kind, created => this.setValue(created.getId()))
    else if (item.getValue() === constants.RENAME_VARIABLE_ID) this.renameVariable()
    else if (item.getValue() === constants.DELETE_VARIABLE_ID) this.deleteVariable()
    else super.onItemSelected_(menu, item)
  }
}

/** The name of a variable as the words of its reporter. */
export class FieldVariableLabel extends FieldVariableMenu {
  override EDITABLE = false

  /** A click runs the reporter, as any other. */
  override isClickable() {
    return false
  }

  override shouldAddBorderRect_() {
    return false
  }

  protected override createSVGArrow_() {}
}

export const variableField = registerField(
  'field_variable_menu',
  (config: VariableConfig) => new FieldVariableMenu(config),
)
export const variableLabel = registerField(
  'field_variable_label',
  (config: VariableConfig) => new FieldVariableLabel(config),
)
