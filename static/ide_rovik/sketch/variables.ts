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
const index = (block: Block, sketch: Sketch) => sketch.number(block, 'INDEX')
const item = (block: Block, sketch: Sketch) => valueFor(block, sketch, 'ITEM')
const line = (write: (block: Block, sketch: Sketch) => string) => (block: Block, sketch: Sketch) =>
  `${write(block, sketch)};\n`

function place(block: Block, sketch: Sketch): string {
  const wanted = sketch.variable(block)?.holdsText
    ? `String(${item(block, sketch)})`
    : `(double)(${item(block, sketch)})`
  return sketch.call('placeOf', wanted, nameOf(block, sketch))
}

export const variableCode: BlockCode = {
  texts: ['data_listcontents'],
  statements: {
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
    data_deleteoflist: line(call('remove', index)),
    data_deletealloflist: line((block, sketch) => `${nameOf(block, sketch)}.length = 0`),
    data_insertatlist: line(call('insert', index, item)),
    data_replaceitemoflist: line(call('set', index, item)),
  },
  reporters: {
    data_variable: (block, sketch): Value => [nameOf(block, sketch), Order.atom],
    data_listcontents: (block, sketch) => [sketch.call('listText', nameOf(block, sketch)), Order.atom],
    data_itemoflist: (block, sketch) => [call('get', index)(block, sketch), Order.atom],
    data_itemnumoflist: (block, sketch) => [place(block, sketch), Order.atom],
    data_lengthoflist: (block, sketch) => [`${nameOf(block, sketch)}.length`, Order.atom],
    data_listcontainsitem: (block, sketch) => [`${place(block, sketch)} > 0`, Order.comparison],
  },
}
