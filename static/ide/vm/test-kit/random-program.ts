/*
 * Builds small projects whose scripts are drawn at random from a seed, and edits them at random
 * while they run. Numbers from one seeded source choose the blocks, which first stand as nested
 * tuples and are then written as linked records straight into each sprite's block container.
 * Nesting, calls and messages are limited so that a program can branch, recurse and broadcast
 * without a step going on for ever. The edits draw from the same source as the program, so their
 * outcome also depends on how much was drawn before them.
 */
import type { BlockRecord } from '../block-records'
import type { DrawableTarget } from '../drawable-target'
import type { VirtualMachine } from '../virtual-machine'
import { addVariables } from './run'
import { type Argument, type Block, field, list, message, variable } from './script'
import { addTarget, smallProject } from './stage-and-sprite'

const typedNumbers = [0, 1, -1, 2, 3.5, 10, 100, -0.5]
const typedTexts = [
  '0',
  '1',
  '50',
  ' 7 ',
  '',
  'abc',
  'ABC',
  'b',
  'true',
  '-3.5',
  '1e2',
  'Infinity',
  'last',
  '2',
]
const globals = ['x', 'y', 'z']
const messages = ['go', 'stop', 'again']
/**
 * No script made here listens for this one. It also keeps the list of sendable messages from being
 * empty where no other is allowed.
 */
const unheard = 'nobody hears this'
const call = (opcode: string, args: Record<string, Argument> = {}): Block => [opcode, args]
const numbers = { LIST: list('numbers') }
const parameter = (name: string) => call('argument_reporter_string_number', { VALUE: field(name) })

/** Random numbers that are the same each time. */
export function dice(seed: number) {
  // For seed 0 the state starts at 1 and becomes 1103527590; without its low 8 bits that is
  // 4310654, and divided by 0x800000 it gives about 0.514. Picking from three items then takes
  // index 1.
  let state = seed * 7919 + 1
  const next = () => {
    // Math.imul keeps the low 32 bits of the product, which a plain multiplication would round
    // away. The mask leaves 31 bits, so the state is never negative.
    state = (Math.imul(state, 1103515245) + 12345) & 0x7fffffff
    // The 23 bits left are divided by 2 to the 23rd, so the result stays below 1 and a pick never
    // runs past the end of its list. The low bits of such a generator repeat after short periods
    // and are dropped.
    return (state >>> 8) / 0x800000
  }
  return {
    chance: (share: number) => next() < share,
    pick: <Item>(items: readonly Item[]): Item => items[Math.floor(next() * items.length)]!,
  }
}

type Dice = ReturnType<typeof dice>

