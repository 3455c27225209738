/*
 * Builds the rows for blocks that consist of a single editable field. One helper fills in what the
 * rows share, so an entry states just its opcode, shape and field.
 */
import type { FieldArg } from './row'

/**
 * The `const` type parameters keep literal types: `min: 0` stays `0` instead of widening to
 * `number`, so the type of `valueRows` still tells each row's exact field.
 */
function value<const O extends string, const F extends FieldArg>(
  opcode: O,
  shape: 'number' | 'text',
  field: F,
) {
  return { opcode, category: 'textField', shape, shadow: true, message: ['%1'], args: [field] } as const
}

/** Shadows that hold a typed or picked value. */
export const valueRows = [
  value('math_number', 'number', { field: 'NUM', kind: 'number' }),
  value('math_positive_number', 'number', { field: 'NUM', kind: 'number', min: 0 }),
  value('math_whole_number', 'number', { field: 'NUM', kind: 'number', min: 0, whole: true }),
  value('math_integer', 'number', { field: 'NUM', kind: 'number', whole: true }),
  value('math_angle', 'number', { field: 'NUM', kind: 'angle', value: '90' }),
  value('math_note', 'number', { field: 'NUM', kind: 'note', value: '60' }),
  value('note', 'number', { field: 'NOTE', kind: 'note', value: '60' }),
  value('text', 'text', { field: 'TEXT', kind: 'text' }),
  value('colour_picker', 'text', { field: 'COLOUR', kind: 'colour', value: '#ff0000' }),
  value('matrix', 'text', { field: 'MATRIX', kind: 'matrix', value: '0101010101100010101000100' }),
] as const
