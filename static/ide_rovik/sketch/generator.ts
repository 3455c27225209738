import * as Blockly from 'blockly/core'
import type { Opcode } from '#common/blocks/table'
import type { RobotOpcode } from '../blocks/rows'
import { type Pin, pins } from './pins'
import { faceSupport } from './support/face'
import { listSupport } from './support/lists'
import { partSupport } from './support/parts'
import { sensorSupport } from './support/sensors'
import type { Supports } from './support/support'
import { valueSupport } from './support/values'

const supports: Supports = {
  ...valueSupport,
  ...listSupport,
  ...partSupport,
  ...faceSupport,
  ...sensorSupport,
}

/** How strongly a piece of code holds together; the smaller, the stronger. */
export const Order = { atom: 0, sign: 1, product: 2, sum: 3, comparison: 4, and: 5, or: 6, none: 99 } as const
type OrderValue = (typeof Order)[keyof typeof Order]

/** What a block reports; a value may be any of the others. */
export type Kind = 'number' | 'text' | 'condition' | 'value'
export type Value = [code: string, order: OrderValue]
type Statement = (block: Blockly.Block, sketch: Sketch) => string
type Reporter = (block: Blockly.Block, sketch: Sketch) => Value

export type KindOf = Kind | ((block: Blockly.Block, sketch: Sketch) => Kind)

/** By opcodes, which project files store, as they do the names of inputs and fields that the code is made of. */
export type ByOpcode<Entry> = { [O in Opcode | RobotOpcode]?: Entry }

/** What the blocks of one category become. */
export interface BlockCode {
  statements?: ByOpcode<Statement>
  reporters?: ByOpcode<Reporter>
  /** What reporters report that is neither a number nor a condition; some are numbers only now and then. */
  kinds?: ByOpcode<KindOf>
}

interface VariableInfo {
  name: string
  realName: string
  isList: boolean
  /** It never holds anything else. */
  isNumber: boolean
}

/** Fields of the blocks that are typed into others. */
const typedFields = ['TEXT', 'NUM', 'NOTE']

/** What is typed in the block. */
export function typedIn(block: Blockly.Block | null): string | undefined {
  const name = typedFields.find(field => block?.getField(field))
  return name && block?.getFieldValue(name)
}

/** Whole numbers would be calculated in two bytes and overflow soon. */
const isWhole = (code: string) => /^-?\d+$/.test(code)

/** Turns the blocks of a workspace into a program for the robot's board, complete in itself. */
export class Sketch extends Blockly.CodeGenerator {
  private readonly needed = new Set<string>()
  private readonly usedPins = new Set<Pin>()
  private readonly setupLines = new Set<string>()
  private readonly variables = new Map<string, VariableInfo>()
  private readonly kinds: Record<string, KindOf> = {}
  private loops = 0

  constructor(
    private readonly workspace: Blockly.Workspace,
    categories: readonly BlockCode[],
  ) {
    super('Arduino')
    this.INDENT = '  '
    for (const { statements = {}, reporters = {}, kinds = {} } of categories) {
      for (const [type, write] of Object.entries(statements))
        this.forBlock[type] = block => write(block, this)
      for (const [type, write] of Object.entries(reporters)) this.forBlock[type] = block => write(block, this)
      Object.assign(this.kinds, kinds)
    }
    this.nameVariables()
    this.findNumbers()
  }

  /** The scripts below one another. */
  override scrub_(block: Blockly.Block, code: string, thisOnly?: boolean): string {
    const next = block.nextConnection?.targetBlock()
    return code + (next && !thisOnly ? String(this.blockToCode(next)) : '')
  }

  /** Blocks that mean nothing to the robot stay as a comment. */
  override blockToCode(block: Blockly.Block | null, thisOnly?: boolean): string | [string, number] {
    if (!block || Object.hasOwn(this.forBlock, block.type)) return super.blockToCode(block, thisOnly)
    const words = block
      .toString()
      .replace(/[\r\n\\]+/g, ' ')
      .replaceAll('*/', '* /')
    if (block.outputConnection) return [`0 /* ${words} */`, Order.none]
    return this.scrub_(block, `// ${words}\n`, thisOnly)
  }

  private nameVariables(): void {
    for (const variable of this.workspace.getVariableMap().getAllVariables()) {
      const realName = variable.getName()
      const plain = `my_${realName.replace(/\W+/g, '_').replace(/^_+|_+$/g, '')}`
      const taken = new Set([...this.variables.values()].map(({ name }) => name))
      let name = plain
      for (let count = 1; name === 'my_' || taken.has(name); count++) name = `${plain}${count}`
      const isList = variable.getType().endsWith('list')
      this.variables.set(variable.getId(), { name, realName, isList, isNumber: !isList })
    }
  }

  /** A variable that ever takes anything but a number may hold all kinds, and so may one that takes its value. */
  private findNumbers(): void {
    const writers = this.workspace
      .getAllBlocks(false)
      .filter(({ type }) => type.startsWith('data_setvariableto'))
    for (let changed = true; changed; ) {
      changed = false
      for (const block of writers) {
        const variable = this.variable(block)
        const value = block.getInputTargetBlock('VALUE')
        if (!variable?.isNumber || !value || this.kindOf(value) === 'number') continue
        variable.isNumber = false
        changed = true
      }
    }
  }

  /** The variable or list that the block names. */
  variable(block: Blockly.Block): VariableInfo | undefined {
    const field = [...block.getFields()].find(field => field.referencesVariables())
    return this.variables.get(String(field?.getValue()))
  }

  kindOf(block: Blockly.Block): Kind {
    const kind = this.kinds[block.type]
    if (kind) return typeof kind === 'string' ? kind : kind(block, this)
    return block.outputConnection?.getCheck()?.includes('Boolean') ? 'condition' : 'number'
  }

