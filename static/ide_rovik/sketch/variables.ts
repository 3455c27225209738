import type { Block } from 'blockly/core'
import { type BlockCode, Order, type Sketch, type Value } from './generator'

const nameOf = (block: Block, sketch: Sketch) => sketch.variable(block)?.name ?? 'unknown'

/** In the form that the variable or list holds. */
function valueFor(block: Block, sketch: Sketch, input: string): string {
  return sketch.variable(block)?.holdsText ? sketch.text(block, input) : sketch.number(block, input)
}

const call =
  (method: string, ...read: ((block: Block, sketch: Sketch) => string)[]) =>
  (block: Block, sketch: Sketch) =>
    `${nameOf(block, sketch)}.${method}(${read.map(argument => argument(block, sketch)).join(', ')})`

/** Lists of the cloud also know some places by name. */
const placeName = (block: Block) => block.getInputTargetBlock('INDEX')?.getFieldValue('INDEX')
const placeUpTo = (end: string) => (block: Block, sketch: Sketch) => {
  const place = placeName(block)
  const last = `${nameOf(block, sketch)}.${end}`
  if (place === 'last') return last
  if (place === 'random') return sketch.call('randomNumber', '1', last)
  return place ? sketch.literal(Number(place)) : sketch.number(block, 'INDEX')
}
const index = placeUpTo('length')

const item = (block: Block, sketch: Sketch) => valueFor(block, sketch, 'ITEM')
const line = (write: (block: Block, sketch: Sketch) => string) => (block: Block, sketch: Sketch) =>
  `${write(block, sketch)};\n`

function place(block: Block, sketch: Sketch): string {
  const wanted = sketch.variable(block)?.holdsText
    ? `String(${item(block, sketch)})`
    : `(double)(${item(block, sketch)})`
  return sketch.call('placeOf', wanted, nameOf(block, sketch))
}

const clear = line((block, sketch) => `${nameOf(block, sketch)}.length = 0`)

/** For the robot a variable of the cloud is one like any other. */
const alsoInCloud = <Write>(codes: Record<string, Write>): Record<string, Write> => ({
  ...codes,
  ...Object.fromEntries(Object.entries(codes).map(([type, write]) => [`${type}_cloud`, write])),
})

export const variableCode: BlockCode = {
  texts: ['data_listcontents', 'data_listcontents_cloud'],
  statements: alsoInCloud({
    data_setvariableto: line(
      (block, sketch) => `${nameOf(block, sketch)} = ${valueFor(block, sketch, 'VALUE')}`,
    ),
    data_changevariableby: line((block, sketch) => {
      const name = nameOf(block, sketch)
      const by = sketch.number(block, 'VALUE')
      if (!sketch.variable(block)?.holdsText) return `${name} += ${by}`
      return `${name} = ${sketch.call('toText', `${sketch.call('toNumber', name)} + ${by}`)}`
    }),
    data_addtolist: line(call('add', item)),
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
