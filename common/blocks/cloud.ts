/*
 * Describes the blocks for cloud variables and cloud lists as plain rows, which table.ts spreads
 * into its table. Each block starts with the shared picture, so the picture is the first
 * placeholder and fields and inputs come after it. The two menus at the end sit in the index
 * inputs of list rows, which name them by opcode. The array is `as const`, so that table.ts can
 * draw opcode and argument types from the literals.
 */
import { dropdown, input, menuOf, number, options, rowsOf, text, variable } from './row'

const row = rowsOf('data')
const listRow = rowsOf('data_lists')
const menu = menuOf('textField')

/**
 * table.ts leaves pictures out when it counts fields, so data_variable_cloud still has
 * CLOUD_VARIABLE as its value field.
 */
const cloud = { image: 'extensions/cloud-block-icon.svg' } as const
const named = variable('CLOUD_VARIABLE', 'cloud_variable')
const list = variable('CLOUD_LIST', 'cloud_list')
/**
 * Insert, replace and read offer "random" beside the number; delete takes the menu with "all"
 * instead.
 */
const place = input('INDEX', 'data_listindexrandom_cloud', 1)
/**
 * Takes a typed whole number from 1 up or an option: index('all') lists 1, last and all, the
 * latter two with the message ids DATA_INDEX_LAST and DATA_INDEX_ALL.
 */
const index = (other: 'all' | 'random') =>
  ({
    field: 'INDEX',
    kind: 'number dropdown',
    value: '1',
    min: 1,
    whole: true,
    options: [{ text: '1', value: '1' }, ...options('DATA_INDEX', 'last', other)],
  }) as const

/**
 * The ranking list spreads `named` to add ownValues, which leaves the shared object as it is for
 * the other rows. Its order is stored as the text "true" or "false", not as a boolean.
 */
export const cloudRows = [
  {
    ...row('data_variable_cloud', 'text', cloud, {
      field: 'CLOUD_VARIABLE',
      kind: 'label',
      variable: 'cloud_variable',
    }),
    message: ['%1 %2'],
    monitor: { variableIn: 'CLOUD_VARIABLE' },
  },
  row('data_setvariableto_cloud', 'stack', cloud, named, text('VALUE', 0)),
  row('data_changevariableby_cloud', 'stack', cloud, named, number('VALUE', 1)),
  row('data_showvariable_cloud', 'stack', cloud, named),
  row('data_hidevariable_cloud', 'stack', cloud, named),
  {
    ...row(
      'data_show_ranking_list',
      'stack',
      cloud,
      { ...named, ownValues: true },
      dropdown('TYPE', [
        { text: 'DATA_DECREMENT', value: 'false' },
        { text: 'DATA_ASCENDING', value: 'true' },
      ]),
    ),
    message: ['DATA_SHOWRANKINGLIST_CLOUD'],
  },
  { ...row('data_hide_ranking_list', 'stack', cloud), message: ['DATA_HIDERANKINGLIST_CLOUD'] },
  {
    ...listRow('data_online_count', 'text', cloud),
    message: ['ONLINE_COUNT_CLOUD'],
    monitor: { id: 'data_online_count', perSprite: false },
  },

  {
    ...listRow('data_listcontents_cloud', 'text', cloud, {
      field: 'CLOUD_LIST',
      kind: 'label',
      variable: 'cloud_list',
    }),
    message: ['%1 %2'],
    monitor: { variableIn: 'CLOUD_LIST' },
  },
  listRow('data_addtolist_cloud', 'stack', cloud, text('ITEM', 'DATA_ITEM'), list),
  listRow('data_deleteoflist_cloud', 'stack', cloud, input('INDEX', 'data_listindexall_cloud', 1), list),
  listRow('data_deletealloflist_cloud', 'stack', cloud, list),
  listRow('data_insertatlist_cloud', 'stack', cloud, text('ITEM', 'DATA_ITEM'), place, list),
  listRow('data_replaceitemoflist_cloud', 'stack', cloud, place, list, text('ITEM', 'DATA_ITEM')),
  listRow('data_itemoflist_cloud', 'any', cloud, place, list),
  listRow('data_itemnumoflist_cloud', 'any', cloud, text('ITEM', 'DATA_ITEM'), list),
  listRow('data_lengthoflist_cloud', 'number', cloud, list),
  listRow('data_listcontainsitem_cloud', 'boolean', cloud, list, text('ITEM', 'DATA_ITEM')),
  listRow('data_showlist_cloud', 'stack', cloud, list),
  listRow('data_hidelist_cloud', 'stack', cloud, list),
  { ...listRow('data_ranking_list_showing', 'boolean', cloud), message: ['RANKING_LIST_SHOWING_CLOUD'] },

  menu('data_listindexall_cloud', index('all')),
  menu('data_listindexrandom_cloud', index('random')),
] as const