/** Writes the blocks of random scripts. Whatever goes round for ever moves the sprite, so that each step ends. */
function author({ chance, pick }: Dice, sent: readonly string[]) {
  // About 20% of the values are numbers, 16% texts, 26% variables and 38% reporters, since each
  // test only sees what the one before let through. A reporter gets the next depth, and from depth
  // 4 on there are only numbers, which ends the recursion.
  const value = (depth = 0): Argument => {
    if (depth > 3 || chance(0.2)) return pick(typedNumbers)
    if (chance(0.2)) return pick(typedTexts)
    if (chance(0.4)) return read(pick([...globals, 'own']))
    return pick(reporters)(depth + 1)
  }
  const read = (id: string) => call('data_variable', { VARIABLE: variable(id) })
  const ofTwo = (depth: number) => ({ NUM1: value(depth), NUM2: value(depth) })
  // Conditions and values call each other, and the lists they pick from are declared further down.
  // That works because nothing is drawn until the whole author function has returned.
  const truth = (depth = 0): Block => pick(conditions)(depth)
  const conditions: ((depth: number) => Block)[] = [
    depth => {
      const operator = field(pick(['<', '>', '=', '<=', '>=', '==']))
      return call('operator_compare', { OPERAND1: value(depth), OPERATOR: operator, OPERAND2: value(depth) })
    },
    depth => {
      const opcode = pick([
        'operator_lt',
        'operator_gt',
        'operator_equals',
        'operator_gt_equals',
        'operator_lt_equals',
      ])
      return call(opcode, { OPERAND1: value(depth), OPERAND2: value(depth) })
    },
    depth => {
      // From depth 3 on variables stand in for the nested conditions. Without this limit "and",
      // "or" and "not" could go on nesting, as they do not pass through the depth test for values.
      const [OPERAND1, OPERAND2] = depth > 2 ? [read('x'), read('y')] : [truth(depth + 1), truth(depth + 1)]
      return call(pick(['operator_and', 'operator_or']), { OPERAND1, OPERAND2 })
    },
    depth => call('operator_not', { OPERAND: depth > 2 ? read('z') : truth(depth + 1) }),
    depth => call('data_listcontainsitem', { ...numbers, ITEM: value(depth) }),
    depth => call('operator_contains', { STRING1: value(depth), STRING2: value(depth) }),
    () => call('argument_reporter_boolean', { VALUE: field('flag') }),
  ]
  const reporters: ((depth: number) => Block)[] = [
    depth => call('operator_arith', { ...ofTwo(depth), OPERATOR: field(pick(['+', '-', '*', '/'])) }),
    depth =>
      call(pick(['operator_add', 'operator_subtract', 'operator_multiply', 'operator_mod']), ofTwo(depth)),
    depth =>
      call('operator_mathop', { OPERATOR: field(pick(['abs', 'floor', 'sqrt', 'none'])), NUM: value(depth) }),
    depth => call('operator_round', { NUM: value(depth) }),
    depth => call('operator_join', { STRING1: pick(typedTexts), STRING2: value(depth) }),
    depth => call('operator_letter_of', { LETTER: value(depth), STRING: value(depth) }),
    depth => call('operator_length', { STRING: value(depth) }),
    depth => call('data_itemoflist', { ...numbers, INDEX: value(depth) }),
    depth => call('data_itemnumoflist', { ...numbers, ITEM: value(depth) }),
    () => call('data_lengthoflist', numbers),
    () => call('data_listcontents', numbers),
    () => parameter('count'),
    () => call(pick(['motion_xposition', 'motion_yposition', 'motion_direction', 'looks_size'])),
    () => call('looks_costumenumbername', { NUMBER_NAME: field(pick(['name', 'number'])) }),
    depth => call('test_later', { VALUE: value(depth) }),
    depth => call('test_number', { VALUE: value(depth) }),
    depth => truth(depth),
  ]

  const move = () => call('motion_changexby', { DX: pick([1, 2, 3]) })
  // One to three commands by default. The depth is handed on unchanged here; it grows only where a
  // command asks for an inner body.
  const body = (depth: number, inBlock: boolean, most = 3): Block[] =>
    Array.from({ length: pick([1, 2, 3].slice(0, most)) }, () => command(depth, inBlock))
  const command = (depth: number, inBlock: boolean): Block => {
    const inner = () => body(depth + 1, inBlock)
    // The 16 plain commands are entered twice so that nesting stays rare: at most 6 of the 38
    // choices have branches or call the custom block. At depth 3 only plain ones are left, which
    // bounds the size of a script.
    const choices = [...plain, ...plain]
    if (depth < 3)
      choices.push(
        () => call('control_repeat', { TIMES: pick([0, 1, 2, 4]), SUBSTACK: inner() }),
        () => call('control_if', { CONDITION: truth(), SUBSTACK: inner() }),
        () => call('control_if_else', { CONDITION: truth(), SUBSTACK: inner(), SUBSTACK2: inner() }),
        () =>
          callBlock(
            inBlock ? call('operator_subtract', { NUM1: parameter('count'), NUM2: 1 }) : pick([1, 2]),
          ),
      )
    // Without screen refresh these might never end.
    if (depth < 3 && !inBlock)
      choices.push(
        () => call('control_repeat_until', { CONDITION: truth(), SUBSTACK: [move(), ...inner()] }),
        () => call('control_forever', { SUBSTACK: [move(), ...inner()] }),
      )
    // The choices are functions, so only the one picked draws numbers for its arguments.
    return pick(choices)()
  }
  const plain: (() => Block)[] = [
    () => call('data_setvariableto', { VARIABLE: variable(pick([...globals, 'own'])), VALUE: value() }),
    () => call('data_changevariableby', { VARIABLE: variable(pick([...globals, 'own'])), VALUE: value() }),
    () => call('data_addtolist', { ...numbers, ITEM: value() }),
    () => call('data_replaceitemoflist', { ...numbers, INDEX: value(), ITEM: value() }),
    () => call('data_insertatlist', { ...numbers, INDEX: value(), ITEM: value() }),
    () => call('data_deleteoflist', { ...numbers, INDEX: value() }),
    () => call(pick(['motion_turnright', 'motion_turnleft']), { DEGREES: pick([15, 90]) }),
    () => call('motion_gotoxy', { X: value(), Y: value() }),
    () => call('looks_nextcostume'),
    () => call('control_wait', { DURATION: pick([0, 0.03, 0.06]) }),
    () => call('control_wait_until', { CONDITION: truth() }),
    () => call('motion_glidesecstoxy', { SECS: 0.06, X: value(), Y: value() }),
    () => call('event_broadcast', { BROADCAST_INPUT: pick(sent) }),
    () => call('event_broadcastandwait', { BROADCAST_INPUT: pick(sent) }),
    () => (chance(0.2) ? call('test_failure') : move()),
    () => (chance(0.3) ? call('control_stop', { STOP_OPTION: field(pick(stops)) }) : move()),
  ]
  // Read only when a plain command is carried out, so it may stand after the list that uses it.
  const stops = ['this script', 'other scripts in sprite']
  return { body, move, truth, callBlock: (count: Argument) => callBlock(count) }

  // Hoisted, so the commands above can use it. The keys c and f have to match the argument ids in
  // the signature.
  function callBlock(count: Argument): Block {
    return call('procedures_call', { c: count, f: truth() })
  }
}

