// @vitest-environment jsdom
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import * as Blockly from 'blockly/core'
import { afterAll, expect, test } from 'vitest'
import { createBlockLibrary } from '#ide/blocks/library'
import { Compiler } from '#service/arduino/compiler'
import { memoryOf, type RunOptions, runProgram } from '#test/harness/robot-program'
import {
  b,
  type Content,
  compare,
  get,
  type RobotProgram,
  robotWorkspace,
  type ScriptBlock,
  say,
  set,
} from '#test/harness/robot-script'
import { robotMessages } from '../blocks/messages'
import { makeRobotToolbox } from '../blocks/palette'
import { robotRows } from '../blocks/rows'
import { makeSketch } from './make-sketch'

/**
 * The compiler works in a temporary folder of this run alone; afterAll removes it with whatever is
 * in it, which rmSync does for a folder only when it is recursive.
 */
const folder = mkdtempSync(join(tmpdir(), 'tavomi-sketch-'))
const compiler = new Compiler(folder)
afterAll(() => rmSync(folder, { recursive: true }))
/**
 * Kept in a constant because the palette test reads the toolbox with the library's Xml.
 */
const library = createBlockLibrary({ rows: robotRows, messages: robotMessages, media: '/' })

/**
 * Names and their types. Sketch takes each type that ends in "list" for a list, so cloud_list is
 * one too. The names also try out its naming: 名字 a keeps only its last letter and becomes my_a,
 * while names without a Latin letter or digit are numbered, the first as my_1, the next as my_2.
 */
const variables = {
  分数: '',
  '名字 a': '',
  朋友: 'list',
  数: 'list',
  最高分: 'cloud_variable',
  排名: 'cloud_list',
} as const

/**
 * Goes the whole way from blocks to a running board: workspace, sketch, compiled program, memory,
 * and then the given number of seconds. A sketch that does not compile makes the promise reject.
 */
async function run(program: RobotProgram, seconds: number, options?: RunOptions) {
  const sketch = makeSketch(robotWorkspace(program, variables))
  return runProgram(memoryOf(await compiler.compile(sketch)), seconds, options)
}

/** What a program sends that only has a start. */
async function sentBy(...start: ScriptBlock[]): Promise<string[]> {
  // The mark 完 ends the run early; 3 seconds are only the limit. Trimming takes off the last line
  // break, so that splitting leaves no empty line behind the mark, and slice drops the mark
  // itself. A program that never gets there loses a real line instead and fails the comparison.
  const { sent } = await run({ start: [...start, say('完')] }, 3, { until: '完\r\n' })
  return sent.trimEnd().split('\r\n').slice(0, -1)
}

/**
 * One block for all four signs, with the sign in a field. Nested calls test the brackets: 10 - (4
 * - 1) has to stay 7 and must not become 10 - 4 - 1, which is 5.
 */
const arith = (NUM1: Content, OPERATOR: string, NUM2: Content) =>
  b('operator_arith', { NUM1, OPERATOR, NUM2 })
const mathop = (OPERATOR: string, NUM: Content) => b('operator_mathop', { OPERATOR, NUM })
const add = (LIST: string, ITEM: Content) => b('data_addtolist', { LIST, ITEM })
/**
 * Cloud lists take a place from a block of its own, not as a typed number as item() does.
 */
const cloudPlace = (INDEX: string) => b('data_listindexrandom_cloud', { INDEX })
const item = (LIST: string, INDEX: number) => b('data_itemoflist', { LIST, INDEX })

