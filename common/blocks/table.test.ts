/*
 * Checks the block table against itself: unique opcodes, existing shadows, the lookups by field
 * and by opcode, and the types of the names.
 */
import { expect, test } from 'vitest'
import { type ArgumentName, blockRow, blockRows, type Opcode, valueFieldOf, variableKindOf } from './table'

test('every opcode stands once, and every shadow that a row names exists', () => {
  const opcodes = blockRows.map(row => row.opcode)
  // indexOf finds the first place of an opcode, so only repeats are left, and a failure shows them
  // by name.
  expect(opcodes.filter((opcode, index) => opcodes.indexOf(opcode) !== index)).toEqual([])
  // Arguments that aren't inputs give false and inputs without a shadow undefined; the loop passes
  // over both.
  const shadows = blockRows.flatMap(row => row.args.map(arg => 'input' in arg && arg.shadow))
  for (const shadow of shadows) if (shadow) expect(blockRow(shadow)?.shadow, shadow).toBe(true)
})

test('fields and shadows say what they hold', () => {
  expect(
    ['VARIABLE', 'LIST', 'BROADCAST_OPTION', 'CLOUD_VARIABLE', 'CLOUD_LIST', 'NUM'].map(variableKindOf),
  ).toEqual(['', 'list', 'broadcast_msg', 'cloud_variable', 'cloud_list', undefined])
  // data_listcontents is no shadow, but its only field is a label, which counts as well.
  const holders = ['math_angle', 'colour_picker', 'event_broadcast_menu', 'data_listcontents', 'note']
  expect(holders.map(valueFieldOf)).toEqual(['NUM', 'COLOUR', 'BROADCAST_OPTION', 'LIST', 'NOTE'])
  expect(['motion_movesteps', 'looks_gotofrontback', 'pen_clear'].map(valueFieldOf)).toEqual(
    Array(3).fill(undefined),
  )
})

// The type checker does the work here: a ts-expect-error with no error below it is an error
// itself.
test('a misspelt name does not compile', () => {
  const opcode: Opcode = 'motion_gotoxy'
  const name: ArgumentName<'motion_gotoxy'> = 'Y'
  // @ts-expect-error
  const wrongOpcode: Opcode = 'motion_gotoyx'
  // @ts-expect-error
  const wrongName: ArgumentName<'motion_gotoxy'> = 'STEPS'
  expect([opcode, name, wrongOpcode, wrongName]).toHaveLength(4)
})
