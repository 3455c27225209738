/*
 * Walks through a robot program block by block and adds up what it sends, how long it takes and
 * what it sounds. Commands change the variables, lists and outcome that belong to one call of
 * calculate; reporters turn blocks into values. Both fetch operands through input, which works out
 * nested blocks first and rounds numbers to the board's precision. Where a result can't be
 * foretold or a limit is passed, Unsure ends the whole calculation.
 */
import type { Content, RobotProgram, ScriptBlock } from './robot-script'

type Value = number | string | boolean

/** What a program does, worked out from its blocks alone. */
export interface Outcome {
  sent: string[]
  /** Seconds that it waits and sounds. */
  seconds: number
  /** The sounds, and how often the buzzer's pin changes in them. */
  sounds: number
  buzzerEdges: number
}

/** Longer ones fill the board's memory. */
const longestText = 50

/** The program is none to compare with: it goes on for ever, fills the memory or hangs on the last bit of a number. */
export class Unsure extends Error {}

/** The board's numbers have 24 bits. */
const onBoard = Math.fround

/** A number with the digits that are sure. */
export function shown(number: number): string {
  const size = Math.abs(number)
  if (!Number.isFinite(number) || (Number.isInteger(number) && size < 2 ** 31)) return String(number)
  if (size >= 2 ** 31) return String(Number(number.toPrecision(7)))
  // Seven digits in all, those before the point included: 33.3 is held as 33.2999992, gets 7 - 2 =
  // 5 decimals and shows as 33.3. A fraction of 24 bits lies below 2 ** 23, so the count of
  // decimals can't fall below 0.
  return String(Number(number.toFixed(7 - String(Math.trunc(size)).length)))
}

const textOf = (value: Value) => (typeof value === 'number' ? shown(value) : String(value))

/** Not-a-number for texts that are none. */
function readNumber(value: Value): number {
  if (typeof value !== 'string') return Number(value)
  if (value.includes('Infinity')) throw new Unsure()
  // Number(' ') would be 0, but a blank text is no number here, so compare treats it as text.
  return value.trim() === '' ? Number.NaN : onBoard(Number(value))
}

const numberOf = (value: Value) => readNumber(value) || 0

/**
 * Goes by number if both sides can be read as one, so '007' equals 7; otherwise by text without
 * regard to case, so 'ABC' equals 'abc'.
 */
function compare(first: Value, second: Value): number {
  const [one, two] = [readNumber(first), readNumber(second)]
  if (!Number.isNaN(one) && !Number.isNaN(two)) return one === two ? 0 : one < two ? -1 : 1
  return textOf(first).toLowerCase().localeCompare(textOf(second).toLowerCase())
}

/**
 * The power must fit 24 bits exactly: 10 ** 10 does, 10 ** 11 doesn't and ends in Unsure. A
 * negative exponent gives the inverse of the positive power, so 2 to the -2 is 1 / 4.
 */
function power(base: number, exponent: number): number {
  const whole = base ** Math.abs(exponent)
  if (!Number.isInteger(exponent) || onBoard(whole) !== whole) throw new Unsure()
  return exponent < 0 ? 1 / whole : whole
}

/** With something endless there may be none. */
function known(result: number): number {
  if (Number.isNaN(result)) throw new Unsure()
  return result
}

/**
 * The rest takes the sign of the divisor: -7 % 3 is -1 in JavaScript and becomes 2. A divisor of 0
 * gives not-a-number.
 */
function modulo(number: number, divisor: number): number {
  if (!Number.isFinite(number)) throw new Unsure()
  const rest = number % divisor
  return rest !== 0 && rest < 0 !== divisor < 0 ? rest + divisor : rest
}

/**
 * Division skips the check: 0 / 0 stays not-a-number, which reads as NaN in a text and as 0 in a
 * sum.
 */
