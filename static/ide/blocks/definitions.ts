/*
 * Turns rows that describe blocks into definitions for the block library. defineBlocks stores an
 * init for each row; only when a block is made does that init build its JSON through blockJson,
 * which has argJson and fieldJson translate the arguments, and pass it to jsonInit. Texts and
 * menus therefore follow the state at that moment, and the context has to stay usable as long as
 * the definitions are. The imports without names run for their effect alone: the field types named
 * in the JSON must be registered before the first block is made.
 */
import * as Blockly from 'blockly/core'
import type { Arg, BlockRow, FieldArg } from '#common/blocks/row'
import { takeInBlocksBelow } from './around'
import { behaviours } from './behaviours'
import './fields/angle'
import './fields/colour'
import './fields/matrix'
import './fields/menu'
import './fields/note'
import './fields/number-menu'
import './fields/numeric'
import './fields/text'
import './fields/variable'
import '@blockly/field-slider'
import type { BlockHooks } from './hooks'
import { messageText } from './messages'
import { menuEntries, optionEntries, type ProjectMenus } from './project-menus'
import { styleOfColours } from './renderer'
import { menuStyle } from './theme'

export interface DefinitionContext {
  hooks: BlockHooks
  media: string
  menus?: ProjectMenus
}

function fieldJson(arg: FieldArg, { hooks, menus }: DefinitionContext): object {
  const { field: name, kind, value, min, max, whole } = arg
  switch (kind) {
    case 'dropdown':
      return {
        type: 'field_menu',
        name,
        // A function, so that the entries are worked out on each call, with what the project holds
        // then. The number dropdown below gets a finished list instead, as it is when the block is
        // made.
        entries: () => menuEntries(arg, menus),
        otherEntries: optionEntries(arg.options),
        changesWithTarget: !!arg.list || !!arg.options?.some(({ on }) => on),
      }
    case 'variable':
      return { type: 'field_variable_menu', name, kind: arg.variable, ownValues: arg.ownValues, hooks }
    case 'label':
      return arg.variable === undefined
        ? { type: 'field_label_serializable', name, text: value ?? '' }
        : { type: 'field_variable_label', name, kind: arg.variable, hooks }
    case 'number':
      return { type: 'field_numeric', name, value, min, whole }
    case 'number dropdown':
      return { type: 'field_number_menu', name, value, min, whole, entries: menuEntries(arg, menus) }
    case 'slider':
      return { type: 'field_slider', name, value, min, max }
    case 'angle':
      return { type: 'field_direction', name, value }
    case 'colour':
      return { type: 'field_colour_slider', name, value }
    case 'matrix':
      return { type: 'field_matrix', name, value }
    case 'note':
      return { type: 'field_note', name, value }
    case 'text':
      return { type: 'field_text', name, text: value ?? '' }
    case 'part':
      return { type: 'field_part', name }
  }
}

function argJson(arg: Arg, context: DefinitionContext): object {
  if ('input' in arg) return { type: 'input_value', name: arg.input, check: arg.check }
  if ('stack' in arg) return { type: 'input_statement', name: arg.stack }
  if ('field' in arg) return fieldJson(arg, context)
  // What has none of the three keys above is a picture, square and 40 wide unless the row gives a
  // size.
  const size = arg.size ?? 40
  return { type: 'field_image', src: context.media + arg.image, width: size, height: size }
}

/**
 * A missing key means no connection at that side, so nothing fits above a hat or below a cap. Null
 * means a connection that takes any type.
 */
const connections: Record<BlockRow['shape'], object> = {
  hat: { nextStatement: null },
  stack: { previousStatement: null, nextStatement: null },
  cap: { previousStatement: null },
  number: { output: 'Number' },
  text: { output: 'String' },
  any: { output: null },
  boolean: { output: 'Boolean' },
}

/** Dark enough that blocks of one colour stay apart. */
const borderOf = (colour: string) => Blockly.utils.colour.blend('#000000', colour, 0.3) ?? colour

/** The row in the form of the block library, with the texts of the current locale. */
export function blockJson(row: BlockRow, context: DefinitionContext): object {
  const json: Record<string, unknown> = {
    type: row.opcode,
    inputsInline: true,
    style: row.colour
      ? styleOfColours({ primary: row.colour, secondary: row.colour, tertiary: borderOf(row.colour) })
      : row.shadow && row.category !== 'textField' && row.shape !== 'stack'
        ? menuStyle(row.category)
        : row.category,
    ...connections[row.shape],
  }
  // Rows hold one flat list of arguments, but the library numbers the placeholders of each message
  // from %1. With two placeholders in the first line and one in the second, args0 gets arguments 0
  // and 1, args1 gets argument 2.
  let next = 0
  row.message.forEach((id, line) => {
    const message = messageText(id)
    const count = message.match(/%\d/g)?.length ?? 0
    // The start is read before next is raised, so the slice covers just this line's arguments.
    const args = row.args.slice(next, (next += count))
    json[`message${line}`] = message
    json[`args${line}`] = args.map(arg => argJson(arg, context))
    // A picture alone in its line closes a loop, at the right.
    if (line > 0 && args.length === 1 && 'image' in args[0]!) json[`implicitAlign${line}`] = 'RIGHT'
  })
  return json
}

/** Makes the blocks known to the library; a later row takes the place of an earlier one with its opcode. */
export function defineBlocks(rows: readonly BlockRow[], context: DefinitionContext) {
  for (const row of rows)
    Blockly.Blocks[row.opcode] = {
      ...behaviours[row.opcode],
      init(this: Blockly.BlockSvg) {
        this.jsonInit(blockJson(row, context))
        if (row.shape === 'hat') this.hat = 'cap'
        else if (row.args.some(arg => 'stack' in arg)) takeInBlocksBelow(this)
        // The init of the behaviour came in with the spread too, but the init here replaces it and
        // so has to call it, after jsonInit has made the inputs and fields.
        behaviours[row.opcode]?.init?.call(this)
      },
    }
}
