/*
 * Grows random robot programs from a seed. The generators call each other: number, value and truth
 * make what goes into a block, command makes a block, and body makes the scripts inside it. Each
 * level hands on a greater depth, and past a bound the choices are flat, so the recursion ends. A
 * program first fills its lists and some variables, and the start and each pass of the loop end by
 * sending the contents.
 */
import { dice } from '#ide/vm/test-kit/random-program'
import { b, type Content, compare, get, type RobotProgram, type ScriptBlock, say, set } from './robot-script'

/** The variables of random programs: some only ever take numbers. */
export const randomVariables = {
  总数: '',
  n: '',
  x: '',
  名字: '',
  朋友: 'list',
  数: 'list',
  i0: '',
  i1: '',
  i2: '',
} as const

const numbers = [0, 1, 2, 3, 5, 8, 10, 24, 100, 300, 4000, -1, -7, 0.5, 0.1, 2.5, -1.5, 7.5, 33.3, 4100.3]
/**
 * These meet the edges of comparing and converting: texts that differ in case alone, blank ones,
 * and ones like '007' and ' 7 ' that read as the same number. The last holds a quote and a
 * backslash.
 */
const texts = [
  '',
  ' ',
  'a',
  'A',
  'B',
  'abc',
  'ABC',
  '小车',
  '5',
  '12',
  '007',
  ' 7 ',
  '1.50',
  '-3',
  'true',
  'x"\\',
]
const lists = ['朋友', '数']

const change = (VARIABLE: string, VALUE: Content) => b('data_changevariableby', { VARIABLE, VALUE })
const either = (OPERAND1: ScriptBlock, OPERAND2: ScriptBlock) => b('operator_or', { OPERAND1, OPERAND2 })