// Each case has a name, the blocks of the start and the lines that they send, in order. Many
// numbers stand at a border: 300 * 200 is 60000, too much for a signed whole number of two bytes,
// whose highest is 32767; -1 modulo 5 is 4, not -1; 123456789 * 1000 comes back as 123456800000,
// as seven digits are sent. The cases run concurrently, so none may count on what another leaves
// behind.
test.concurrent.for<[string, ScriptBlock[], string[]]>([
  [
    'numbers',
    [
      say(arith(300, '*', 200)),
      say(arith(10, '/', 4)),
      say(arith(10, '-', arith(4, '-', 1))),
      say(arith(arith(1, '+', 2), '*', -3)),
      say(b('operator_mod', { NUM1: -1, NUM2: 5 })),
      say(b('operator_round', { NUM: 2.5 })),
      say(b('operator_mathop', { OPERATOR: 'sin', NUM: 30 })),
      say(b('operator_power', { NUM1: 2, NUM2: 10 })),
      b('rovik_bluetooth_send_data', { value: 0.125 }),
      say(b('operator_power', { NUM1: 10, NUM2: 38 })),
      say(4100.3),
      say(arith(1, '/', 3)),
      say(arith(123456789, '*', 1000)),
    ],
    [
      '60000',
      '2.5',
      '7',
      '-9',
      '4',
      '3',
      '0.5',
      '1024',
      '0.125',
      '1e+38',
      '4100.3',
      '0.333333',
      '123456800000',
    ],
  ],
  [
    'powers and functions',
    [
      b('control_repeat', {
        TIMES: 5,
        SUBSTACK: [
          b('data_changevariableby', { VARIABLE: '分数', VALUE: 1 }),
          say(b('operator_power', { NUM1: 2, NUM2: get('分数') })),
        ],
      }),
      say(compare(b('operator_power', { NUM1: 2, NUM2: 3 }), '==', 8)),
      say(compare(mathop('10 ^', -2), '==', 0.01)),
      say(compare(mathop('sin', 30), '==', 0.5)),
      say(compare(mathop('log', 1000), '==', 3)),
      say(mathop('cos', 90)),
      say(mathop('tan', 90)),
      say(b('operator_power', { NUM1: 2, NUM2: 0.5 })),
      // Where there is no result, the next calculation goes on with 0.
      say(arith(0, '/', get('名字 a'))),
      say(arith(arith(0, '/', get('名字 a')), '+', 1)),
    ],
    [
      ...['2', '4', '8', '16', '32', 'true', 'true', 'true', 'true'],
      ...['0', 'Infinity', '1.414214', 'NaN', '1'],
    ],
  ],
  [
    'texts',
    [
      say(
        b('operator_join', { STRING1: '你"好\\', STRING2: b('operator_join', { STRING1: 5, STRING2: '!' }) }),
      ),
      say(b('operator_letter_of', { LETTER: 2, STRING: '小车a' })),
      say(b('operator_length', { STRING: '小车a' })),
      say(compare('Apple', '==', 'apple')),
      say(compare('10', '>', 9)),
      say(compare(b('operator_join', { STRING1: '1', STRING2: '0' }), '>', 9)),
    ],
    ['你"好\\5!', '车', '3', 'true', 'true', 'true'],
  ],
  [
    'variables',
    [
      say(get('名字 a')),
      set('名字 a', compare(1, '<', 2)),
      say(get('名字 a')),
      set('分数', 3),
      b('control_repeat', {
        TIMES: 4,
        SUBSTACK: [b('data_changevariableby', { VARIABLE: '分数', VALUE: 0.5 })],
      }),
      say(get('分数')),
      set('名字 a', 'x'),
      set('名字 a', b('operator_join', { STRING1: get('名字 a'), STRING2: get('分数') })),
      say(get('名字 a')),
      b('data_showvariable', { VARIABLE: '分数' }),
      b('control_repeat_until', {
        CONDITION: b('operator_not', { OPERAND: compare(get('分数'), '>', 0) }),
        SUBSTACK: [set('分数', arith(get('分数'), '-', 2))],
      }),
      say(get('分数')),
    ],
    ['0', 'true', '5', 'x5', '-1'],
  ],
  [
    'lists',
    [
      add('朋友', '小明'),
      add('朋友', 7),
      b('data_insertatlist', { LIST: '朋友', INDEX: 1, ITEM: '小红' }),
      say(b('data_listcontents', { LIST: '朋友' })),
      say(b('data_itemnumoflist', { LIST: '朋友', ITEM: 7 })),
      say(arith(b('data_lengthoflist', { LIST: '朋友' }), '/', 2)),
      b('data_deleteoflist', { LIST: '朋友', INDEX: 2 }),
      say(item('朋友', 2)),
      say(item('朋友', 9)),
      add('数', 2),
      add('数', 3),
      b('data_replaceitemoflist', { LIST: '数', INDEX: 1, ITEM: 40 }),
      say(arith(item('数', 1), '+', item('数', 2))),
      say(b('data_listcontainsitem', { LIST: '数', ITEM: 2 })),
      add('数', 0),
      say(b('data_listcontainsitem', { LIST: '数', ITEM: '小红' })),
      b('data_deletealloflist', { LIST: '数' }),
      say(b('data_lengthoflist', { LIST: '数' })),
    ],
    ['小红 小明 7', '3', '1.5', '7', '', '43', 'false', 'false', '0'],
  ],
  [
    'variables of the cloud',
    [
      b('data_setvariableto_cloud', { CLOUD_VARIABLE: '最高分', VALUE: 5 }),
      b('data_changevariableby_cloud', { CLOUD_VARIABLE: '最高分', VALUE: 2 }),
      say(b('data_variable_cloud', { CLOUD_VARIABLE: '最高分' })),
      b('data_addtolist_cloud', { CLOUD_LIST: '排名', ITEM: '小明' }),
      b('data_insertatlist_cloud', { CLOUD_LIST: '排名', INDEX: cloudPlace('last'), ITEM: '小红' }),
      say(b('data_itemoflist_cloud', { CLOUD_LIST: '排名', INDEX: cloudPlace('last') })),
      b('data_deleteoflist_cloud', { CLOUD_LIST: '排名', INDEX: cloudPlace('1') }),
      say(b('data_listcontents_cloud', { CLOUD_LIST: '排名' })),
      b('data_deleteoflist_cloud', {
        CLOUD_LIST: '排名',
        INDEX: b('data_listindexall_cloud', { INDEX: 'all' }),
      }),
      say(b('data_lengthoflist_cloud', { CLOUD_LIST: '排名' })),
    ],
    ['7', '小红', '小红', '0'],
  ],
  [
    'decisions',
    [
      b('control_if_else', {
        CONDITION: b('operator_and', { OPERAND1: compare(1, '<', 2), OPERAND2: compare(2, '>=', 3) }),
        SUBSTACK: [say('a')],
        SUBSTACK2: [b('control_if', { CONDITION: compare(1, '==', 1), SUBSTACK: [say('b')] })],
      }),
      b('control_wait', { DURATION: 0.02 }),
      say(compare(b('operator_random', { FROM: 3, TO: 3 }), '==', 3)),
      // Nothing is in the way.
      say(compare(b('rovik_ultrasonic_read'), '>', 20)),
    ],
    ['b', 'true', 'true'],
  ],
])('%s are right on the board', async ([, start, sent]) => {
  // Compares the whole list, so a line too many or too few fails as well as a wrong one.
  expect(await sentBy(...start)).toEqual(sent)
})

