/*
 * Combines a text box for numbers with a menu of words that stand for special values. The field
 * stores the entry's value but shows its word, so the two are translated whenever text goes into
 * the box or comes out of it. Typing passes the parent's filter for numbers, while a choice from
 * the menu is set directly.
 */
import * as Blockly from 'blockly/core'
import { colourDropDown, keepTyping } from './drop-down'
import type { MenuEntry } from './menu'
import { FieldNumeric, type NumericConfig } from './numeric'
import { registerField } from './register'

interface NumberMenuConfig extends NumericConfig {
  entries: MenuEntry[]
}

/** A typed number, or one of a few words from the menu under it. */
export class FieldNumberMenu extends FieldNumeric {
  /**
   * Only narrows the type: without "declare", a class field could overwrite what the parent's
   * constructor has stored.
   */
  declare protected readonly config: NumberMenuConfig

  private wordOf(value: unknown) {
    return this.config.entries.find(entry => entry[1] === value)?.[0]
  }

  protected override getText_() {
    // While the box is open the parent gives its text; otherwise the word comes before the bare
    // value.
    return super.getText_() ?? this.wordOf(this.value_) ?? this.value_
  }

  protected override getEditorText_(value: unknown) {
    return this.wordOf(value) ?? super.getEditorText_(value)
  }

  protected override getValueFromEditorText_(text: string) {
    // The reverse of getEditorText_: without it the word itself would be stored.
    return this.config.entries.find(([word]) => word === text)?.[1] ?? super.getValueFromEditorText_(text)
  }

  protected override widgetCreate_() {
    const input = super.widgetCreate_()
    // A word goes as a whole: half of one means nothing.
    const takeWord = () => {
      const word = this.wordOf(this.value_)
      if (word === input.value && word !== this.value_) input.select()
    }
    // Capturing puts this before the parent's filter, which then sees the whole word selected: a
    // typed 5 replaces it instead of being refused as part of a mixed text.
    input.addEventListener('beforeinput', takeWord, true)
    return input
  }

  protected override showEditor_(event?: Event) {
    // The menu takes the keyboard's focus back to the field when it closes.
    super.showEditor_(event, false, false)
    const menu = document.createElement('div')
    menu.className = 'blockNumberMenu'
    for (const [text, value] of this.config.entries) {
      const choice = document.createElement('button')
      choice.type = 'button'
      choice.textContent = text
      choice.addEventListener('pointerdown', pressed => {
        pressed.preventDefault()
        // Set while the box is still open, so that it shows the word as well.
        this.setEditorValue_(value)
        Blockly.WidgetDiv.hideIfOwner(this)
        Blockly.DropDownDiv.hideIfOwner(this)
      })
      menu.append(choice)
    }
    Blockly.DropDownDiv.getContentDiv().append(menu)
    colourDropDown(this as Blockly.Field)
    Blockly.DropDownDiv.showPositionedByField(this)
    keepTyping(this.htmlInput_)
  }
}

export const numberMenuField = registerField(
  'field_number_menu',
  (config: NumberMenuConfig) => new FieldNumberMenu(config),
)

// The buttons have no background, so the colour from colourDropDown shows behind the white words.
Blockly.Css.register(`
.blockNumberMenu {
  display: grid;
  min-width: 80px;
}
.blockNumberMenu button {
  padding: 6px 14px;
  border: 0;
  border-radius: 6px;
  background: none;
  color: #fff;
  font: bold 13px "PingFang SC", "Microsoft YaHei", "Noto Sans CJK SC", sans-serif;
  cursor: pointer;
}
.blockNumberMenu button:hover {
  background: rgba(0, 0, 0, .15);
}
`)