  /** Puts what stands behind the name into the sketch, and hands the name back. */
  need(name: string): string {
    if (this.needed.has(name)) return name
    const { needs = [], pins: used = [], setup = [] } = supports[name]!
    for (const other of needs) this.need(other)
    for (const pin of used) this.usedPins.add(pin)
    for (const line of setup) this.setupLines.add(line)
    this.needed.add(name)
    return name
  }

  call(name: string, ...args: string[]): string {
    return `${this.need(name)}(${args.join(', ')})`
  }

  number(block: Blockly.Block, input: string, order: OrderValue = Order.none): string {
    const value = block.getInputTargetBlock(input)
    if (!value) return '0'
    const typed = typedIn(value)
    if (typed !== undefined) return this.literal(Number(typed), order)
    const kind = this.kindOf(value)
    if (kind === 'number') return this.valueToCode(block, input, order) || '0'
    if (kind === 'condition') return `(${this.valueToCode(block, input, Order.or)} ? 1 : 0)`
    return this.call('toNumber', this.valueToCode(block, input, Order.none))
  }

  literal(value: number, order: OrderValue = Order.none): string {
    const code = Number.isFinite(value) ? String(value) : '0'
    // Larger whole numbers are none for the board.
    const known = isWhole(code) && Math.abs(value) >= 2 ** 31 ? `${code}.0` : code
    return value < 0 && order <= Order.sign ? `(${known})` : known
  }

  /** A number with a fraction, so that a calculation with it has one, too. */
  fraction(block: Blockly.Block, input: string, order: OrderValue): string {
    const code = this.number(block, input, order)
    if (isWhole(code)) return `${code}.0`
    const calculated =
      /^(operator_(arith|add|subtract|multiply|divide|power|mod|mathop|random)|data_variable)/
    const type = block.getInputTargetBlock(input)?.type ?? ''
    return calculated.test(type) || /^(toNumber\(|-?[\d.]+$)/.test(code)
      ? code
      : `(double)${this.number(block, input, Order.sign)}`
  }

  /** A text, or what C++ takes for one. */
  text(block: Blockly.Block, input: string): string {
    const value = block.getInputTargetBlock(input)
    if (!value) return '""'
    if (value.type === 'text') return quoted(value.getFieldValue('TEXT'))
    const kind = this.kindOf(value)
    if (kind === 'text') return this.valueToCode(block, input, Order.none)
    if (kind === 'condition') return `(${this.valueToCode(block, input, Order.or)} ? "true" : "false")`
    return this.call(
      'toText',
      kind === 'number' ? this.number(block, input) : this.valueToCode(block, input, Order.none),
    )
  }

  /** A text that others can be added to. */
  string(block: Blockly.Block, input: string): string {
    const code = this.text(block, input)
    return /^[("]/.test(code) ? `String(${code})` : code
  }

  /** Whatever it is, as that. A single typed digit is a letter as well, which lists show close to others. */
  value(block: Blockly.Block, input: string): string {
    this.need('Value')
    const value = block.getInputTargetBlock(input)
    const isNumber = !value || this.kindOf(value) === 'number'
    if (value?.type === 'text' && !(isNumber && value.getFieldValue('TEXT').length > 1))
      return this.text(block, input)
    return isNumber ? this.number(block, input) : this.valueToCode(block, input, Order.none)
  }

  condition(block: Blockly.Block, input: string, order: OrderValue = Order.none): string {
    return this.valueToCode(block, input, order) || 'false'
  }

  /** What is chosen in a menu. An opened project may hold anything, and none of it may be code. */
  option(block: Blockly.Block, field: string): string {
    const value = String(block.getFieldValue(field))
    return /^\w+$/.test(value) ? value : '0'
  }

  /** A name for the counter of a loop. */
  counter(): string {
    return `turn${++this.loops}`
  }

  /** The sketch with everything that its blocks need. */
  write(): string {
    const programs = this.workspace.getBlocksByType('rovik_start', true)
    const join = (stack: string) => programs.map(program => this.statementToCode(program, stack)).join('')
    const [start, loop] = [join('SUBSTACK'), join('SUBSTACK2')]
    const setup = [...this.setupLines].map(line => `  ${line}\n`).join('')
    const used = [...this.variables.values()].filter(({ name }) =>
      new RegExp(`\\b${name}\\b`).test(start + loop),
    )
    for (const variable of used) if (!variable.isNumber) this.need(typeOf(variable))
    const parts = [
      '#include <Arduino.h>',
      [...this.usedPins].map(pin => `const byte ${pin} = ${pins[pin]};`).join('\n'),
      ...(['types', 'code'] as const).flatMap(part => [...this.needed].map(name => supports[name]![part])),
      used.map(declaration).join('\n'),
      `void setup() {\n${setup}${start}}`,
      `void loop() {\n${loop}}`,
    ]
    return `${parts.filter(Boolean).join('\n\n')}\n`
  }
}

const typeOf = ({ isList, isNumber }: VariableInfo) => (isList ? 'List' : isNumber ? 'double' : 'Value')

function declaration(variable: VariableInfo): string {
  const comment = variable.realName.replace(/[\r\n\\]+/g, ' ')
  return `${typeOf(variable)} ${variable.name}${variable.isList ? '' : ' = 0'}; // ${comment}`
}

/** A text as C++ writes it. */
function quoted(text: string): string {
  const safe = text
    .replace(/[\\"]/g, '\\$&')
    // biome-ignore lint/suspicious/noControlCharactersInRegex: exactly these have to go
    .replace(/[\x00-\x1f\x7f]/g, sign => `\\${sign.charCodeAt(0).toString(8).padStart(3, '0')}`)
  return `"${safe}"`
}
