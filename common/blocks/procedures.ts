import { rowsOf } from './row'

const row = rowsOf('more')

/**
 * The student's own blocks. Words and arguments of the prototype, the call and the declaration come from each
 * block's mutation; their inputs are named by the argument ids in it.
 */
export const procedureRows = [
  { ...row('procedures_definition', 'hat', { input: 'custom_block' }), message: ['PROCEDURES_DEFINITION'] },
  { ...row('procedures_prototype', 'any'), message: [], shadow: true },
  { ...row('procedures_call', 'stack'), message: [] },
  {
    ...row('argument_reporter_string_number', 'any', { field: 'VALUE', kind: 'label' }),
    message: ['%1'],
  },
  { ...row('argument_reporter_boolean', 'boolean', { field: 'VALUE', kind: 'label' }), message: ['%1'] },

  // These three live in the dialog that makes a block.
  { ...row('procedures_declaration', 'stack'), message: [], shadow: true },
  {
    ...row('argument_editor_string_number', 'any', { field: 'TEXT', kind: 'part' }),
    message: ['%1'],
    shadow: true,
  },
  {
    ...row('argument_editor_boolean', 'boolean', { field: 'TEXT', kind: 'part' }),
    message: ['%1'],
    shadow: true,
  },
] as const
