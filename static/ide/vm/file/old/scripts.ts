/*
 * Rewrites nested scripts, where a block is an array with its arguments inside, as a flat record
 * of blocks that point to one another by id. `convert` finds the present opcode, `add` stores the
 * block, and `fill` puts the arguments into their places, which leads back to `stack` or `block`
 * for nested ones. A block is stored before its arguments, because they need its id as their
 * parent. `allBlocks` walks the same arrays to number them for comments, and the arrays' identity
 * links the two walks.
 */
import type { Arg, FieldArg, InputArg, StackArg } from '#common/blocks/row'
import { blockRow, valueFieldOf } from '#common/blocks/table'
import type { StoredBlock, StoredField, StoredInput, StoredValue } from '../document'
import { commands, videoHat } from './commands'

/** [command, …arguments]; an argument is a value, a block, or a list of blocks. */
export type OldBlock = [command: string, ...args: unknown[]]
export type OldScript = [x: number, y: number, blocks: OldBlock[]]

type Blocks = Record<string, StoredBlock>

/** Finds the id of a variable, list or message by its name, and makes one when it is new. */
export type IdOfName = (kind: string, name: string) => string

/**
 * Turns the scripts of one target into blocks. Commands without a counterpart are left out.
 * @param newId gives the blocks their ids
 * @param ids takes them by the old blocks
 */
export function convertScripts(
  scripts: OldScript[],
  idOf: IdOfName,
  newId: () => string,
  ids = new Map<unknown, string>(),
): Blocks {
  const blocks: Blocks = {}
  const converter = new ScriptConverter(blocks, idOf, newId, ids)
  for (const [x, y, stack] of scripts) {
    const top = converter.stack(stack, null)
    // A script whose commands were all left out has no top block and vanishes. For the others this
    // overrides the `topLevel: false` that `add` sets.
    if (top) Object.assign(blocks[top]!, { topLevel: true, x, y })
  }
  return blocks
}

class ScriptConverter {
  constructor(
    readonly blocks: Blocks,
    readonly idOf: IdOfName,
    readonly newId: () => string,
    readonly ids: Map<unknown, string>,
  ) {}

  /** The id of the stack's first block. */
  stack(stack: OldBlock[], parent: string | null): string | null {
    let first: string | null = null
    // The first block has the surrounding block as its parent, later ones the block above them.
    let above = parent
    for (const block of stack) {
      const id = this.block(block, above)
      // Leaving `above` as it is joins the neighbours of a dropped block: in A, motorOn, B, the
      // `next` of A becomes B.
      if (!id) continue
      if (first === null) first = id
      else this.blocks[above!]!.next = id
      above = id
    }
    return first
  }

  block(old: OldBlock, parent: string | null): string | null {
    const id = this.convert(old, parent)
    // The array itself is the key, not its content, so two blocks that look alike stay apart.
    if (id) this.ids.set(old, id)
    return id
  }

  convert([command, ...args]: OldBlock, parent: string | null): string | null {
    if (command === 'procDef') return this.definition(args, parent)
    if (command === 'call') return this.call(args, parent)
    if (command === 'getParam') {
      const opcode = args[1] === 'b' ? 'argument_reporter_boolean' : 'argument_reporter_string_number'
      return this.add({ opcode, fields: { VALUE: [String(args[0])] } }, parent)
    }
    const isVideoHat = command === 'whenSensorGreaterThan' && args[0] === 'video motion'
    // `hasOwn` keeps a command such as "constructor" from finding an inherited member.
    const entry = isVideoHat ? videoHat : Object.hasOwn(commands, command) ? commands[command]! : undefined
    if (!entry) {
      // Its arguments go with it, as they haven't been converted yet.
      console.warn(`Left out a block without a counterpart: ${command}`)
      return null
    }
    if (typeof entry === 'object' && 'inputs' in entry) {
      const id = this.add({ opcode: entry.opcode, inputs: {} }, parent)
      // The sensor's name has already chosen the hat. Without it, the 30 of
      // ['whenSensorGreaterThan', 'video motion', 30] is the first value, as the list of inputs
      // expects.
      const values = isVideoHat ? args.slice(1) : args
      for (const [index, place] of entry.inputs.entries()) this.fill(id, place, values[index])
      return id
    }
    const { opcode, fields: given } = typeof entry === 'string' ? { opcode: entry, fields: {} } : entry
    const fields: Record<string, StoredField> = {}
    for (const [name, value] of Object.entries(given)) fields[name] = [value]
    const id = this.add({ opcode, inputs: {}, fields }, parent)
    const places: readonly Arg[] = blockRow(opcode).args
    // Images, and fields that the command itself fixes, take no argument from the file. Without
    // them the remaining places line up with `args` by position.
    const open = places.filter(place => !('image' in place || ('field' in place && place.field in fields)))
    for (const [index, place] of open.entries()) this.fill(id, place, args[index])
    return id
  }

  add(block: StoredBlock, parent: string | null): string {
    const id = this.newId()
    // `fill` writes into these fresh `inputs` and `fields`, so they must exist. `block` is spread
    // last and wins over the defaults.
    this.blocks[id] = { next: null, parent, inputs: {}, fields: {}, topLevel: false, shadow: false, ...block }
    return id
  }

  fill(id: string, place: Arg, argument: unknown): void {
    const { inputs, fields } = this.blocks[id]!
    if ('field' in place) fields![place.field] = this.field(place, argument)
    else if ('stack' in place) {
      // A branch that is empty, or whose blocks were all left out, gets no input.
      const branch = Array.isArray(argument) ? this.stack(argument, id) : null
      if (branch) inputs![(place as StackArg).stack] = [2, branch]
    } else if ('input' in place) {
      const input = this.input(place, argument, id)
      if (input) inputs![place.input] = input
    }
  }

