// @vitest-environment jsdom
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import * as Blockly from 'blockly/core'
import { afterAll, expect, test } from 'vitest'
import { createBlockLibrary } from '#ide/blocks/library'
import { Compiler } from '#service/arduino/compiler'
import { memoryOf, runProgram } from '#test/harness/robot-program'
import { robotMessages } from '../blocks/messages'
import { makeRobotToolbox } from '../blocks/palette'
import { robotRows } from '../blocks/rows'
import { makeSketch } from './make-sketch'

const folder = mkdtempSync(join(tmpdir(), 'tavomi-sketch-'))
const compiler = new Compiler(folder)
afterAll(() => rmSync(folder, { recursive: true }))
const library = createBlockLibrary({ rows: robotRows, messages: robotMessages, media: '/' })

type Content = string | number | Node
interface Node {
  type: string
  values: Record<string, Content | Node[]>
}
/** A block: what names a field is its value, numbers and texts in inputs become shadows, lists are scripts. */
const b = (type: string, values: Node['values'] = {}): Node => ({ type, values })

function put(workspace: Blockly.Workspace, { type, values }: Node): Blockly.Block {
  const block = workspace.newBlock(type)
  for (const [name, value] of Object.entries(values)) {
    const input = block.getInput(name)?.connection
    if (!input) {
      const known = workspace
        .getVariableMap()
        .getAllVariables()
        .find(variable => variable.getName() === value)
      block.setFieldValue(known ? known.getId() : String(value), name)
    } else if (Array.isArray(value)) {
      let end = input
      for (const item of value) {
        const next = put(workspace, item)
        end.connect(next.previousConnection!)
        end = next.nextConnection!
      }
    } else {
      const inner =
        typeof value === 'object'
          ? value
          : typeof value === 'number'
            ? b('math_number', { NUM: value })
            : b('text', { TEXT: value })
      input.connect(put(workspace, inner).outputConnection!)
    }
  }
  return block
}

/** What a program sends that only has a start. */
async function sentBy(...start: Node[]): Promise<string[]> {
  const workspace = new Blockly.Workspace()
  const variables = workspace.getVariableMap()
  variables.createVariable('分数', '')
  variables.createVariable('名字 a', '')
  variables.createVariable('朋友', 'list')
  variables.createVariable('数', 'list')
  variables.createVariable('最高分', 'cloud_variable')
  variables.createVariable('排名', 'cloud_list')
  put(workspace, b('rovik_start', { SUBSTACK: start }))
  const program = await compiler.compile(makeSketch(workspace))
  return runProgram(memoryOf(program), 0.15).sent.trimEnd().split('\r\n')
}

const say = (value: Content) => b('rovik_bluetooth_send_str', { value })
const arith = (NUM1: Content, OPERATOR: string, NUM2: Content) =>
  b('operator_arith', { NUM1, OPERATOR, NUM2 })
const compare = (OPERAND1: Content, OPERATOR: string, OPERAND2: Content) =>
  b('operator_compare', { OPERAND1, OPERATOR, OPERAND2 })
const set = (VARIABLE: string, VALUE: Content) => b('data_setvariableto', { VARIABLE, VALUE })
const get = (VARIABLE: string) => b('data_variable', { VARIABLE })
const add = (LIST: string, ITEM: Content) => b('data_addtolist', { LIST, ITEM })
const cloudPlace = (INDEX: string) => b('data_listindexrandom_cloud', { INDEX })
const item = (LIST: string, INDEX: number) => b('data_itemoflist', { LIST, INDEX })

test.concurrent.for<[string, Node[], string[]]>([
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
    ],
    ['60000', '2.5', '7', '-9', '4', '3', '0.5', '1024', '0.125', '1.000000e+38'],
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
    ['5', 'x5', '-1'],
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
      b('data_deletealloflist', { LIST: '数' }),
      say(b('data_lengthoflist', { LIST: '数' })),
    ],
    ['小红 小明 7', '3', '1.5', '7', '', '43', 'false', '0'],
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
  expect(await sentBy(...start)).toEqual(sent)
})

test('all that the palette offers compiles', async () => {
  const workspace = new Blockly.Workspace()
  workspace.newBlock('rovik_start')
  const palette = library.Xml.textToDom(makeRobotToolbox())
  let end = workspace.getBlocksByType('rovik_start')[0]!.getInput('SUBSTACK2')!.connection!
  for (const element of palette.querySelectorAll('category > block:not([type=rovik_start])')) {
    element.removeAttribute('id')
    let block = Blockly.Xml.domToBlock(element, workspace)
    if (block.outputConnection) {
      const isCondition = block.outputConnection.getCheck()?.includes('Boolean')
      const outer = workspace.newBlock(isCondition ? 'control_if' : 'rovik_bluetooth_send_str')
      outer.getInput(isCondition ? 'CONDITION' : 'value')!.connection!.connect(block.outputConnection)
      block = outer
    }
    end.connect(block.previousConnection!)
    end = block.nextConnection ?? end
  }
  const sketch = makeSketch(workspace)
  expect(sketch).not.toContain('/*')
  expect(await compiler.compile(sketch)).toMatch(/^:10/)
})
