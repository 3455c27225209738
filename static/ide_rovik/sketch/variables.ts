/*
 * Writes the C++ for variables and lists. Plain variables become assignments, while list blocks
 * become method calls on the `List` struct or calls of helpers that take the list. `kinds` tells
 * what a reporter yields and must fit what `reporters` writes. Each table is doubled for the cloud
 * types.
 */
import type { Block } from 'blockly/core'
import { type BlockCode, type ByOpcode, type KindOf, Order, type Sketch, type Value } from './generator'

const nameOf = (block: Block, sketch: Sketch) => sketch.variable(block)?.name ?? 'unknown'

/**
 * Unlike `sketch.call`, this writes a method of the list itself, such as `name.remove(2)`.
 */
const call =
  (method: string, ...read: ((block: Block, sketch: Sketch) => string)[]) =>
  (block: Block, sketch: Sketch) =>
    `${nameOf(block, sketch)}.${method}(${read.map(argument => argument(block, sketch)).join(', ')})`

/** Lists of the cloud also know some places by name. */
const placeName = (block: Block) => block.getInputTargetBlock('INDEX')?.getFieldValue('INDEX')
/**
 * Places count from 1. `end` is the highest place allowed: `length` for existing items, `length +
 * 1` for inserting, so "last" in a list of three inserts at 4, behind the others.
 */
const placeUpTo = (end: string) => (block: Block, sketch: Sketch) => {
  const place = placeName(block)
  const last = `${nameOf(block, sketch)}.${end}`
  if (place === 'last') return last
  // Both bounds are whole, so `randomNumber` gives a whole place and can hit either end.
  if (place === 'random') return sketch.call('randomNumber', '1', last)
  // Without a named place the input is read as an ordinary number.
  return place ? sketch.literal(Number(place)) : sketch.number(block, 'INDEX')
}
const index = placeUpTo('length')

const item = (block: Block, sketch: Sketch) => sketch.value(block, 'ITEM')
const line = (write: (block: Block, sketch: Sketch) => string) => (block: Block, sketch: Sketch) =>
  `${write(block, sketch)};\n`

/**
 * `placeOf` gives the first match, or 0 if there is none, which the test for containing an item
 * relies on.
 */
const place = (block: Block, sketch: Sketch) =>
  sketch.call('placeOf', item(block, sketch), nameOf(block, sketch))

const clear = line(call('clear'))

/** For the robot a variable of the cloud is one like any other. */
const alsoInCloud = <Write>(codes: ByOpcode<Write>): ByOpcode<Write> => ({
  ...codes,
  ...Object.fromEntries(Object.entries(codes).map(([type, write]) => [`${type}_cloud`, write])),
})

export const variableCode: BlockCode = {
  kinds: alsoInCloud<KindOf>({
    // Assigning and changing ask for the same `isNumber`, so the three must stay in step.
    data_variable: (block, sketch) => (sketch.variable(block)?.isNumber ? 'number' : 'value'),
    // There may be none.
    data_itemoflist: 'value',
    data_listcontents: 'text',
  }),
  statements: alsoInCloud({
    data_setvariableto: line((block, sketch) => {
      const isNumber = sketch.variable(block)?.isNumber
      return `${nameOf(block, sketch)} = ${isNumber ? sketch.number(block, 'VALUE') : sketch.value(block, 'VALUE')}`
    }),
    data_changevariableby: line((block, sketch) => {
      const name = nameOf(block, sketch)
      // The change becomes the right side of a sum, hence the order.
      const by = sketch.number(block, 'VALUE', Order.sum)
      // Only a number can take `+=`; another value goes through `toNumber` first, where a text
      // that is no number counts as 0.
      return sketch.variable(block)?.isNumber
        ? `${name} += ${by}`
        : `${name} = ${sketch.call('toNumber', name)} + ${by}`
    }),
    data_addtolist: line(call('add', item)),
    // "all" is no place and would become NaN in `index`, so it is caught first.
    data_deleteoflist: (block, sketch) =>
      placeName(block) === 'all' ? clear(block, sketch) : line(call('remove', index))(block, sketch),
    data_deletealloflist: clear,
    data_insertatlist: line(call('insert', placeUpTo('length + 1'), item)),
    data_replaceitemoflist: line(call('set', index, item)),
  }),
  reporters: alsoInCloud<(block: Block, sketch: Sketch) => Value>({
    data_variable: (block, sketch) => [nameOf(block, sketch), Order.atom],
    data_listcontents: (block, sketch) => [sketch.call('listText', nameOf(block, sketch)), Order.atom],
    data_itemoflist: (block, sketch) => [call('get', index)(block, sketch), Order.atom],
    data_itemnumoflist: (block, sketch) => [place(block, sketch), Order.atom],
    data_lengthoflist: (block, sketch) => [`${nameOf(block, sketch)}.length`, Order.atom],
    data_listcontainsitem: (block, sketch) => [`${place(block, sketch)} > 0`, Order.comparison],
  }),
}