/** A random program of nested blocks: the same for the same seed. */
export function randomProgram(seed: number): RobotProgram {
  const { chance, pick } = dice(seed)
  const list = () => pick(lists)

  // A depth above 3 ends the recursion with a plain number: number(2) can hold a calculation at 3,
  // that one another at 4, and the operands there are plain.
  const number = (depth: number): Content => {
    if (depth > 3 || chance(0.3)) return pick(numbers)
    if (chance(0.3)) return get(pick(['总数', 'n', 'i0']))
    return pick(calculations)(depth + 1)
  }
  // These use value and truth from further down, which works because no generator is called before
  // all are defined. The arguments of pick are worked out before it chooses, so number(depth) in a
  // list is generated even when another entry is taken.
  const calculations: ((depth: number) => ScriptBlock)[] = [
    depth =>
      b('operator_arith', { NUM1: value(depth), OPERATOR: pick(['+', '-', '*', '/']), NUM2: value(depth) }),
    depth =>
      b('operator_arith', { NUM1: number(depth), OPERATOR: pick(['+', '-', '*']), NUM2: number(depth) }),
    depth =>
      b('operator_power', {
        NUM1: pick([2, 10, -2, 0.5, 3, number(depth)]),
        NUM2: pick([0, 1, 2, 3, 8, 20, -1, -2, get('i0'), b('data_lengthoflist', { LIST: list() })]),
      }),
    () => b('operator_mathop', { OPERATOR: '10 ^', NUM: pick([0, 2, 5, 9, -1, -3, get('i1')]) }),
    depth => b('operator_mod', { NUM1: number(depth), NUM2: number(depth) }),
    depth => b('operator_round', { NUM: pick([0.5, 2.5, -1.5, number(depth)]) }),
    depth =>
      b('operator_mathop', {
        OPERATOR: pick(['abs', 'floor', 'ceiling', 'sqrt']),
        NUM: number(depth),
      }),
    depth => b('operator_length', { STRING: value(depth) }),
    depth => b('data_itemnumoflist', { LIST: list(), ITEM: value(depth) }),
    () => b('data_lengthoflist', { LIST: list() }),
    () => {
      // Both ends are the same, so the draw has one possible result and calculate can answer with
      // FROM.
      const only = pick([3, 0, -2])
      return b('operator_random', { FROM: only, TO: only })
    },
  ]
  const value = (depth: number): Content => {
    if (depth > 3 || chance(0.15)) return pick(texts)
    if (chance(0.3)) return get(pick(['x', '名字']))
    if (chance(0.45)) return number(depth)
    return pick(values)(depth + 1)
  }
  const values: ((depth: number) => ScriptBlock)[] = [
    depth => b('operator_join', { STRING1: value(depth), STRING2: value(depth) }),
    depth => b('operator_letter_of', { LETTER: number(depth), STRING: value(depth) }),
    depth => b('data_itemoflist', { LIST: list(), INDEX: number(depth) }),
    () => b('data_listcontents', { LIST: list() }),
    depth => truth(depth),
  ]
  // Has no bound of its own, so the conditions made of further conditions check the depth
  // themselves: at 4 they become a plain comparison.
  const truth = (depth: number): ScriptBlock => pick(conditions)(depth + 1)
  const conditions: ((depth: number) => ScriptBlock)[] = [
    depth => compare(number(depth), pick(['>', '>=', '==', '<', '<=']), number(depth)),
    depth => compare(value(depth), pick(['>', '>=', '==', '<', '<=']), value(depth)),
    () => compare(pick(texts), pick(['>', '==', '<=']), pick([...texts, get('名字')])),
    depth =>
      depth > 3
        ? compare(get('x'), '==', get('n'))
        : b(pick(['operator_and', 'operator_or']), { OPERAND1: truth(depth), OPERAND2: truth(depth) }),
    depth => (depth > 3 ? compare(get('x'), '>', 0) : b('operator_not', { OPERAND: truth(depth) })),
    depth => b('data_listcontainsitem', { LIST: list(), ITEM: value(depth) }),
  ]

  const body = (depth: number): ScriptBlock[] => Array.from({ length: pick([1, 2, 3]) }, () => command(depth))
  // From depth 3 on there are plain blocks only, so nested ones sit at depths 0 to 2, for which
  // randomVariables has the counters i0 to i2.
  const command = (depth: number): ScriptBlock =>
    pick(depth < 3 ? [...plain, ...plain, ...nested, ...nested] : plain)(depth)
  // An entry that stands twice is likelier to be chosen. The wait at the end has a condition that
  // also holds by 1 == 1, so it can't hang the program.
  const plain: ((depth: number) => ScriptBlock)[] = [
    () => say(value(0)),
    () => say(value(0)),
    () => b('rovik_bluetooth_send_data', { value: number(0) }),
    () => set(pick(['总数', 'n']), number(0)),
    () => set(pick(['x', '名字']), value(0)),
    () => change(pick(['总数', 'n', 'x']), number(1)),
    () => b('data_addtolist', { LIST: list(), ITEM: value(0) }),
    () => b('data_addtolist', { LIST: list(), ITEM: value(0) }),
    () => b('data_insertatlist', { LIST: list(), INDEX: pick([1, 2, number(2)]), ITEM: value(0) }),
    () => b('data_replaceitemoflist', { LIST: list(), INDEX: pick([1, 2, number(2)]), ITEM: value(0) }),
    () => b('data_deleteoflist', { LIST: list(), INDEX: pick([1, number(2)]) }),
    () => (chance(0.3) ? b('data_deletealloflist', { LIST: list() }) : change('n', 1)),
    () => b('control_wait', { DURATION: pick([0, 0.01, 0.02, number(2)]) }),
    () =>
      b('rovik_buzzer_tone_set_custom', { note: pick([440, 1000, 2000]), beats: pick([10, 20, number(2)]) }),
    () => b('control_wait_until', { CONDITION: either(truth(1), compare(1, '==', 1)) }),
  ]
  const nested: ((depth: number) => ScriptBlock)[] = [
    depth =>
      b('control_repeat', { TIMES: chance(0.5) ? pick([0, 2, 3]) : number(2), SUBSTACK: body(depth + 1) }),
    depth => b('control_if', { CONDITION: truth(0), SUBSTACK: body(depth + 1) }),
    depth =>
      b('control_if_else', {
        CONDITION: truth(0),
        SUBSTACK: body(depth + 1),
        SUBSTACK2: body(depth + 1),
      }),
    depth => {
      // Each depth has its own counter, so an inner loop can't disturb the count of the outer one.
      // It goes up at the end of each pass and ends the loop at 4 at the latest. It isn't set
      // back, so a later loop at the same depth goes on from the old count.
      const turn = `i${depth}`
      const CONDITION = either(truth(2), compare(get(turn), '>=', pick([2, 3, 4])))
      return b('control_repeat_until', { CONDITION, SUBSTACK: [...body(depth + 1), change(turn, 1)] })
    },
  ]
  // 总数 and the counters get no value here, so a program may read variables that nothing has set
  // yet.
  const beginning = [
    set('n', pick(numbers)),
    set('x', pick(numbers)),
    set('名字', pick(texts)),
    ...lists.flatMap(LIST => [pick(texts), pick(numbers)].map(ITEM => b('data_addtolist', { LIST, ITEM }))),
  ]
  // Whatever goes wrong shows in the end.
  const state = () => [
    ...['总数', 'n', 'x', '名字'].map(name => say(get(name))),
    ...lists.map(LIST => say(b('data_listcontents', { LIST }))),
  ]
  return {
    start: [...beginning, ...body(0), ...body(0), ...body(0), ...state()],
    loop: [...body(0), ...body(0), ...state()],
  }
}
