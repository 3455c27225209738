/*
 * Checks that `putScript` brings scripts from XML into a sprite without losing or doubling what is
 * there: blocks, typed numbers, variables and comments. `receiver` builds a fresh project for each
 * test, and its `put` turns a list of blocks into XML whose top block has the given id. Later
 * calls repeat ids on purpose, so that they meet what the earlier ones have left.
 */
import { expect, test } from 'vitest'
import { putScript } from './put-script'
import { preparePage } from './test-kit/run'
import { type Block, script, variable } from './test-kit/script'
import { smallProject } from './test-kit/stage-and-sprite'

preparePage()

const flag: Block = ['event_whenflagclicked']

/** A sprite that gets its scripts from another IDE. */
function receiver() {
  const { stage, cat } = smallProject()
  const put = (blocks: readonly Block[], id: string) => putScript(cat, script(blocks, id))
  const xml = () => cat.blocks.toXML(cat.comments)
  return { stage, cat, put, xml }
}

test('blocks leave the places where they stood', () => {
  const { cat, xml } = receiver()
  const place = ' x="0" y="0"'
  const shadow = '<shadow type="math_number" id="typed"><field name="NUM">10</field></shadow>'
  const x = (at = '') => `<block type="motion_xposition" id="x"${at}/>`
  const turn = (inner: string) =>
    `<block type="motion_turnright" id="turn"><value name="DEGREES">${inner}${shadow}</value></block>`
  const hide = '<block type="looks_hide" id="hide"/>'
  const hat = (below: string) =>
    `<block type="event_whenflagclicked" id="hat"${place}><next>${below}</next></block>`
  putScript(cat, hat(turn(x())))
  const ids = () => Object.keys(cat.blocks._blocks).sort()
  expect(ids()).toEqual(['hat', 'turn', 'typed', 'x'])

  // The reporter comes out: the typed number is there again.
  putScript(cat, x(place))
  expect(cat.blocks.getBlock('turn')!.inputs.DEGREES).toMatchObject({ block: 'typed', shadow: 'typed' })
  expect(cat.blocks.getScripts()).toEqual(['hat', 'x'])

  // A block from elsewhere takes its place in the stack, and the script keeps its own among the others.
  putScript(cat, hat(hide))
  // `turn` no longer hangs below the hat, but it stays in the sprite with the number inside it.
  expect(ids()).toEqual(['hat', 'hide', 'turn', 'typed', 'x'])
  expect(cat.blocks.getScripts()[0]).toBe('hat')
  const before = xml()
  // Nothing, XML that breaks off, a block without an id and a shadow at the top: each is refused
  // before the sprite is touched.
  for (const damaged of ['', '<block', '<block type="looks_hide"/>', '<shadow id="a" type="text"/>'])
    expect(() => putScript(cat, damaged)).toThrow()
  expect(xml()).toBe(before)
})

test('variables are known by their id, then by their name, and else made', () => {
  const { stage, cat, put } = receiver()
  const set = (id: string, name: string): Block => [
    'data_setvariableto',
    { VARIABLE: variable(id, name), VALUE: '1' },
  ]
  const names = () => Object.values(stage.variables).map(({ id, name }) => `${id} ${name}`)
  stage.createVariable('own', '分数', '')
  put([flag, set('theirs', '分数'), set('new', '生命')], 'one')
  // The id `theirs` is unknown but its name is not, so that block gets the id `own`; `new` is
  // unknown both ways and is made.
  expect(names()).toEqual(['own 分数', 'new 生命'])
  expect(Object.values(cat.blocks._blocks).map(({ fields }) => fields.VARIABLE?.id)).toContain('own')
  put([flag, set('new', '命')], 'two')
  // A known id that comes with an unused name renames the variable.
  expect(names()).toEqual(['own 分数', 'new 命'])

  // `islocal` makes the new variable the sprite's own, so it is found on the cat.
  putScript(cat, script([set('mine', '速度')], 'three').replace('id="mine"', 'id="mine" islocal="true"'))
  expect(cat.variables.mine!.name).toBe('速度')
})

test('a comment comes along, once', () => {
  const { cat, put } = receiver()
  const noted = (text: string): Block => [
    'looks_hide',
    {},
    `<comment id="note" x="5" y="6" w="200" h="100" minimized="true">${text}</comment>`,
  ]
  put([noted('一')], 'one')
  put([noted('二')], 'one')
  expect(Object.values(cat.comments)).toMatchObject([
    { id: 'note', blockId: 'one', text: '二', x: 5, minimized: true },
  ])
  expect(cat.blocks.getBlock('one')!.comment).toBe('note')
  // The same script without its note takes the note away.
  put([['looks_hide']], 'one')
  expect(cat.comments).toEqual({})
})
