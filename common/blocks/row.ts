/**
 * How a block is described. The rows of the table are plain data: the palette draws them, programs run by their
 * opcodes and argument names, and project files store them, so names and stored values never change, however they are
 * spelled. Message ids are ours.
 */
export interface BlockRow {
  readonly opcode: string
  readonly category: Category
  readonly shape: Shape
  /** Sits in another block's input and never in the palette. */
  readonly shadow?: true
  /** One text for each line of the block: message ids or literal texts. */
  readonly message: readonly string[]
  /** In the order of the placeholders, line after line. */
  readonly args: readonly Arg[]
  /** The reporter has a box in the palette that shows its value on the stage. */
  readonly monitor?: Monitor
  /** Instead of the colours of its category. */
  readonly colour?: string
}

/** The colour set that a block takes. */
export type Category =
  | 'motion'
  | 'looks'
  | 'sounds'
  | 'event'
  | 'control'
  | 'sensing'
  | 'operators'
  | 'location'
  | 'data'
  | 'data_lists'
  | 'more'
  | 'pen'
  | 'rovik'
  | 'textField'

/** A cap ends its script: nothing goes below it. The last four are reporters, by what they report. */
export type Shape = 'hat' | 'stack' | 'cap' | 'number' | 'text' | 'any' | 'boolean'

export type Arg = InputArg | StackArg | FieldArg | ImageArg

/** A place for a reporter, filled with a shadow block until one is dropped there. */
export interface InputArg {
  readonly input: string
  readonly shadow?: string
  /** What the shadow holds at first: a message id or a literal text. */
  readonly value?: string
  readonly check?: 'Boolean' | 'Number'
}

/** A place for a script inside the block. */
export interface StackArg {
  readonly stack: string
}

/** Something that is chosen or typed on the block itself. */
export interface FieldArg {
  readonly field: string
  readonly kind: FieldKind
  readonly value?: string
  readonly min?: number
  readonly max?: number
  readonly whole?: true
  readonly options?: readonly Option[]
  /** Entries of the open project, after the options. */
  readonly list?: ProjectList
  /** Stands in for the whole menu while no project answers for its list. */
  readonly withoutProject?: readonly Option[]
  readonly variable?: VariableKind
  /** Offers only variables of which each student has a value of their own. */
  readonly ownValues?: true
}

/** A picture from the media folder, 40 by 40 unless it says otherwise. */
export interface ImageArg {
  readonly image: string
  readonly size?: number
}

/**
 * "variable" chooses among the variables of a kind, "label" shows a name that the block itself can't change; "part" is
 * a text that can be removed; "number dropdown" takes a typed number as well as an option.
 */
export type FieldKind =
  | 'dropdown'
  | 'variable'
  | 'label'
  | 'text'
  | 'part'
  | 'number'
  | 'number dropdown'
  | 'slider'
  | 'angle'
  | 'colour'
  | 'matrix'
  | 'note'

export type ProjectList = 'sounds' | 'costumes' | 'backdrops' | 'sprites'

/** What a variable is, as project files store it; the empty text is a plain variable. */
export type VariableKind = '' | 'list' | 'broadcast_msg' | 'cloud_variable' | 'cloud_list'

export interface Option {
  /** A message id or a literal text. */
  readonly text: string
  readonly value: string
  /** Offered only while this is edited. */
  readonly on?: 'sprite' | 'stage'
}

/** Which monitor shows the reporter: one for all, one for each sprite, or that of the variable in a field. */
export type Monitor = { readonly id: string; readonly perSprite: boolean } | { readonly variableIn: string }

/** Options whose message ids are the prefix and their value: "left-right" of MOTION_STYLE is MOTION_STYLE_LEFT_RIGHT. */
export function options(prefix: string, ...values: string[]): Option[] {
  return values.map(value => ({ value, text: messageId(`${prefix}_${value}`) }))
}

/** Options that read as they are stored. */
export function literals(...values: string[]): Option[] {
  return values.map(value => ({ value, text: value }))
}

function messageId(name: string): string {
  return name
    .toUpperCase()
    .replace(/[^A-Z0-9]+/g, '_')
    .replace(/_$/, '')
}

/** An input with a shadow: `input('STEPS', 'math_number', 50)`. */
export function input<const N extends string, const S extends string>(
  name: N,
  shadow: S,
  value?: string | number,
) {
  const arg: { readonly input: N; readonly shadow: S; readonly value?: string } =
    value === undefined ? { input: name, shadow } : { input: name, shadow, value: String(value) }
  return arg
}

export const number = <const N extends string>(name: N, value: string | number = '') =>
  input(name, 'math_number', value)

export const text = <const N extends string>(name: N, value: string | number = '') =>
  input(name, 'text', value)

/** A six-sided place, which only takes booleans and is empty at first. */
export const condition = <const N extends string>(name: N) => ({ input: name, check: 'Boolean' }) as const

export const stack = <const N extends string>(name: N) => ({ stack: name }) as const

export const dropdown = <const N extends string>(name: N, choices: readonly Option[]) =>
  ({ field: name, kind: 'dropdown', options: choices }) as const

export const variable = <const N extends string, const V extends VariableKind>(name: N, kind: V) =>
  ({ field: name, kind: 'variable', variable: kind }) as const

type Row<C, O, A> = {
  readonly opcode: O
  readonly category: C
  readonly shape: Shape
  readonly message: readonly string[]
  readonly args: A
}

/**
 * Makes the rows of one category: `row('motion_movesteps', 'stack', number('STEPS', 50))`. The message id is the
 * opcode in capitals; a row whose text has another name, or several lines, says so: `{ ...row(…), message: […] }`.
 */
export function rowsOf<const C extends Category>(category: C) {
  return <const O extends string, const A extends readonly Arg[]>(
    opcode: O,
    shape: Shape,
    ...args: A
  ): Row<C, O, A> => ({
    opcode,
    category,
    shape,
    message: [messageId(opcode.replace(/^operator_/, 'operators_'))],
    args,
  })
}

/** A menu that sits in an input of another block and holds nothing but one field. */
export function menuOf<const C extends Category>(category: C) {
  return <const O extends string, const F extends FieldArg>(opcode: O, field: F) =>
    ({ opcode, category, shape: 'text', shadow: true, message: ['%1'], args: [field] }) as const
}