/** Puts a script into the target as records: parsing hundreds of them as XML would take a minute. */
function addScript({ blocks }: DrawableTarget, script: readonly Block[], warp = false): void {
  // Ids count the blocks present, so scripts have to be added before any block is deleted. With
  // b0, b1 and b2 present and b1 removed, the next id would be b2 again and overwrite a record.
  const add = (opcode: string, parent: string | null, fields: BlockRecord['fields'] = {}): BlockRecord => {
    const id = `b${Object.keys(blocks._blocks).length}`
    const record: BlockRecord = {
      id,
      opcode,
      parent,
      fields,
      inputs: {},
      next: null,
      topLevel: !parent,
      shadow: false,
    }
    // Definition, prototype and calls all get the signature, each in an object of its own with the
    // warp value of the script it stands in.
    if (opcode.startsWith('procedures_')) record.mutation = { ...signature, warp }
    blocks._blocks[id] = record
    return record
  }
  // Links the blocks both ways: each names the following one as next, and has the previous one as
  // parent. The first has the block that holds the stack as parent, or null at the top. The answer
  // is the first id, or null for an empty stack.
  const addStack = (stack: readonly Block[], parent: string | null): string | null => {
    let last: BlockRecord | undefined
    let first: string | null = null
    for (const [opcode, args = {}] of stack) {
      const block = add(opcode, last?.id ?? parent)
      first ??= block.id
      if (last) last.next = block.id
      last = block
      for (const [name, argument] of Object.entries(args)) {
        // Fields are told from blocks by their text property, which arrays do not have. The id and
        // variable type of a field, if given, go into the record along with its value.
        if (typeof argument === 'object' && 'text' in argument) {
          const { text: value, ...more } = argument
          block.fields[name] = { name, value, ...more }
          continue
        }
        const inner = isStack(argument) ? addStack(argument, block.id) : addInput(argument, block.id)
        block.inputs[name] = { name, block: inner, shadow: null }
      }
    }
    return first
  }
  // A typed number or text becomes a small block of its own. Its field is called NUM or TEXT, the
  // names by which the random edits find it later.
  const addInput = (argument: string | number | Block, parent: string): string | null => {
    if (typeof argument === 'object') return addStack([argument], parent)
    const [opcode, name] = typeof argument === 'number' ? ['math_number', 'NUM'] : ['text', 'TEXT']
    return add(opcode!, parent, { [name!]: { name: name!, value: String(argument) } }).id
  }
  // A block starts with its opcode, a stack with another block. An empty list counts as a stack
  // and gives a null input.
  const isStack = (argument: Argument): argument is readonly Block[] =>
    Array.isArray(argument) && typeof argument[0] !== 'string'
  // The script needs at least one block, as an empty one has no first id to register.
  blocks._addScript(addStack(script, null)!)
  blocks.resetCache()
}

/**
 * The parts go together by position: %s is c and count, %b is f and flag. The argument reporters
 * name count and flag, the calls c and f, so a change here has to be made there too.
 */
const signature = {
  tagName: 'mutation',
  children: [],
  proccode: 'work %s %b',
  argumentids: '["c","f"]',
  argumentnames: '["count","flag"]',
}

