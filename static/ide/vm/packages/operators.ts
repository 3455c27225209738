import type { BlockPackage, Operations } from '../block-package'
import type { BlockRecord } from '../block-records'
import { type CodeBuilder, compiled, type Reporter } from '../engine/code'
import { isEqual, isGreater, isInt, toBoolean, toNumber, toText } from '../engine/values'

/** Blocks that give a value made from their inputs, which come as numbers, as texts or as they are. */
const ofNumbers = (first: string, second: string, operate: (one: number, two: number) => unknown) =>
  compiled((code, block) => {
    const [one, two] = [code.input(block, first), code.input(block, second)]
    return frame => operate(toNumber(one(frame)), toNumber(two(frame)))
  })

const ofTexts = (operate: (one: string, two: string) => unknown) =>
  compiled((code, block) => {
    const [one, two] = [code.input(block, 'STRING1'), code.input(block, 'STRING2')]
    return frame => operate(toText(one(frame)), toText(two(frame)))
  })

const operands = (code: CodeBuilder, block: BlockRecord, empty?: unknown): [Reporter, Reporter] => [
  code.input(block, 'OPERAND1', empty),
  code.input(block, 'OPERAND2', empty),
]

const arithmetic: Record<string, (one: number, two: number) => number> = {
  '+': (one, two) => one + two,
  '-': (one, two) => one - two,
  '*': (one, two) => one * two,
  '/': (one, two) => one / two,
}

const comparisons: Record<string, (one: unknown, two: unknown) => boolean> = {
  '<': (one, two) => isGreater(two, one),
  '<=': (one, two) => !isGreater(one, two),
  '=': isEqual,
  '==': isEqual,
  '>': isGreater,
  '>=': (one, two) => !isGreater(two, one),
}

const degrees = 180 / Math.PI
/** Without the noise of binary fractions: the sine of 180 degrees is 0. */
const tenDecimals = (number: number) => Math.round(number * 1e10) / 1e10 || 0

function tangent(angle: number): number {
  const turned = ((angle % 360) + 360) % 360
  if (turned === 90) return Number.POSITIVE_INFINITY
  if (turned === 270) return Number.NEGATIVE_INFINITY
  return tenDecimals(Math.tan(angle / degrees))
}

const functions: Record<string, (number: number) => number> = {
  abs: Math.abs,
  floor: Math.floor,
  ceiling: Math.ceil,
  sqrt: Math.sqrt,
  sin: angle => tenDecimals(Math.sin(angle / degrees)),
  cos: angle => tenDecimals(Math.cos(angle / degrees)),
  tan: tangent,
  asin: number => Math.asin(number) * degrees,
  acos: number => Math.acos(number) * degrees,
  atan: number => Math.atan(number) * degrees,
  ln: Math.log,
  log: Math.log10,
  'e ^': Math.exp,
  '10 ^': number => 10 ** number,
}

/** With the sign of the divisor. */
function modulo(number: number, divisor: number): number {
  const rest = number % divisor
  return rest !== 0 && rest < 0 !== divisor < 0 ? rest + divisor : rest
}

function random(from: unknown, to: unknown): number {
  const [low, high] = [toNumber(from), toNumber(to)].sort((one, two) => one - two) as [number, number]
  if (isInt(from) && isInt(to)) return low + Math.floor(Math.random() * (high - low + 1))
  return low + Math.random() * (high - low)
}

/** The four most used ones are written out: a call less is a third of their time. */
const numbersOf = (code: CodeBuilder, block: BlockRecord): [Reporter, Reporter] => [
  code.input(block, 'NUM1'),
  code.input(block, 'NUM2'),
]

const operators: Operations = {
  operator_add: compiled((code, block) => {
    const [one, two] = numbersOf(code, block)
    return frame => toNumber(one(frame)) + toNumber(two(frame))
  }),
  operator_subtract: compiled((code, block) => {
    const [one, two] = numbersOf(code, block)
    return frame => toNumber(one(frame)) - toNumber(two(frame))
  }),
  operator_multiply: compiled((code, block) => {
    const [one, two] = numbersOf(code, block)
    return frame => toNumber(one(frame)) * toNumber(two(frame))
  }),
  operator_divide: compiled((code, block) => {
    const [one, two] = numbersOf(code, block)
    return frame => toNumber(one(frame)) / toNumber(two(frame))
  }),
  operator_power: ofNumbers('NUM1', 'NUM2', (one, two) => one ** two),
  operator_mod: ofNumbers('NUM1', 'NUM2', modulo),
  operator_arith: compiled((code, block) => {
    const [one, two] = [code.input(block, 'NUM1'), code.input(block, 'NUM2')]
    const operator = block.fields.OPERATOR
    return frame => {
      const operate = arithmetic[String(operator?.value)] ?? arithmetic['+']!
      return operate(toNumber(one(frame)), toNumber(two(frame)))
    }
  }),
  operator_lt: compiled((code, block) => {
    const [one, two] = operands(code, block)
    return frame => isGreater(two(frame), one(frame))
  }),
  operator_lt_equals: compiled((code, block) => {
    const [one, two] = operands(code, block)
    return frame => !isGreater(one(frame), two(frame))
  }),
  operator_equals: compiled((code, block) => {
    const [one, two] = operands(code, block)
    return frame => isEqual(one(frame), two(frame))
  }),
  operator_gt: compiled((code, block) => {
    const [one, two] = operands(code, block)
    return frame => isGreater(one(frame), two(frame))
  }),
  operator_gt_equals: compiled((code, block) => {
    const [one, two] = operands(code, block)
    return frame => !isGreater(two(frame), one(frame))
  }),
  operator_compare: compiled((code, block) => {
    const [one, two] = operands(code, block)
    const operator = block.fields.OPERATOR
    return frame => comparisons[String(operator?.value)]?.(one(frame), two(frame)) ?? false
  }),
  operator_and: compiled((code, block) => {
    const [one, two] = operands(code, block, false)
    return frame => toBoolean(one(frame)) && toBoolean(two(frame))
  }),
  operator_or: compiled((code, block) => {
    const [one, two] = operands(code, block, false)
    return frame => toBoolean(one(frame)) || toBoolean(two(frame))
  }),
  operator_not: compiled((code, block) => {
    const operand = code.input(block, 'OPERAND', false)
    return frame => !toBoolean(operand(frame))
  }),
  operator_random: compiled((code, block) => {
    const [from, to] = [code.input(block, 'FROM'), code.input(block, 'TO')]
    return frame => random(from(frame), to(frame))
  }),
  operator_join: ofTexts((one, two) => one + two),
  operator_contains: ofTexts((one, two) => one.toLowerCase().includes(two.toLowerCase())),
  operator_letter_of: compiled((code, block) => {
    const [letter, text] = [code.input(block, 'LETTER'), code.input(block, 'STRING')]
    return frame => toText(text(frame)).charAt(Math.floor(toNumber(letter(frame))) - 1)
  }),
  operator_length: compiled((code, block) => {
    const text = code.input(block, 'STRING')
    return frame => toText(text(frame)).length
  }),
  operator_round: compiled((code, block) => {
    const number = code.input(block, 'NUM')
    return frame => Math.round(toNumber(number(frame)))
  }),
  operator_mathop: compiled((code, block) => {
    const number = code.input(block, 'NUM')
    const operator = block.fields.OPERATOR
    return frame => functions[String(operator?.value).toLowerCase()]?.(toNumber(number(frame))) ?? 0
  }),
}

export class OperatorBlocks implements BlockPackage {
  getPrimitives() {
    return operators
  }
}
