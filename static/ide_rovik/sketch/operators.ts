import type { Block } from 'blockly/core'
import { type BlockCode, Order, type Sketch, type Value } from './generator'

const strengths = { '+': Order.sum, '-': Order.sum, '*': Order.product, '/': Order.product }
type Sign = keyof typeof strengths

function calculation(sketch: Sketch, block: Block, sign: Sign): Value {
  const order = strengths[sign]
  // The same operator on the right would be worked out first.
  const right = sketch.number(block, 'NUM2', order)
  return [`${sketch.fraction(block, 'NUM1', order)} ${sign} ${right}`, order]
}

function comparison(sketch: Sketch, block: Block, sign: string): Value {
  const isText = ['OPERAND1', 'OPERAND2'].some(name => {
    const value = block.getInputTargetBlock(name)
    return value && sketch.kindOf(value) === 'text'
  })
  if (isText) {
    const texts = sketch.call('compareTexts', sketch.text(block, 'OPERAND1'), sketch.text(block, 'OPERAND2'))
    return [`${texts} ${sign} 0`, Order.comparison]
  }
  const sides = ['OPERAND1', 'OPERAND2'].map(name => sketch.number(block, name, Order.comparison))
  return [sides.join(` ${sign} `), Order.comparison]
}

const functions: Record<string, (value: string) => string> = {
  abs: value => `fabs(${value})`,
  floor: value => `floor(${value})`,
  ceiling: value => `ceil(${value})`,
  sqrt: value => `sqrt(${value})`,
  sin: value => `sin(radians(${value}))`,
  cos: value => `cos(radians(${value}))`,
  tan: value => `tan(radians(${value}))`,
  asin: value => `degrees(asin(${value}))`,
  acos: value => `degrees(acos(${value}))`,
  atan: value => `degrees(atan(${value}))`,
  ln: value => `log(${value})`,
  log: value => `log10(${value})`,
  'e ^': value => `exp(${value})`,
  '10 ^': value => `pow(10, ${value})`,
}

const calculations = { add: '+', subtract: '-', multiply: '*', divide: '/' } as const
const comparisons = { lt: '<', lt_equals: '<=', equals: '==', gt: '>', gt_equals: '>=' }

export const operatorCode: BlockCode = {
  texts: ['operator_join', 'operator_letter_of'],
  reporters: {
    operator_arith(block, sketch) {
      const sign = block.getFieldValue('OPERATOR')
      return calculation(sketch, block, sign in strengths ? sign : '+')
    },
    ...Object.fromEntries(
      Object.entries(calculations).map(([name, sign]) => [
        `operator_${name}`,
        (block: Block, sketch: Sketch) => calculation(sketch, block, sign),
      ]),
    ),
    operator_random: (block, sketch) => [
      sketch.call('randomNumber', sketch.number(block, 'FROM'), sketch.number(block, 'TO')),
      Order.atom,
    ],
    operator_compare(block, sketch) {
      const sign = block.getFieldValue('OPERATOR')
      return comparison(sketch, block, ['>', '>=', '<', '<='].includes(sign) ? sign : '==')
    },
    ...Object.fromEntries(
      Object.entries(comparisons).map(([name, sign]) => [
        `operator_${name}`,
        (block: Block, sketch: Sketch) => comparison(sketch, block, sign),
      ]),
    ),
    operator_and: (block, sketch) => [
      `${sketch.condition(block, 'OPERAND1', Order.and)} && ${sketch.condition(block, 'OPERAND2', Order.and)}`,
      Order.and,
    ],
    operator_or: (block, sketch) => [
      `${sketch.condition(block, 'OPERAND1', Order.or)} || ${sketch.condition(block, 'OPERAND2', Order.or)}`,
      Order.or,
    ],
    operator_not: (block, sketch) => [`!${sketch.condition(block, 'OPERAND', Order.sign)}`, Order.sign],
    operator_join: (block, sketch) => [
      `${sketch.string(block, 'STRING1')} + ${sketch.text(block, 'STRING2')}`,
      Order.sum,
    ],
    operator_letter_of: (block, sketch) => [
      sketch.call('letterOf', sketch.number(block, 'LETTER'), sketch.text(block, 'STRING')),
      Order.atom,
    ],
    operator_length: (block, sketch) => [
      sketch.call('countLetters', sketch.text(block, 'STRING')),
      Order.atom,
    ],
    operator_contains: (block, sketch) => [
      `${sketch.string(block, 'STRING1')}.indexOf(${sketch.text(block, 'STRING2')}) >= 0`,
      Order.comparison,
    ],
    operator_mod: (block, sketch) => [
      sketch.call('modulo', sketch.number(block, 'NUM1'), sketch.number(block, 'NUM2')),
      Order.atom,
    ],
    operator_round: (block, sketch) => [
      `floor(${sketch.fraction(block, 'NUM', Order.sum)} + 0.5)`,
      Order.atom,
    ],
    operator_mathop(block, sketch) {
      const write = functions[block.getFieldValue('OPERATOR')] ?? functions.abs!
      return [write(sketch.number(block, 'NUM')), Order.atom]
    },
    operator_power: (block, sketch) => [
      `pow(${sketch.number(block, 'NUM1')}, ${sketch.number(block, 'NUM2')})`,
      Order.atom,
    ],
  },
}

const literal = (block: Block, sketch: Sketch): Value => [
  sketch.literal(Number(block.getFieldValue('NUM') ?? block.getFieldValue('NOTE'))),
  Number(block.getFieldValue('NUM')) < 0 ? Order.sign : Order.atom,
]

/** The values that are typed into blocks; texts are read where they are used. */
export const valueCode: BlockCode = {
  reporters: Object.fromEntries(
    [
      'math_number',
      'math_positive_number',
      'math_whole_number',
      'math_integer',
      'math_angle',
      'math_note',
      'note',
    ].map(type => [type, literal]),
  ),
}
