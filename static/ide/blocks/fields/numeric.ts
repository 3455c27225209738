import * as Blockly from 'blockly/core'
import { plainNumber } from '#common/ui/typing'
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

/** Lets only what it accepts into a text box. */
export function holdToNumbers(input: HTMLInputElement, accepts: (text: string) => boolean) {
  const selected = () => {
    const start = input.selectionStart ?? input.value.length
    return { start, end: input.selectionEnd ?? start }
  }
  const put = (text: string, start: number, end: number) => {
    input.setRangeText(text, start, end, 'end')
    input.dispatchEvent(new Event('input'))
  }
  input.addEventListener('beforeinput', event => {
    // What an input method writes cannot be held back.
    if (event.data === null || event.isComposing) return
    const { start, end } = selected()
    const text = plainNumber(event.data)
    // A text is often copied with the blank or the line end behind it.
    const typed = event.inputType === 'insertFromPaste' ? text.trim() : text
    const isAccepted = accepts(input.value.slice(0, start) + typed + input.value.slice(end))
    if (isAccepted && typed === event.data) return
    event.preventDefault()
    if (isAccepted) put(typed, start, end)
  })
  let before = ''
  let after = ''
  input.addEventListener('compositionstart', () => {
    const { start, end } = selected()
    before = input.value.slice(0, start)
    after = input.value.slice(end)
  })
  input.addEventListener('compositionend', () => {
    const end = input.value.length - after.length
    let typed = ''
    for (const character of plainNumber(input.value.slice(before.length, end)))
      if (accepts(before + typed + character + after)) typed += character
    put(typed, before.length, end)
  })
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
    holdToNumbers(input, text => this.accepts(text))
    return input
  }

  protected override widgetDispose_() {
    // Whoever presses elsewhere has not ended what the input method writes.
    this.htmlInput_?.blur()
    super.widgetDispose_()
  }
}

export const numericField = registerField(
  'field_numeric',
  (config: NumericConfig) => new FieldNumeric(config),
)
