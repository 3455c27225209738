import * as Blockly from 'blockly/core'
import { composes } from '#common/ui/typing'
import { registerField } from './register'

/** Escape has brought the old value back: whoever heard of the typed one must hear of that, too. */
export function tellOldValue(field: Blockly.Field, typed: unknown) {
  const block = field.getSourceBlock()
  const value = field.getValue()
  if (block && value !== typed)
    Blockly.Events.fire(new Blockly.Events.BlockFieldIntermediateChange(block, field.name, typed, value))
}

/** Room for the ring around an open field. */
const margin = 6

/** A text to type in. */
export class FieldText extends Blockly.FieldTextInput {
  /** A long text scrolls in its field: one that left the blocks area would push the page aside. */
  protected override resizeEditor_() {
    super.resizeEditor_()
    void Blockly.renderManagement.finishQueuedRenders().then(() => {
      const area = (this.getSourceBlock() as Blockly.BlockSvg | null)?.workspace.getInjectionDiv()
      const field = Blockly.WidgetDiv.getDiv()
      if (!area || !field || !this.isBeingEdited_) return
      const room = area.getBoundingClientRect().right - field.getBoundingClientRect().left - margin
      // Of a field that had the width of its text meanwhile, the browser would show the beginning.
      field.style.maxWidth = `${Math.max(0, room)}px`
    })
  }

  protected override widgetDispose_() {
    super.widgetDispose_()
    Blockly.WidgetDiv.getDiv()!.style.maxWidth = ''
  }

  protected override onHtmlInputKeyDown_(event: KeyboardEvent) {
    if (composes(event)) return
    const typed = this.value_
    super.onHtmlInputKeyDown_(event)
    if (event.key === 'Escape') tellOldValue(this, typed)
  }
}

export const textField = registerField('field_text', ({ text }: { text: string }) => new FieldText(text))
