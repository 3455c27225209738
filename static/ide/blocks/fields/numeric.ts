import * as Blockly from 'blockly/core'
import { registerField } from './register'
import { FieldText } from './text'

export interface NumericConfig extends Blockly.FieldTextInputConfig {
  value?: string
  /** Below 0 is possible unless this is 0. */
  min?: number
  whole?: boolean
}

/** What a child may type on the way to a number: "-", "3." and "1e" are steps to one. */
export function isNumberInTheMaking(
  text: string,
  { min, whole }: Pick<NumericConfig, 'min' | 'whole'>,
): boolean {
  const sign = min !== undefined && min >= 0 ? '' : '-?'
  return new RegExp(whole ? `^${sign}\\d*$` : `^${sign}\\d*\\.?\\d*(e[-+]?\\d*)?$`, 'i').test(text)
}

/**
 * A number that is kept as it was written: an empty one stays empty, and "1.50" or a text from an old project comes
 * back unchanged. Only typing is held to numbers.
 */
export class FieldNumeric extends FieldText {
  constructor(protected readonly config: NumericConfig = {}) {
    super(Blockly.Field.SKIP_SETUP)
    this.configure_(config)
    this.setValue(config.value ?? '')
  }

  /** Refuses characters that lead to no number. */
  protected accepts(text: string): boolean {
    return isNumberInTheMaking(text, this.config)
  }

  protected override widgetCreate_() {
    const input = super.widgetCreate_() as HTMLInputElement
    input.inputMode = this.config.whole ? 'numeric' : 'decimal'
    input.addEventListener('beforeinput', event => {
      if (event.data === null) return
      const start = input.selectionStart ?? input.value.length
      const end = input.selectionEnd ?? start
      if (!this.accepts(input.value.slice(0, start) + event.data + input.value.slice(end)))
        event.preventDefault()
    })
    return input
  }
}

export const numericField = registerField(
  'field_numeric',
  (config: NumericConfig) => new FieldNumeric(config),
)