/** A project with two sprites, whose scripts send messages, call themselves, wait and change each other's variables. */
export function randomProgram(seed: number) {
  // One source serves all scripts and the later edits. A draw added or moved anywhere changes
  // everything drawn after it for the same seed.
  const chosen = dice(seed)
  const { chance, pick } = chosen
  const { body, move } = author(chosen, messages)
  const { vm, runtime, stage, cat } = smallProject()
  const dog = addTarget(vm, 'dog', ['lie', 'jump', 'eat'])
  addVariables(stage, { x: 0, y: 1, z: 'abc', numbers: [3, '1', 'b'] })
  for (const id of messages) stage.createVariable(id, id, 'broadcast_msg')
  let count = 0
  // Blocks that exist only for these programs: one answers through a promise, one is rejected, and
  // one gives a higher number at each call, which shows in the values if a block is evaluated once
  // too often or in another order.
  Object.assign(runtime._primitives, {
    test_later: ({ VALUE }: { VALUE: unknown }) => Promise.resolve(VALUE),
    test_failure: () => Promise.reject('no'),
    test_number: () => ++count,
  })
  for (const sprite of [cat, dog]) {
    addVariables(sprite, { own: 0 })
    // Ends the recursion of the custom block, whose calls to itself pass count minus 1. A call
    // with 2 leads to calls with 1 and 0, and the one with 0 stops here before it reaches the
    // random body.
    const isGuarded = call('operator_lt', { OPERAND1: parameter('count'), OPERAND2: 1 })
    // The body of the definition sends only the unheard message. Receiving scripts may call the
    // block, so a heard one could start the script that is calling.
    addScript(
      sprite,
      [
        call('procedures_definition', { custom_block: ['procedures_prototype'] }),
        call('control_if', {
          CONDITION: isGuarded,
          SUBSTACK: [call('control_stop', { STOP_OPTION: field('this script') })],
        }),
        ...author(chosen, [unheard]).body(1, true),
      ],
      chance(0.5),
    )
    // A receiver sends only messages later in the list: the one for "go" may send "stop" and
    // "again", the one for "again" neither. So no chain of messages comes back to its start.
    for (const [place, id] of messages.entries()) {
      if (chance(0.4)) continue
      addScript(sprite, [
        call('event_whenbroadcastreceived', { BROADCAST_OPTION: message(id) }),
        move(),
        // Two that start each other would never end a step.
        ...author(chosen, [...messages.slice(place + 1), unheard]).body(1, false),
      ])
    }
    addScript(sprite, [call('control_start_as_clone'), move(), ...body(1, false)])
    // Clones are made only in this flag script, never by the random commands, so the script that
    // starts a clone does not make more of them.
    const makeClone = chance(0.5) ? [call('control_create_clone_of', { CLONE_OPTION: '_myself_' })] : []
    addScript(sprite, [call('event_whenflagclicked'), ...body(0, false), ...makeClone, ...body(0, false)])
    addScript(sprite, [call('event_whenflagclicked'), ...body(0, false), ...body(0, false)])
  }
  return { vm, edit: () => editRandomly(vm, pick) }
}

/** What a student may do while the program runs: type another number or text, choose another entry, take a block out. */
function editRandomly({ runtime }: VirtualMachine, pick: Dice['pick']): void {
  const { blocks } = pick(runtime.targets.slice(1, 3))
  // Keeps edits out of the custom block. If the 1 that its calls subtract became -2, count would
  // rise from 1 to 3 and 5 and never reach the guard.
  const isScript = (id: string) =>
    blocks.getBlock(blocks.getTopLevelScript(id))?.opcode !== 'procedures_definition'
  const all = Object.values(blocks._blocks).filter(({ id }) => isScript(id))
  // The undefined entry means that an edit may be left out: with three matching blocks, one time
  // in four. It also keeps the list from being empty.
  const field = (name: string) => pick([undefined, ...all.filter(({ fields }) => fields[name])])
  const type = (name: string, value: unknown) => {
    const block = field(name)
    if (block) blocks.changeBlock({ id: block.id, element: 'field', name, value }, runtime)
  }
  type('NUM', pick(['3', '-2', '0.25']))
  type('TEXT', pick(typedTexts))
  // Drawn without regard to the block, so a comparison may get "abs" and a calculation "<".
  type('OPERATOR', pick(['+', '-', '*', '<', '>', '=', 'abs']))
  type('VARIABLE', pick(globals))
  // Without a match the pick gives undefined and nothing is deleted. Deleting comes last because
  // the list of blocks was taken at the start and would still hold the removed one.
  const command = pick(all.filter(({ opcode }) => opcode.startsWith('data_set')))
  if (command) blocks.deleteBlock(command.id)
}
