/*
 * Turns rows that describe blocks into definitions of the block library. Each row becomes an
 * object under its opcode, whose `init` runs for every new block and builds the JSON from the row
 * again, argument by argument. Texts and menus are therefore looked up when a block is made, not
 * when it is defined. The context travels unchanged down to the fields, which take hooks, menus
 * and the base path of pictures from it.
 */
import * as Blockly from 'blockly/core'
import type { Arg, BlockRow, FieldArg } from '#common/blocks/row'
import { takeInBlocksBelow } from './around'
import { behaviours } from './behaviours'
import { directionField } from './fields/angle'
import { colourField } from './fields/colour'
import { matrixField } from './fields/matrix'
import { menuField } from './fields/menu'
import { noteField } from './fields/note'
import { numberMenuField } from './fields/number-menu'
import { numericField } from './fields/numeric'
import { textField } from './fields/text'
import { variableField, variableLabel } from './fields/variable'
import '@blockly/field-slider'
import { styleOfColours } from './block-look'
import { makeHat } from './hat'
import type { BlockHooks } from './hooks'
import { messageText } from './messages'
import { partField } from './procedures/declaration'
import { menuEntries, optionEntries, type ProjectMenus } from './project-menus'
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
      return menuField({
        name,
        // Passed as a function, which leaves the moment of the lookup to the field; the number
        // dropdown below gets a list that is computed while its block is made.
        entries: () => menuEntries(arg, menus),
        otherEntries: optionEntries(arg.options),
        changesWithTarget: !!arg.list || !!arg.options?.some(({ on }) => on),
      })
    case 'variable':
      return variableField({ name, kind: arg.variable!, ownValues: arg.ownValues, hooks })
    case 'label':
      return arg.variable === undefined
        ? { type: 'field_label_serializable', name, text: value ?? '' }
        : variableLabel({ name, kind: arg.variable, hooks })
    case 'number':
      return numericField({ name, value, min, whole })
    case 'number dropdown':
      return numberMenuField({ name, value, min, whole, entries: menuEntries(arg, menus) })
    case 'slider':
      return { type: 'field_slider', name, value, min, max }
    case 'angle':
      return directionField({ name, value })
    case 'colour':
      return colourField({ name, value })
    case 'matrix':
      return matrixField({ name, value })
    case 'note':
      return noteField({ name, value })
    case 'text':
      return textField({ name, text: value ?? '' })
    case 'part':
      return partField({ name })
  }
}

function argJson(arg: Arg, context: DefinitionContext): object {
  // The key that an argument has tells its kind; one with none of these three is a picture, square
  // and 40 wide unless it has a size.
  if ('input' in arg) return { type: 'input_value', name: arg.input, check: arg.check }
  if ('stack' in arg) return { type: 'input_statement', name: arg.stack }
  if ('field' in arg) return fieldJson(arg, context)
  const size = arg.size ?? 40
  return { type: 'field_image', src: context.media + arg.image, width: size, height: size }
}

/**
 * `null` accepts a connection of any type, while a key that is absent means no connection at all:
 * a cap has none below it.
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
  // A row's own colour comes before its category. With `#646464` the style is
  // `#646464/#646464/#464646`, as the border is 30% black: 100 becomes 70. Shadows take the menu
  // style, except text fields and stack shapes.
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
  // Position in `row.args`, carried over the lines, since placeholders start again at `%1` in
  // each. With lines of one and two placeholders, the first takes `slice(0, 1)` and the second
  // `slice(1, 3)`; the start is read before `+=` moves it on.
  let next = 0
  row.message.forEach((id, line) => {
    const message = messageText(id)
    const count = message.match(/%\d/g)?.length ?? 0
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
      // Stands after the spread and so hides the `init` of the behaviour, which is called at the
      // end instead, when the inputs and fields from the JSON exist.
      init(this: Blockly.BlockSvg) {
        this.jsonInit(blockJson(row, context))
        if (row.shape === 'hat') makeHat(this)
        else if (row.args.some(arg => 'stack' in arg)) takeInBlocksBelow(this)
        behaviours[row.opcode]?.init?.call(this)
      },
    }
}
