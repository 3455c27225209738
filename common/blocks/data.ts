/*
 * Describes the blocks for a program's variables and lists, the counterparts of those in cloud.ts
 * but without the picture. Shared arguments keep the field names alike from row to row, and
 * table.ts reads the kind of variable off those names.
 */
import { input, number, rowsOf, text, variable } from './row'

const row = rowsOf('data')
const listRow = rowsOf('data_lists')

/**
 * table.ts keeps one kind for each field name, and a later row overwrites an earlier one, so
 * VARIABLE must have the same kind wherever it stands.
 */
const named = variable('VARIABLE', '')
const list = variable('LIST', 'list')
/**
 * The shadow starts with the text "1", since `input` turns numbers into text.
 */
const index = input('INDEX', 'math_integer', 1)

export const dataRows = [
  {
    ...row('data_variable', 'text', { field: 'VARIABLE', kind: 'label', variable: '' }),
    message: ['%1'],
    monitor: { variableIn: 'VARIABLE' },
  },
  row('data_setvariableto', 'stack', named, text('VALUE', 0)),
  row('data_changevariableby', 'stack', named, number('VALUE', 1)),
  row('data_showvariable', 'stack', named),
  row('data_hidevariable', 'stack', named),

  {
    ...listRow('data_listcontents', 'text', { field: 'LIST', kind: 'label', variable: 'list' }),
    message: ['%1'],
    monitor: { variableIn: 'LIST' },
  },
  listRow('data_addtolist', 'stack', text('ITEM', 'DATA_ITEM'), list),
  listRow('data_deleteoflist', 'stack', index, list),
  listRow('data_deletealloflist', 'stack', list),
  listRow('data_insertatlist', 'stack', text('ITEM', 'DATA_ITEM'), index, list),
  listRow('data_replaceitemoflist', 'stack', index, list, text('ITEM', 'DATA_ITEM')),
  listRow('data_itemoflist', 'text', index, list),
  listRow('data_itemnumoflist', 'number', text('ITEM', 'DATA_ITEM'), list),
  listRow('data_lengthoflist', 'number', list),
  listRow('data_listcontainsitem', 'boolean', list, text('ITEM', 'DATA_ITEM')),
  listRow('data_showlist', 'stack', list),
  listRow('data_hidelist', 'stack', list),
] as const