// Both lists grow in turn for 400 rounds, more than the memory is expected to take, so adding has
// to stop without harm to what is already stored.
test('lists take all that the memory holds, and leave some of it to texts', async () => {
  const length = b('data_lengthoflist', { LIST: '数' })
  // The length is read before the item is added, so the item at place n is n - 1, however many
  // rounds found no room.
  const fill = b('control_repeat', { TIMES: 400, SUBSTACK: [add('数', length), add('朋友', '小明')] })
  const [count, last, text] = await sentBy(
    fill,
    say(length),
    say(b('data_itemoflist', { LIST: '数', INDEX: length })),
    say(b('operator_join', { STRING1: '一共有很多很多的数：', STRING2: length })),
  )
  // A lower bound only, as how many items fit depends on the memory that the rest of the program
  // takes.
  expect(Number(count)).toBeGreaterThan(40)
  // With 60 items, for example, the last has to be 59; anything else means that the list was
  // damaged when the memory ran out.
  expect(last).toBe(String(Number(count) - 1))
  // Joining needs fresh memory for the new text after the lists have taken theirs, so a complete
  // text shows that some was left.
  expect(text).toBe(`一共有很多很多的数：${count}`)
})

test('a program that leaves the board no memory is refused', async () => {
  // The index makes the texts differ, since equal ones could be stored once for all. Ten such
  // letters are 30 bytes in UTF-8, so fifty texts need more than 1500 bytes.
  const start = Array.from({ length: 50 }, (_, index) => say(`${'说'.repeat(10)}${index}`))
  // The linker calls a memory that overflows a region, so the error has to come from building the
  // program and not from running it.
  await expect(run({ start }, 0.1)).rejects.toThrow('region')
})

const showNumber = (pos: number, value: Content) => b('rovik_matrixLed_show_num', { pos, value })
/**
 * The height comes last because it is mostly 1; the test below passes 0 to put a text one row
 * higher.
 */
const showText = (posx: number, str: Content, posy = 1) => b('rovik_matrixLed_show_str', { posx, posy, str })

