import { expect, test, vi } from 'vitest'
import { preparePage } from '../test-kit/run'
import { smallProject } from '../test-kit/stage-and-sprite'
import type { BlockInfo, ExtensionInfo } from './extension'

preparePage()

const block = (given: Partial<BlockInfo>): BlockInfo => ({
  opcode: 'go',
  blockType: 'COMMAND',
  text: 'go',
  func: () => {},
  ...given,
})

/** The category that the runtime makes of an extension. */
function register(given: Partial<ExtensionInfo>) {
  const { runtime } = smallProject()
  runtime.messages = { 'pen.go': '走' }
  runtime._registerExtensionPrimitives({ id: 'pen', name: 'Pen', blocks: [], ...given })
  const category = runtime._blockInfo[0]!
  return { runtime, category, json: category.blocks[0]?.json, xml: category.blocks[0]?.xml }
}

test.for([
  ['pen', '#DC301E', '#B42818'],
  ['music', '#d856a2', '#d856a2'],
  ['videoSensing', '#ea8712', '#ea8712'],
])('the colours of %s', ([id, color1, others]) => {
  expect(register({ id }).category).toMatchObject({ color1, color2: others, color3: others })
})

const branch = (name: string) => [{ type: 'input_statement', name }]

test.for<[string, Partial<BlockInfo>, object]>([
  ['a message', { text: { id: 'pen.go', default: 'go' } }, { message0: '走' }],
  [
    'a loop',
    { blockType: 'LOOP', text: 'again' },
    {
      ...{ message0: 'again', message1: '%1', args1: branch('SUBSTACK'), message2: '%1' },
      ...{ args2: [{ type: 'field_image' }], lastDummyAlign2: 'RIGHT' },
    },
  ],
  [
    'two branches',
    { blockType: 'CONDITIONAL', text: ['if', 'else'], branchCount: 2 },
    { message0: 'if', args1: branch('SUBSTACK'), message2: 'else', args3: branch('SUBSTACK2') },
  ],
  [
    'places, counted anew in each line',
    { blockType: 'CONDITIONAL', text: ['[A] and [B]', '[C]'] },
    { message0: '%1 and %2', args0: [{ name: 'A' }, { name: 'B' }], message2: '%1', args2: [{ name: 'C' }] },
  ],
  ['a last block', { isTerminal: true }, { previousStatement: null, nextStatement: undefined }],
  ['a hat', { blockType: 'HAT' }, { nextStatement: null, previousStatement: undefined }],
  ['a condition', { blockType: 'BOOLEAN' }, { output: 'Boolean' }],
])('a block becomes a definition: %s', ([, info, definition]) => {
  const { json } = register({ blocks: [block(info)] })
  const unconnected = { previousStatement: undefined, nextStatement: undefined }
  expect({ ...unconnected, ...json }).toMatchObject({ type: 'pen_go', ...definition })
})

test('shadows: a menu, a note, a typed value, a condition, and nothing known', () => {
  const args = {
    DRUM: { type: 'number', menu: 'DRUM', defaultValue: 1 },
    NOTE: { type: 'number', defaultValue: 60 },
    WORD: { type: 'string', defaultValue: 'a<b' },
    IF: { type: 'Boolean' },
  }
  const text = '[DRUM][NOTE][WORD][IF][WHAT]'
  const { json, xml } = register({
    id: 'music',
    blocks: [block({ opcode: 'playNoteForBeats', text, arguments: args })],
  })
  expect(json!.args0).toMatchObject([{}, {}, {}, { check: 'Boolean' }, {}])
  expect(xml).toBe(
    '<block type="music_playNoteForBeats">' +
      '<value name="DRUM"><shadow type="music_menu_DRUM"><field name="DRUM">1</field></shadow></value>' +
      '<value name="NOTE"><shadow type="math_note"><field name="NUM">60</field></shadow></value>' +
      '<value name="WORD"><shadow type="text"><field name="TEXT">a&lt;b</field></shadow></value>' +
      '<value name="IF"></value><value name="WHAT"></value></block>',
  )
})

test('the palette has separators and a status button, but no hidden blocks, which run all the same', () => {
  const blocks = [block({}), '---', block({ opcode: 'old', hideFromPalette: true })] as const
  const { runtime, category } = register({ blocks, showStatusButton: true })
  expect(runtime.getCategoryBlocksXML(category, true)).toBe(
    '<category name="Pen" id="pen" showStatusButton="true" colour="#DC301E" secondaryColour="#B42818">' +
      '<block type="pen_go"></block>\n<sep gap="36"/></category>',
  )
  expect(runtime.knowsBlock('pen_old')).toBe(true)
  category.showStatusButton = false
  expect(runtime.getCategoryBlocksXML(category, true)).not.toContain('showStatusButton')
})

test('a menu takes texts and pairs; a block that makes no sense is left out', () => {
  const broken = block({ opcode: 'broken', text: undefined })
  const { category } = register({
    blocks: [broken, block({})],
    menus: { m: ['a', { text: 'B', value: 'b' }] },
  })
  expect(category.blocks.map(({ json }) => json?.type)).toEqual(['pen_go'])
  expect(console.warn).toHaveBeenCalledWith('Error parsing block: ', broken, expect.anything())
  const options = [
    ['a', 'a'],
    ['B', 'b'],
  ]
  expect(category.menus[0]!.json).toMatchObject({ type: 'pen_menu_m', args0: [{ name: 'm', options }] })
  expect(() => register({ menus: { m: [5 as never] } })).toThrow("Can't interpret menu item: 5")
})

test('another language gives the blocks their texts anew', async () => {
  const { vm, runtime } = smallProject()
  const updates = vi.fn()
  vm.on('BLOCKSINFO_UPDATE', updates)
  runtime._refreshExtensionPrimitives({ id: 'pen', name: 'Pen', blocks: [] })
  expect(updates).toHaveBeenCalledWith([])
  await vm.extensionManager.loadExtensionURL('pen')
  await vm.setLocale('zh-cn', { 'pen.stamp': '图章' })
  expect(runtime._blockInfo[0]!.blocks.some(({ json }) => json?.message0 === '图章')).toBe(true)
  expect(updates).toHaveBeenCalledTimes(2)
})
