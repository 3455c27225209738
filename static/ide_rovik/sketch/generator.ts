import * as Blockly from 'blockly/core'
import { type Pin, pins } from './pins'
import { faceSupport } from './support/face'
import { partSupport } from './support/parts'
import { sensorSupport } from './support/sensors'
import type { Supports } from './support/support'
import { valueSupport } from './support/values'

const supports: Supports = { ...valueSupport, ...partSupport, ...faceSupport, ...sensorSupport }

/** How strongly a piece of code holds together; the smaller, the stronger. */
export const Order = { atom: 0, sign: 1, product: 2, sum: 3, comparison: 4, and: 5, or: 6, none: 99 } as const
type OrderValue = (typeof Order)[keyof typeof Order]

export type Kind = 'number' | 'text' | 'condition'
export type Value = [code: string, order: OrderValue]
type Statement = (block: Blockly.Block, sketch: Sketch) => string
type Reporter = (block: Blockly.Block, sketch: Sketch) => Value

/** What the blocks of one category become. */
export interface BlockCode {
  statements?: Record<string, Statement>
  reporters?: Record<string, Reporter>
  /** Reporters of texts; all others report what their connection says. */
  texts?: readonly string[]
}

interface VariableInfo {
  name: string
  realName: string
  isList: boolean
  holdsText: boolean
}

/** Reports what a variable or a list holds. */
const heldValue = /^data_(variable|itemoflist)(_cloud)?$/

const number = (text: string) => (text.trim() === '' ? Number.NaN : Number(text))

/** Whole numbers would be calculated in two bytes and overflow soon. */
const isWhole = (code: string) => /^-?\d+$/.test(code)

/** Turns the blocks of a workspace into a program for the robot's board, complete in itself. */
export class Sketch extends Blockly.CodeGenerator {
  private readonly needed = new Set<string>()
  private readonly usedPins = new Set<Pin>()
  private readonly setupLines = new Set<string>()
  private readonly variables = new Map<string, VariableInfo>()
  private readonly textTypes = new Set<string>(['text'])
  private loops = 0

  constructor(
    private readonly workspace: Blockly.Workspace,
    categories: readonly BlockCode[],
  ) {
    super('Arduino')
    this.INDENT = '  '
    for (const { statements = {}, reporters = {}, texts = [] } of categories) {
      for (const [type, write] of Object.entries(statements))
        this.forBlock[type] = block => write(block, this)
      for (const [type, write] of Object.entries(reporters)) this.forBlock[type] = block => write(block, this)
      for (const type of texts) this.textTypes.add(type)
    }
    this.nameVariables()
    this.findTexts()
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
      this.variables.set(variable.getId(), { name, realName, isList, holdsText: false })
    }
  }

  /** A variable that ever takes a text holds texts, and so does one that takes its value. */
  private findTexts(): void {
    const writers = this.workspace
      .getAllBlocks(false)
      .filter(({ type }) => /^data_(setvariableto|addtolist|insertatlist|replaceitemoflist)/.test(type))
    for (let changed = true; changed; ) {
      changed = false
      for (const block of writers) {
        const variable = this.variable(block)
        const value = block.getInputTargetBlock(block.getInput('VALUE') ? 'VALUE' : 'ITEM')
        if (!variable || variable.holdsText || !value || this.kindOf(value) !== 'text') continue
        variable.holdsText = changed = true
      }
    }
  }

  /** The variable or list that the block names. */
  variable(block: Blockly.Block): VariableInfo | undefined {
    const field = [...block.getFields()].find(field => field.referencesVariables())
    return this.variables.get(String(field?.getValue()))
  }

  kindOf(block: Blockly.Block): Kind {
    if (block.type === 'text') return Number.isNaN(number(block.getFieldValue('TEXT'))) ? 'text' : 'number'
    if (heldValue.test(block.type)) return this.variable(block)?.holdsText ? 'text' : 'number'
    if (this.textTypes.has(block.type)) return 'text'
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
    if (value.type === 'text') {
      const typed = number(value.getFieldValue('TEXT'))
      return this.literal(typed, order)
    }
    const kind = this.kindOf(value)
    if (kind === 'number') return this.valueToCode(block, input, order) || '0'
    if (kind === 'text') return this.call('toNumber', this.valueToCode(block, input, Order.none))
    return `(${this.valueToCode(block, input, Order.or)} ? 1 : 0)`
  }

  literal(value: number, order: OrderValue = Order.none): string {
    const code = Number.isFinite(value) ? String(value) : '0'
    return value < 0 && order <= Order.sign ? `(${code})` : code
  }

  /** A number with a fraction, so that a calculation with it has one, too. */
  fraction(block: Blockly.Block, input: string, order: OrderValue): string {
    const code = this.number(block, input, order)
    if (isWhole(code)) return `${code}.0`
    const calculated = /^operator_(arith|add|subtract|multiply|divide|power|mod|mathop|random)/
    const type = block.getInputTargetBlock(input)?.type ?? ''
    return calculated.test(type) || heldValue.test(type) || /^-?[\d.]+$/.test(code)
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
    if (kind === 'number') return this.call('toText', this.number(block, input))
    return `(${this.valueToCode(block, input, Order.or)} ? "true" : "false")`
  }

  /** A text that others can be added to. */
  string(block: Blockly.Block, input: string): string {
    const code = this.text(block, input)
    return /^[("]/.test(code) ? `String(${code})` : code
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
    if (used.some(({ isList }) => isList)) this.need('List')
    const parts = [
      '#include <Arduino.h>',
      [...this.usedPins].map(pin => `const byte ${pin} = ${pins[pin]};`).join('\n'),
      [...this.needed]
        .map(name => supports[name]!.code)
        .filter(Boolean)
        .join('\n\n'),
      used.map(declaration).join('\n'),
      `void setup() {\n${setup}${start}}`,
      `void loop() {\n${loop}}`,
    ]
    return `${parts.filter(Boolean).join('\n\n')}\n`
  }
}

function declaration({ name, realName, isList, holdsText }: VariableInfo): string {
  const type = holdsText ? 'String' : 'double'
  const comment = realName.replace(/[\r\n\\]+/g, ' ')
  return `${isList ? `List<${type}>` : type} ${name}${holdsText || isList ? '' : ' = 0'}; // ${comment}`
}

/** A text as C++ writes it. */
function quoted(text: string): string {
  const safe = text
    .replace(/[\\"]/g, '\\$&')
    // biome-ignore lint/suspicious/noControlCharactersInRegex: exactly these have to go
    .replace(/[\x00-\x1f\x7f]/g, sign => `\\${sign.charCodeAt(0).toString(8).padStart(3, '0')}`)
  return `"${safe}"`
}
