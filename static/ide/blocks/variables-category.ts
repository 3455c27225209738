/*
 * Builds the palette entries for variables and lists as Blockly XML and hands them back as
 * elements. Each kind of variable is described by one record in the tables, which names its
 * button, its reporter and its other blocks. groupXml turns such a record and the workspace's
 * present variables into text; variablesCategory joins these texts and parses them. The result is
 * a snapshot, so a variable that is made later, even through one of the buttons, shows up only
 * when the category is built again.
 */
import * as Blockly from 'blockly/core'
import type { VariableKind } from '#common/blocks/row'
import { blockRow, type Opcode } from '#common/blocks/table'
import type { BlockHooks } from './hooks'
import { blockXml, type PaletteBlock, separator } from './palette-xml'
import { ProjectVariable } from './variable-map'
import { createVariable } from './variable-questions'

interface Group {
  /**
   * Serves both as the type that is looked up in the variable map and as the mark by which a
   * block's variable field is found.
   */
  kind: VariableKind
  /** Message id of the button above the blocks, which is also the name of what it does. */
  button: string
  /**
   * Stands in the palette once for every variable of the kind, whereas the blocks below stand
   * there once in all.
   */
  reporter: Opcode
  /** They appear with the first variable of their kind. */
  blocks: Opcode[]
  /** They appear with the first one that each student has a value of. */
  rankingBlocks?: Opcode[]
  /** Reporters that every project has. */
  always?: PaletteBlock[]
}

/**
 * The order of the groups, and of the opcodes in each, is the order in the palette.
 */
const groups: Group[] = [
  {
    kind: '',
    button: 'NEW_VARIABLE',
    reporter: 'data_variable',
    blocks: ['data_setvariableto', 'data_changevariableby', 'data_showvariable', 'data_hidevariable'],
  },
  {
    kind: 'list',
    button: 'NEW_LIST',
    reporter: 'data_listcontents',
    blocks: [
      'data_addtolist',
      'data_deleteoflist',
      'data_deletealloflist',
      'data_insertatlist',
      'data_replaceitemoflist',
      'data_itemoflist',
      'data_itemnumoflist',
      'data_lengthoflist',
      'data_listcontainsitem',
      'data_showlist',
      'data_hidelist',
    ],
  },
]

const cloudGroups: Group[] = [
  {
    kind: 'cloud_variable',
    button: 'NEW_CLOUD_VARIABLE',
    reporter: 'data_variable_cloud',
    blocks: [
      'data_setvariableto_cloud',
      'data_changevariableby_cloud',
      'data_showvariable_cloud',
      'data_hidevariable_cloud',
    ],
    rankingBlocks: ['data_show_ranking_list', 'data_hide_ranking_list', 'data_ranking_list_showing'],
    always: [{ type: 'data_online_count', id: 'data_online_count' }],
  },
  {
    kind: 'cloud_list',
    button: 'NEW_CLOUD_LIST',
    reporter: 'data_listcontents_cloud',
    blocks: [
      'data_addtolist_cloud',
      'data_deleteoflist_cloud',
      'data_deletealloflist_cloud',
      'data_insertatlist_cloud',
      'data_replaceitemoflist_cloud',
      'data_itemoflist_cloud',
      'data_itemnumoflist_cloud',
      'data_lengthoflist_cloud',
      'data_listcontainsitem_cloud',
      'data_showlist_cloud',
      'data_hidelist_cloud',
    ],
  },
]

function groupXml(
  { kind, button, reporter, blocks, rankingBlocks = [], always = [] }: Group,
  workspace: Blockly.WorkspaceSvg,
): string {
  const variables = workspace.getVariableMap().getVariablesOfType(kind).sort(Blockly.Variables.compareByName)
  // The table of blocks tells which field names a variable of this kind, so no field name is
  // written here. A variable "score" with the id "v1" fills that field with the text "score", the
  // id "v1" and the kind; a block without such a field gets no fields.
  const withVariable = (type: Opcode, variable: (typeof variables)[number], id?: string) => {
    const field = blockRow(type).args.find(arg => 'field' in arg && arg.variable === kind)
    const value = { text: variable.getName(), id: variable.getId(), variabletype: kind }
    return blockXml({ type, id, fields: field && 'field' in field ? { [field.field]: value } : {} })
  }
  const [first] = variables
  // Comes from the sorted list like the first one, but may be another variable: with a shared "a"
  // and a local "b", the ordinary blocks name "a" and the ranking blocks "b". Without a local one
  // the ranking blocks are left out.
  const ranked = variables.find(variable => variable instanceof ProjectVariable && variable.isLocal)
  return [
    `<button text="%{BKY_${button}}" callbackKey="${button}" web-class="blockPaletteButton"></button>`,
    // A reporter's id is that of its monitor, which is the variable's.
    ...variables.map(variable => withVariable(reporter, variable, variable.getId())),
    separator,
    ...(first ? blocks.map(type => withVariable(type, first)) : []),
    ...(ranked ? rankingBlocks.map(type => withVariable(type, ranked)) : []),
    ...always.map(block => blockXml(block)),
    separator,
  ].join('')
}

/** The blocks of the project's variables and lists, and of the cloud's where a page has them. */
export function variablesCategory(
  hooks: BlockHooks,
  workspace: Blockly.WorkspaceSvg,
  withCloud: boolean,
): Element[] {
  const shown = withCloud ? [...groups, ...cloudGroups] : groups
  // The key is the one that groupXml writes as callbackKey, which is how a press finds its
  // callback. Registering a key again replaces its callback, so the category can be built any
  // number of times.
  for (const { kind, button } of shown)
    workspace.registerButtonCallback(button, () => createVariable(hooks, workspace, kind))
  const xml = shown.map(group => groupXml(group, workspace)).join('')
  return [...Blockly.utils.xml.textToDom(`<xml>${xml}</xml>`).children]
}