const arithmetic: Record<string, (one: number, two: number) => number> = {
  '+': (one, two) => known(one + two),
  '-': (one, two) => known(one - two),
  '*': (one, two) => known(one * two),
  '/': (one, two) => one / two,
}
const functions: Record<string, (number: number) => number> = {
  abs: Math.abs,
  floor: Math.floor,
  ceiling: Math.ceil,
  sqrt: Math.sqrt,
  '10 ^': number => power(10, number),
}
const comparisons: Record<string, (difference: number) => boolean> = {
  '>': difference => difference > 0,
  '>=': difference => difference >= 0,
  '==': difference => difference === 0,
  '<=': difference => difference <= 0,
  '<': difference => difference < 0,
}

/** Works out what the robot does while it goes through its main loop so many times. */
export function calculate(program: RobotProgram, passes: number): Outcome {
  const variables = new Map<string, Value>()
  const lists = new Map<string, Value[]>()
  const outcome: Outcome = { sent: [], seconds: 0, sounds: 0, buzzerEdges: 0 }
  let steps = 0

  const input = ({ values }: ScriptBlock, name: string): Value => {
    const content = values[name] as Content
    if (typeof content !== 'object') return typeof content === 'number' ? onBoard(content) : content
    const value = reporters[content.type]!(content)
    if (typeof value === 'string' && value.length > longestText) throw new Unsure()
    return typeof value === 'number' ? onBoard(value) : value
  }
  const number = (block: ScriptBlock, name: string) => numberOf(input(block, name))
  const text = (block: ScriptBlock, name: string) => textOf(input(block, name))
  const isTrue = (block: ScriptBlock, name: string) => input(block, name) === true
  const variable = ({ values }: ScriptBlock) => values.VARIABLE as string
  // A list comes into being at its first use, and callers get the array itself, so what they push
  // or splice stays.
  const list = ({ values }: ScriptBlock) => {
    const name = values.LIST as string
    if (!lists.has(name)) lists.set(name, [])
    return lists.get(name)!
  }
  const placeOf = (block: ScriptBlock) => {
    const wanted = input(block, 'ITEM')
    return list(block).findIndex(item => compare(item, wanted) === 0) + 1
  }

  const reporters: Record<string, (block: ScriptBlock) => Value> = {
    data_variable: block => variables.get(variable(block)) ?? 0,
    data_itemoflist: block => list(block)[Math.floor(number(block, 'INDEX')) - 1] ?? '',
    data_itemnumoflist: placeOf,
    data_listcontainsitem: block => placeOf(block) > 0,
    data_lengthoflist: block => list(block).length,
    data_listcontents(block) {
      // Single letters are joined without spaces, 'a' and 'B' to aB; one number or longer text
      // among them puts spaces between all.
      const areLetters = list(block).every(item => typeof item === 'string' && item.length === 1)
      return list(block)
        .map(textOf)
        .join(areLetters ? '' : ' ')
    },
    operator_arith: block =>
      arithmetic[block.values.OPERATOR as string]!(number(block, 'NUM1'), number(block, 'NUM2')),
    operator_power: block => power(number(block, 'NUM1'), number(block, 'NUM2')),
    operator_mod: block => modulo(number(block, 'NUM1'), number(block, 'NUM2')),
    operator_round: block => Math.round(number(block, 'NUM')),
    operator_mathop: block => functions[block.values.OPERATOR as string]!(number(block, 'NUM')),
    // Right only where FROM and TO are equal, since TO isn't looked at.
    operator_random: block => number(block, 'FROM'),
    operator_length: block => text(block, 'STRING').length,
    operator_join: block => text(block, 'STRING1') + text(block, 'STRING2'),
    operator_letter_of: block => text(block, 'STRING').charAt(Math.floor(number(block, 'LETTER')) - 1),
    operator_compare: block =>
      comparisons[block.values.OPERATOR as string]!(
        compare(input(block, 'OPERAND1'), input(block, 'OPERAND2')),
      ),
    operator_and: block => isTrue(block, 'OPERAND1') && isTrue(block, 'OPERAND2'),
    operator_or: block => isTrue(block, 'OPERAND1') || isTrue(block, 'OPERAND2'),
    operator_not: block => !isTrue(block, 'OPERAND'),
  }

  const run = ({ values }: ScriptBlock, stack: string) => runAll(values[stack] as ScriptBlock[])
  const commands: Record<string, (block: ScriptBlock) => void> = {
    rovik_bluetooth_send_str: block => outcome.sent.push(text(block, 'value')),
    rovik_bluetooth_send_data: block => outcome.sent.push(shown(number(block, 'value'))),
    rovik_buzzer_tone_set_custom(block) {
      const milliseconds = Math.max(0, Math.floor(number(block, 'beats')))
      outcome.seconds += milliseconds / 1000
      outcome.sounds++
      // Two changes for each wave: 440 Hz for 20 ms gives 2 * 440 * 20 / 1000 = 17.6, so the sum
      // needn't be whole.
      outcome.buzzerEdges += (2 * number(block, 'note') * milliseconds) / 1000
    },
    data_setvariableto: block => variables.set(variable(block), input(block, 'VALUE')),
    data_changevariableby(block) {
      const before = numberOf(variables.get(variable(block)) ?? 0)
      variables.set(variable(block), onBoard(before + number(block, 'VALUE')))
    },
    data_addtolist: block => list(block).push(input(block, 'ITEM')),
    data_insertatlist(block) {
      const place = Math.floor(number(block, 'INDEX'))
      const items = list(block)
      if (place >= 1 && place <= items.length + 1) items.splice(place - 1, 0, input(block, 'ITEM'))
    },
    data_replaceitemoflist(block) {
      const place = Math.floor(number(block, 'INDEX'))
      const items = list(block)
      if (place >= 1 && place <= items.length) items[place - 1] = input(block, 'ITEM')
    },
    data_deleteoflist(block) {
      const place = Math.floor(number(block, 'INDEX'))
      // Without the check, place 0 would become splice(-1, 1) and take away the last item. A place
      // past the end removes nothing.
      if (place >= 1) list(block).splice(place - 1, 1)
    },
    data_deletealloflist: block => list(block).splice(0),
    control_wait(block) {
      outcome.seconds += Math.max(0, number(block, 'DURATION'))
    },
    control_wait_until(block) {
      // Nothing else runs that could change the condition, so one that is false now would hang the
      // program.
      if (!isTrue(block, 'CONDITION')) throw new Unsure()
    },
    control_repeat(block) {
      // TIMES is worked out once, before the first pass, and rounded: 2.5 gives three passes.
      for (let left = Math.round(number(block, 'TIMES')); left > 0; left--) run(block, 'SUBSTACK')
    },
    control_repeat_until(block) {
      // The condition is worked out anew before each pass. The limits in runAll stop a loop that
      // goes on too long, for which its body needs at least one block.
      while (!isTrue(block, 'CONDITION')) run(block, 'SUBSTACK')
    },
    control_if(block) {
      if (isTrue(block, 'CONDITION')) run(block, 'SUBSTACK')
    },
    control_if_else: block => run(block, isTrue(block, 'CONDITION') ? 'SUBSTACK' : 'SUBSTACK2'),
  }
  function runAll(blocks: readonly ScriptBlock[]): void {
    for (const block of blocks) {
      const items = [...lists.values()].flat().length
      // Looked at before each block, so a block may overstep a limit and the next one ends the
      // calculation. Steps count over the start and all passes, items over all lists together.
      if (++steps > 400 || items > 25 || outcome.seconds > 0.3 || outcome.sent.join().length > 600)
        throw new Unsure()
      commands[block.type]!(block)
    }
  }

  runAll(program.start)
  for (let pass = 0; pass < passes; pass++) runAll(program.loop ?? [])
  return outcome
}
