import * as Blockly from 'blockly/core'
import { colourDropDown } from './drop-down'
import { registerField } from './register'

export type MenuEntry = [text: string, value: string]

interface MenuConfig {
  entries: () => MenuEntry[]
  /** Values that it offers at other times, with their texts. */
  otherEntries: MenuEntry[]
  /** Another sprite gives it other entries. */
  changesWithTarget: boolean
}

/**
 * A menu that keeps a value it doesn't list, such as the name of a deleted sprite, and shows it as it is. Its entries
 * are asked for anew each time it opens.
 */
export class FieldMenu extends Blockly.FieldDropdown {
  readonly changesWithTarget: boolean
  entriesOf: () => MenuEntry[]
  private readonly otherEntries: MenuEntry[]

  constructor({ entries, otherEntries, changesWithTarget }: MenuConfig) {
    super(Blockly.Field.SKIP_SETUP)
    this.entriesOf = entries
    this.otherEntries = otherEntries
    this.changesWithTarget = changesWithTarget
    this.menuGenerator_ = () => this.entriesOf()
    this.chooseFirst()
  }

  /** As a new block has it. */
  chooseFirst() {
    this.setValue(String(this.getOptions(false)[0]?.[1] ?? ''))
  }

  isListed() {
    return this.getOptions(false).some(option => option[1] === this.value_)
  }

  protected override showEditor_(event?: MouseEvent) {
    super.showEditor_(event)
    colourDropDown(this as Blockly.Field)
  }

  protected override doClassValidation_(value?: string) {
    return value === undefined || value === null ? null : String(value)
  }

  protected override getText_(): string | null {
    const entry = [...this.getOptions(true), ...this.otherEntries].find(option => option[1] === this.value_)
    return entry ? String(entry[0]) : this.value_
  }
}

export const menuField = registerField('field_menu', (config: MenuConfig) => new FieldMenu(config))
