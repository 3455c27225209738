/*
 * Supplies the C++ expressions for blocks that calculate, compare and handle texts, and for values
 * typed into blocks. Sketch finds the entries by block type: a reporter returns its code together
 * with how strongly it holds together, which decides about brackets, and a kind tells what the
 * result may be. Reporters read their inputs through the Sketch, which calls the reporters and
 * kinds of the blocks inside. Helpers reached with call() become part of the program that way.
 */
import type { Block } from 'blockly/core'
import { type BlockCode, type Kind, Order, type Sketch, typedIn, type Value } from './generator'

const strengths = { '+': Order.sum, '-': Order.sum, '*': Order.product, '/': Order.product }
type Sign = keyof typeof strengths

/**
 * The left side always gets a fraction, so C++ does not calculate in whole numbers: 10 / 4 becomes
 * 10.0 / 4, which is 2.5 and not 2.
 */
function calculation(sketch: Sketch, block: Block, sign: Sign): Value {
  const order = strengths[sign]
  // The same operator on the right would be worked out first.
  const right = sketch.number(block, 'NUM2', order)
  return [`${sketch.fraction(block, 'NUM1', order)} ${sign} ${right}`, order]
}

/**
 * Means a number block with nothing typed in it. A missing block is not empty in this sense and
 * counts as 0.
 */
const isEmpty = (value: Block | null) => value?.getFieldValue('NUM') === ''

/**
 * Numbers and conditions are compared directly, a condition as 1 or 0. As soon as one side may be
 * something else, both go to the helper compare.
 */
function comparison(sketch: Sketch, block: Block, sign: string): Value {
  const sides = ['OPERAND1', 'OPERAND2']
  const areNumbers = sides.every(name => {
    const value = block.getInputTargetBlock(name)
    return !isEmpty(value) && (!value || ['number', 'condition'].includes(sketch.kindOf(value)))
  })
  if (areNumbers)
    return [
      sides.map(name => sketch.number(block, name, Order.comparison)).join(` ${sign} `),
      Order.comparison,
    ]
  // An empty place is no 0.
  const values = sides.map(name =>
    isEmpty(block.getInputTargetBlock(name)) ? '""' : sketch.value(block, name),
  )
  // The sign moves to the helper's result: Apple == apple becomes compare("Apple", "apple") == 0.
  return [`${sketch.call('compare', ...values)} ${sign} 0`, Order.comparison]
}

/**
 * By the names in the block's menu. Angles are in degrees there but in radians in C++, so sin 30
 * becomes tidy(sin(radians(30))).
 */
const functions: Record<string, (value: string, sketch: Sketch) => string> = {
  abs: value => `fabs(${value})`,
  floor: value => `floor(${value})`,
  ceiling: value => `ceil(${value})`,
  sqrt: value => `sqrt(${value})`,
  sin: (value, sketch) => sketch.call('tidy', `sin(radians(${value}))`),
  cos: (value, sketch) => sketch.call('tidy', `cos(radians(${value}))`),
  // Gets the degrees unconverted, unlike sin and cos.
  tan: (value, sketch) => sketch.call('tangent', value),
  asin: value => `degrees(asin(${value}))`,
  acos: value => `degrees(acos(${value}))`,
  atan: value => `degrees(atan(${value}))`,
  // In C++ log is the natural logarithm; the one to base 10 is log10.
  ln: value => `log(${value})`,
  log: (value, sketch) => sketch.call('tidy', `log10(${value})`),
  'e ^': value => `exp(${value})`,
  '10 ^': (value, sketch) => sketch.call('power', '10', value),
}

/**
 * Undefined when nothing is typed there. Number() makes NaN of that, which fails each of the
 * checks below, so an unknown value never counts as a harmless one.
 */
const typed = (block: Block, input: string) => typedIn(block.getInputTargetBlock(input))

// Some calculations have no result, such as 0 / 0. Whatever goes on with it takes it for 0.
const kindOfQuotient = (block: Block): Kind => (Number(typed(block, 'NUM2')) ? 'number' : 'value')
/**
 * These have no result for some numbers, such as sqrt of -1. As a value, the result passes through
 * toNumber before a calculation goes on with it.
 */
const hasLimits = new Set(['sqrt', 'asin', 'acos', 'ln', 'log'])

const calculations = { add: '+', subtract: '-', multiply: '*', divide: '/' } as const
const comparisons = { lt: '<', lt_equals: '<=', equals: '==', gt: '>', gt_equals: '>=' }

/**
 * A reporter without a kind here is a condition if its output is Boolean, otherwise a number.
 */
export const operatorCode: BlockCode = {
  kinds: {
    operator_join: 'text',
    operator_letter_of: 'text',
    operator_arith: block => (block.getFieldValue('OPERATOR') === '/' ? kindOfQuotient(block) : 'number'),
    operator_divide: kindOfQuotient,
    operator_mod: kindOfQuotient,
    operator_mathop: block => (hasLimits.has(block.getFieldValue('OPERATOR')) ? 'value' : 'number'),
    // A negative base with a fraction as exponent has no result. It is surely a number if the
    // typed base is at least 0 or the typed exponent is whole: 2 to any power, or a variable to
    // the power of 3.
    operator_power: block =>
      Number(typed(block, 'NUM1')) >= 0 || Number.isInteger(Number(typed(block, 'NUM2')))
        ? 'number'
        : 'value',
  },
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
      // Only these four signs are taken over; whatever else the field holds becomes ==.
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
    // Asking for the strength of a sign puts brackets around a comparison: !(a > 0), not !a > 0.
    operator_not: (block, sketch) => [`!${sketch.condition(block, 'OPERAND', Order.sign)}`, Order.sign],
    // C++ can't add two plain texts in quotes, so the left one is made a String first.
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
      sketch.call('contains', sketch.text(block, 'STRING1'), sketch.text(block, 'STRING2')),
      Order.atom,
    ],
    operator_mod: (block, sketch) => [
      sketch.call('modulo', sketch.number(block, 'NUM1'), sketch.number(block, 'NUM2')),
      Order.atom,
    ],
    operator_round: (block, sketch) => [sketch.call('nearest', sketch.number(block, 'NUM')), Order.atom],
    operator_mathop(block, sketch) {
      const write = functions[block.getFieldValue('OPERATOR')] ?? functions.abs!
      return [write(sketch.number(block, 'NUM'), sketch), Order.atom]
    },
    operator_power: (block, sketch) => [
      sketch.call('power', sketch.number(block, 'NUM1'), sketch.number(block, 'NUM2')),
      Order.atom,
    ],
  },
}

/**
 * A missing NUM field is null and leads to NOTE, while an empty one stays and gives 0.
 */
const literal = (block: Block, sketch: Sketch): Value => [
  sketch.literal(Number(block.getFieldValue('NUM') ?? block.getFieldValue('NOTE'))),
  Number(block.getFieldValue('NUM')) < 0 ? Order.sign : Order.atom,
]

/** The values that are typed into blocks; texts are read where they are used. */
export const valueCode: BlockCode = {
  kinds: {
    // Only a text written just as JavaScript writes that number is one: 10 is, but 007, 1.0 and an
    // empty text are not.
    text(block) {
      const text = block.getFieldValue('TEXT')
      return String(Number(text)) === text && Number.isFinite(Number(text)) ? 'number' : 'text'
    },
  },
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