  field({ variable, options = [] }: FieldArg, argument: unknown): StoredField {
    const value = String(argument ?? '')
    if (variable !== undefined) return [value, this.idOf(variable, value)]
    // Menus store capitals now, and no blanks.
    const plain = (text: string) => text.toLowerCase().replaceAll(' ', '')
    // "minute" finds the option "MINUTE"; a value that fits no option is kept as it is.
    return [options.find(option => plain(option.value) === plain(value))?.value ?? value]
  }

  /**
   * The leading number tells what the input holds: 1 a shadow alone, 2 a block without a shadow, 3
   * a block that covers a shadow.
   */
  input({ shadow }: InputArg, argument: unknown, id: string): StoredInput | undefined {
    const block = Array.isArray(argument) ? this.block(argument as OldBlock, id) : null
    // Nobody chose the message that a reporter covers.
    if (!shadow || (block && shadow === 'event_broadcast_menu')) return block ? [2, block] : undefined
    // An array is not passed on as a value, so the shadow under a block, or in place of one that
    // was left out, takes its default.
    const value = this.shadow(shadow, Array.isArray(argument) ? undefined : argument, id)
    return block ? [3, block, value] : [1, value]
  }

  shadow(opcode: string, value: unknown, parent: string): string {
    // An extension's menu holds a field of its own name.
    const name = valueFieldOf(opcode) ?? opcode.split('_menu_')[1]!
    const place = blockRow(opcode)?.args.find((arg): arg is FieldArg => 'field' in arg && arg.field === name)
    const given = opcode === 'colour_picker' && typeof value === 'number' ? colour(value) : value
    const field = this.field(place ?? { field: name, kind: 'dropdown' }, given ?? place?.value)
    return this.add({ opcode, fields: { [name]: field }, shadow: true }, parent)
  }

  /** ["procDef", text, names, default values, without screen refresh] */
  definition([text, names, defaults, warp]: unknown[], parent: string | null): string {
    const parameters = (Array.isArray(names) ? names : []).map(String)
    const kinds = parameterKinds(String(text))
    // The definition holds the prototype, and the prototype holds one reporter for each parameter
    // name. Names and kinds are matched by position.
    const definition = this.add({ opcode: 'procedures_definition', inputs: {} }, parent)
    const mutation = {
      ...callMutation(String(text), warp === true),
      argumentnames: JSON.stringify(parameters),
      argumentdefaults: JSON.stringify(defaults ?? []),
    }
    const prototype = this.add(
      { opcode: 'procedures_prototype', inputs: {}, shadow: true, mutation },
      definition,
    )
    this.blocks[definition]!.inputs!.custom_block = [1, prototype]
    for (const [index, name] of parameters.entries()) {
      const opcode = kinds[index] === 'b' ? 'argument_reporter_boolean' : 'argument_reporter_string_number'
      const reporter = this.add({ opcode, fields: { VALUE: [name] }, shadow: true }, prototype)
      this.blocks[prototype]!.inputs![parameterId(index)] = [1, reporter]
    }
    return definition
  }

  /** ["call", text, …arguments] */
  call([text, ...args]: unknown[], parent: string | null): string {
    const mutation = callMutation(String(text), false)
    const id = this.add({ opcode: 'procedures_call', inputs: {}, mutation }, parent)
    // The placeholders in the text decide how many inputs there are. A `%b` without a block stays
    // empty, as it has no shadow; the other kinds hold a text.
    for (const [index, kind] of parameterKinds(String(text)).entries()) {
      const place: InputArg = { input: parameterId(index), shadow: kind === 'b' ? undefined : 'text' }
      this.fill(id, place, args[index])
    }
    return id
  }
}

/** The blocks of a target in the order in which comments count them, those inside others too. */
export function allBlocks(scripts: OldScript[]): OldBlock[] {
  const blocks: OldBlock[] = []
  const visit = (part: unknown): void => {
    if (!Array.isArray(part)) return
    // A block begins with its command, a list of blocks with an array. A block counts before what
    // is inside it: ['doIf', ['<', 1, 2], [['show']]] gives doIf 0, < 1 and show 2.
    const isBlock = typeof part[0] === 'string'
    if (isBlock) blocks.push(part as OldBlock)
    // The names of a definition's parameters are a list of texts too.
    if (part[0] !== 'procDef') for (const inner of part) visit(inner)
  }
  for (const [, , stack] of scripts) visit(stack)
  return blocks
}

/**
 * Definitions and calls both name their inputs through this, so the two fit together. Index 0
 * gives "parameter1".
 */
const parameterId = (index: number) => `parameter${index + 1}`

/** The letters of "%n", "%s" and "%b" in a procedure's text. */
function parameterKinds(text: string): string[] {
  return [...text.matchAll(/%([nsbm])/g)].map(([, kind]) => kind!)
}

/**
 * Serves definition and call alike, so that their texts agree: "add %n if %b" becomes "add %s if
 * %b" with the ids parameter1 and parameter2. A menu's suffix goes too: "%m.key" becomes "%s".
 */
function callMutation(text: string, warp: boolean) {
  return {
    tagName: 'mutation',
    children: [],
    proccode: text.replaceAll(/%(n|m(\.\w+)?)/g, '%s'),
    argumentids: JSON.stringify(parameterKinds(text).map((_, index) => parameterId(index))),
    warp: String(warp),
  }
}

function colour(value: number): StoredValue {
  // The mask keeps the lower 24 bits, so -1 gives #ffffff, and the padding turns 255 into #0000ff.
  return `#${(value & 0xffffff).toString(16).padStart(6, '0')}`
}
