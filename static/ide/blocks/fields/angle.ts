import { FieldAngle } from '@blockly/field-angle'
import * as Blockly from 'blockly/core'
import { composes } from '#common/ui/typing'
import { keepTyping } from './drop-down'
import { holdToNumbers, isNumberInTheMaking } from './numeric'
import { registerField } from './register'
import { tellOldValue } from './text'

/** A direction of the stage: 0 is right, 90 is up. Typed and stored numbers stay as they are; the dial snaps. */
export class FieldDirection extends FieldAngle {
  private dialling = false

  constructor(config: { value?: string } = {}) {
    super(Blockly.Field.SKIP_SETUP)
    this.configure_({ min: 0, max: 360, precision: 0 })
    this.setValue(config.value ?? '')
  }

  protected override widgetCreate_() {
    const input = super.widgetCreate_() as HTMLInputElement
    holdToNumbers(input, text => isNumberInTheMaking(text, {}))
    return input
  }

  protected override showEditor_(event?: Event) {
    super.showEditor_(event)
    keepTyping(this.htmlInput_)
  }

  protected override onHtmlInputKeyDown_(event: KeyboardEvent) {
    // The arrows move within the text.
    if (composes(event) || event.key.startsWith('Arrow')) return
    const typed = this.value_
    super.onHtmlInputKeyDown_(event)
    if (event.key === 'Escape') tellOldValue(this, typed)
  }

  protected override onMouseMove_(event: PointerEvent) {
    if (!event.buttons) return
    this.dialling = true
    super.onMouseMove_(event)
    this.dialling = false
  }

  protected override doClassValidation_(value?: unknown): number | null {
    if (value === undefined || value === null) return null
    if (this.dialling) return (Math.round(Number(value) / 15) * 15) % 360
    const text = String(value).trim()
    if (this.isBeingEdited_ && !isNumberInTheMaking(text, {})) return null
    // The value is kept as text, as in the other number fields, so that an empty one stays empty.
    return text as unknown as number
  }
}

Blockly.Css.register(`
.blocklyAngleCircle {
  fill: #eaf4ff;
  stroke: #b5d8fb;
}
.blocklyAngleMarks {
  stroke: #8dbbe8;
  pointer-events: none;
}
.blocklyAngleGauge {
  fill: #0089ff;
  fill-opacity: .25;
}
.blocklyAngleLine {
  stroke: #0089ff;
  stroke-width: 3;
}
`)

export const directionField = registerField(
  'field_direction',
  (config: { value?: string }) => new FieldDirection(config),
)