// A face is eight rows of sixteen dots, with # for those that are lit. Place 1 begins at column 0
// and place 4 at column 12, so 7 and 9 stand apart. In both cases something has to vanish: the
// second digit of 10 once 9 is shown, and the top row of HHHH once the next text stands a row
// lower.
test.concurrent.for<[string, ScriptBlock[], string[]]>([
  [
    'a countdown, beside another number',
    [showNumber(4, 7), showNumber(1, 10), showNumber(1, 9)],
    [
      '................',
      '###.........###.',
      '#.#...........#.',
      '###..........#..',
      '..#..........#..',
      '###..........#..',
      '................',
      '................',
    ],
  ],
  [
    'a name that it has no letters for, after one that stood higher',
    [showText(0, 'HHHH', 0), showText(0, '小A')],
    [
      '................',
      '##...#..........',
      '..#.#.#.........',
      '.#..###.........',
      '....#.#.........',
      '.#..#.#.........',
      '................',
      '................',
    ],
  ],
])('the face shows %s', async ([, start, face]) => {
  expect((await run({ start }, 0.1)).face).toEqual(face)
})

test('a command holds until the next one', async () => {
  // Each pass asks for a command and then sends one word, so the words show which command was
  // valid in which pass.
  const loop = [
    b('rovik_bluetooth_get_cmd'),
    b('control_if_else', {
      CONDITION: b('rovik_bluetooth_choose_cmd', { mode: 1 }),
      SUBSTACK: [say('走')],
      SUBSTACK2: [say('停')],
    }),
  ]
  // Command 1 comes after 0.1 seconds and 8 after 0.3, so the robot should stop, go for about 0.2
  // seconds and stop again.
  const { sent } = await run({ start: [], loop }, 0.4, { received: { 0.1: '1\r\n', 0.3: '8\r\n' } })
  // Ten or more 走 in a row show that the command outlasts the pass that received it. Time may run
  // out while a word is being sent, hence one odd sign at the end.
  expect(sent.replaceAll('\r\n', '')).toMatch(/^停{5,}走{10,}停{5,}.?$/)
})

test('colours are told apart, at a speed that the wires bear', async () => {
  // Sends true or false for one colour. All four questions meet the same light, so only one of
  // them may be answered with true.
  const sees = (color: number) => say(b('rovik_check_color', { color }))
  const start = [b('rovik_choose_Ext_mode', { workmode: 1 }), sees(1), sees(2), sees(3), sees(5)]
  const { sent, busSpeed } = await run({ start }, 0.2, { light: [900, 200, 600, 100] })
  expect(sent.trimEnd().split('\r\n')).toEqual(['false', 'true', 'false', 'false'])
  expect(busSpeed).toBe(100_000)
})

test('a sound of no length is none', async () => {
  const play = (beats: number) => b('rovik_buzzer_tone_set_custom', { note: 1000, beats })
  // At 1000 waves a second, 20 beats make 20 waves, each with two edges. Precision -1 allows a
  // difference of less than 5, so a sound for -5 or 0 that went on for long would be noticed.
  const { buzzerEdges } = await run({ start: [play(-5), play(0), play(20)] }, 0.2)
  expect(buzzerEdges.length / 2).toBeCloseTo(20, -1)
})

test('all that the palette offers compiles', async () => {
  const workspace = new Blockly.Workspace()
  workspace.newBlock('rovik_start')
  const palette = library.Xml.textToDom(makeRobotToolbox())
  // The place where the next block is hung, at first the main loop of the start block.
  let end = workspace.getBlocksByType('rovik_start')[0]!.getInput('SUBSTACK2')!.connection!
  // Takes only blocks that stand directly in a category; those inside them come along. The start
  // block is left out because the workspace already has one.
  for (const element of palette.querySelectorAll('category > block:not([type=rovik_start])')) {
    // Without an id in the XML, Blockly gives the block a new one.
    element.removeAttribute('id')
    let block = Blockly.Xml.domToBlock(element, workspace)
    // A reporter can't stand in a stack, so it is plugged into a block that can: a condition into
    // an if, anything else into one that sends it.
    if (block.outputConnection) {
      const isCondition = block.outputConnection.getCheck()?.includes('Boolean')
      const outer = workspace.newBlock(isCondition ? 'control_if' : 'rovik_bluetooth_send_str')
      outer.getInput(isCondition ? 'CONDITION' : 'value')!.connection!.connect(block.outputConnection)
      block = outer
    }
    end.connect(block.previousConnection!)
    // A block that nothing can follow has no nextConnection, so the place stays the same. Blockly
    // then hangs the next block there and moves the earlier one below it where that is possible.
    end = block.nextConnection ?? end
  }
  const sketch = makeSketch(workspace)
  // Sketch writes a reporter that it has no code for as 0 with a comment of this form, which would
  // compile without complaint.
  expect(sketch).not.toContain('/*')
  // A line of Intel HEX begins with a colon and its number of bytes, here hexadecimal 10, which is
  // 16.
  expect(await compiler.compile(sketch)).toMatch(/^:10/)
})
