import { ContinuousCategory } from '@blockly/continuous-toolbox'
import * as Blockly from 'blockly/core'

/** A category in the column at the left: a dot in its colour and its name. */
export class PaletteCategoryItem extends ContinuousCategory {
  constructor(
    definition: ConstructorParameters<typeof ContinuousCategory>[0],
    toolbox: Blockly.IToolbox,
    parent?: Blockly.ICollapsibleToolboxItem,
  ) {
    // The document's own id: screens ask for "motion" and "myBlocks".
    super(Object.assign(definition, { toolboxitemid: definition.id }), toolbox, parent)
  }

  override setSelected(selected: boolean) {
    this.rowDiv_?.classList.toggle('blocklyToolboxSelected', selected)
    if (this.htmlDiv_) Blockly.utils.aria.setState(this.htmlDiv_, Blockly.utils.aria.State.SELECTED, selected)
  }
}
