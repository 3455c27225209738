/*
 * Tests how a block container takes in the events of the workspace, writes its scripts as XML and
 * keeps variables, monitors and running scripts in step with them. Most tests build a small
 * project with a stage and a cat, send plain event objects through `blocklyListen`, and then read
 * the blocks, variables or monitors. The container that receives an event stands for the sprite
 * that was edited, even when the change reaches other sprites. Limits and damaged files are tried
 * on bare containers without a project.
 */
import { expect, test } from 'vitest'
import { BlockContainer } from './block-container'
import { blocksFromXML } from './block-xml'
import { addScript, addVariables, preparePage } from './test-kit/run'
import { type Block, field, list, message, variable } from './test-kit/script'
import { addTarget, smallProject } from './test-kit/stage-and-sprite'
import { usesElsewhere } from './variable-uses'

preparePage()

/**
 * The value is the same throughout, so that the blocks of a script differ only in their variable.
 */
const set = (id: string): Block => ['data_setvariableto', { VARIABLE: variable(id), VALUE: '1' }]

test('scripts are the same after being written as XML and read again', () => {
  const { cat } = smallProject()
  cat.createComment('note', null, 'a "loose" <note>', 1, 2, 5, 200)
  // Brings together what XML can easily lose: markup characters in a field and in a mutation, two
  // branches, a stack inside a branch, and an empty text.
  addScript(cat, [
    ['event_whenbroadcastreceived', { BROADCAST_OPTION: message('m', '<go> & "stop"') }],
    [
      'control_if_else',
      { CONDITION: ['operator_not'], SUBSTACK: [set('a'), set('b')], SUBSTACK2: [set('c')] },
    ],
    ['data_addtolist', { LIST: list('l'), ITEM: ['operator_join', { STRING1: 'x', STRING2: '' }] }],
    [
      'procedures_call',
      {},
      '<mutation proccode="a &lt;b&gt; %s" argumentids="[&quot;i&quot;]"><arg name="n"/></mutation>',
    ],
  ])
  // Done before writing, so that whatever the lock leaves in the blocks has to survive the XML
  // too.
  cat.blocks.lockAllTopLevel(true)
  const copy = new BlockContainer()
  const xml = cat.blocks.toXML(cat.comments)
  for (const block of blocksFromXML(xml)) copy.createBlock(block)
  expect(copy._blocks).toEqual(cat.blocks._blocks)
  expect(copy._scripts).toEqual(cat.blocks._scripts)
  // Comparing the text of a second writing also covers the order of blocks and attributes, which
  // the comparison of objects does not see.
  expect(copy.toXML(cat.comments)).toBe(xml)
  // The note was made 5 wide and 200 high: the width is written as 20, the height as it was.
  expect(cat.comments.note!.toXML()).toBe(
    '<comment id="note" x="1" y="2" w="20" h="200" pinned="false" minimized="false">a &quot;loose&quot; &lt;note&gt;</comment>',
  )
  // JavaScript would print so small a number with an exponent. It has to come out as a plain 0,
  // without a minus sign.
  copy.moveBlock({ id: copy._scripts[0]!, newCoordinate: { x: -5.7e-14, y: 7 } })
  expect(copy.toXML(cat.comments)).toContain(' x="0" y="7"')
})

/** A script without the long way through XML. */
function addRow(blocks: BlockContainer, name: string, length: number, around: string | null = null) {
  // Ids are the name and a number, so a length of 2 gives `short0` followed by `short1`. With
  // `around` the first block gets a parent and is no script of its own, but the caller still has
  // to put it into an input of that parent.
  for (let index = 0; index < length; index++)
    blocks.createBlock({
      id: name + index,
      opcode: 'data_showvariable',
      inputs: {},
      fields: { VARIABLE: { name: 'VARIABLE', id: 'score', value: 'score' } },
      next: index + 1 < length ? name + (index + 1) : null,
      parent: index ? name + (index - 1) : around,
      topLevel: !index && !around,
      shadow: false,
    })
}

// The limit lies at 2000 levels: `long` just fits, and `longer` is one too many. Blocks that
// follow each other and blocks inside one another count together, so 1000 of `outer` and 1001 of
// `inner` make 2001.
test('a script of too many levels is not shown, and takes no other with it', () => {
  const blocks = new BlockContainer()
  addRow(blocks, 'long', 2000)
  addRow(blocks, 'longer', 2001)
  addRow(blocks, 'outer', 1000)
  addRow(blocks, 'inner', 1001, 'outer999')
  blocks.getBlock('outer999')!.inputs.SUBSTACK = { name: 'SUBSTACK', block: 'inner0', shadow: null }
  addRow(blocks, 'short', 1)
  // Of a damaged file: they hold each other.
  addRow(blocks, 'round', 2)
  // Following the blocks from `round0` leads back to it, so writing must notice the circle or it
  // would never end.
  blocks.getBlock('round1')!.inputs.SUBSTACK = { name: 'SUBSTACK', block: 'round0', shadow: null }
  const shown = blocksFromXML(blocks.toXML()).filter(({ topLevel }) => topLevel)
  expect(shown.map(({ id }) => id)).toEqual(['long0', 'short0'])
  // Leaving scripts out of the XML does not delete them. The five are `long`, `longer`, `outer`,
  // `short` and `round`; `inner` hangs in another script.
  expect(blocks.getScripts()).toHaveLength(5)
})

test('a script that is too long to be shown is asked about, and comes back with a variable that it uses', () => {
  const { runtime, cat } = smallProject()
  runtime.setEditingTarget(cat)
  const send = (event: object) => cat.blocks.blocklyListen(event, runtime)
  const score = { varId: 'score', varName: 'score', varType: '', isLocal: false }
  send({ type: 'var_create', ...score })
  addRow(cat.blocks, 'short', 2)
  addRow(cat.blocks, 'long', 2001)
  // A deep copy, so that nothing the deletion does to the blocks can reach what is compared at the
  // end.
  const long = structuredClone(cat.blocks.getDescendants('long0'))
  // The two blocks of the short script are not counted, or it would be 2003: the person editing
  // can see those.
  expect(usesElsewhere(runtime, 'score')).toBe(2001)
  send({ type: 'var_delete', ...score })
  // Both scripts consist of nothing but blocks of this variable, so the deletion leaves none.
  expect(cat.blocks.getScripts()).toEqual([])
  send({ type: 'var_create', ...score })
  expect(cat.blocks.getDescendants('long0')).toEqual(long)
})

// The text closes an attribute and its element and then opens a new one. It stands in each place
// that a file can fill: id, opcode, field, and the names and values of a mutation.
test('nothing from a project file gets out of its attribute or element', () => {
  const blocks = new BlockContainer()
  const evil = '"><script>alert(1)</script>'
  blocks.createBlock({
    id: evil,
    opcode: evil,
    inputs: {},
    fields: { A: { name: evil, value: evil, id: evil, variableType: evil } },
    next: null,
    parent: null,
    topLevel: true,
    shadow: false,
    mutation: {
      tagName: 'mutation',
      children: [{ tagName: 'x onload="a"', children: [] }],
      [`a=${evil}`]: 1,
      fine: evil,
    },
  })
  const document = new DOMParser().parseFromString(blocks.toXML(), 'text/xml')
  // `DOMParser` does not throw on broken XML but puts a `parsererror` element into the document,
  // so that has to be looked for.
  expect(document.querySelector('parsererror, script')).toBeNull()
  // Catches additional elements that the selector above does not name.
  expect(document.querySelectorAll('*')).toHaveLength(3)
  // Values can be escaped, names in XML cannot. So the attribute with markup in its name is left
  // out, while `fine` stays in spite of its value.
  expect(document.querySelector('mutation')!.getAttributeNames()).toEqual(['fine'])
})

test('a variable is made where the workspace says, renamed in all blocks and deleted with its blocks only', () => {
  const { vm, runtime, stage, cat } = smallProject()
  const dog = addTarget(vm, 'dog', ['dog'])
  const send = (event: object) => cat.blocks.blocklyListen(event, runtime)
  send({ type: 'var_create', varId: 'own', varName: 'lives', varType: '', isLocal: true })
  // A sprite has a variable of that name already.
  send({ type: 'var_create', varId: 'taken', varName: 'lives', varType: '', isLocal: false })
  send({ type: 'var_create', varId: 'score', varName: 'score', varType: '', isLocal: false })
  send({ type: 'var_create', varId: 'cloud', varName: 'world', varType: 'cloud_variable', isLocal: false })
  // The local variable lies with the cat and the global one with the stage. `taken` was refused
  // for its name, and the cloud variable is in neither, as its own manager holds it.
  expect([Object.keys(cat.variables), Object.keys(stage.variables)]).toEqual([['own'], ['score']])
  expect(runtime.getCloudVarManager().getVariables().cloud).toMatchObject({ cloudType: 'pub_variable' })

  // The dog did not send the events, so its blocks show whether a change reaches other sprites.
  // `score` stands first and third, to try both the head and the middle of a stack.
  const top = addScript(dog, [set('score'), set('other'), set('score'), set('last')])
  // Answers the variable names, not the opcodes, along the first script from top to bottom.
  const opcodes = () => {
    const ids: unknown[] = []
    for (let id: string | null = dog.blocks.getScripts()[0]!; id; id = dog.blocks.getNextBlock(id)) {
      ids.push(dog.blocks.getBlock(id)!.fields.VARIABLE!.value)
    }
    return ids
  }
  send({ type: 'var_rename', varId: 'score', varType: '', oldName: 'score', newName: 'points' })
  expect(stage.variables.score!.name).toBe('points')
  expect(opcodes()).toEqual(['points', 'other', 'points', 'last'])
  // The same variable again, this time told through the stage's blocks instead of the cat's.
  const rename = { type: 'var_rename', varId: 'score', varType: '', oldName: 'points', newName: 'goals' }
  stage.blocks.blocklyListen(rename, runtime)
  expect(opcodes(), 'renamed beside the stage').toEqual(['goals', 'other', 'goals', 'last'])
  send({ type: 'var_delete', varId: 'score', varType: '' })
  // The gaps are closed: `other` moves up to be the head of the script and `last` follows it
  // directly.
  expect(opcodes()).toEqual(['other', 'last'])
  expect(dog.blocks.getBlock(top)).toBeUndefined()
  expect(stage.variables).toEqual({})
})

test('a deleted variable comes back with its display as it was', () => {
  const { runtime, stage } = smallProject()
  const send = (event: object) => stage.blocks.blocklyListen(event, runtime)
  const score = { varId: 'score', varName: 'score', varType: '', isLocal: false }
  send({ type: 'var_create', ...score })
  const fields = { VARIABLE: { name: 'VARIABLE', id: 'score', value: 'score' } }
  const block = { id: 'score', opcode: 'data_variable', fields, inputs: {}, next: null, parent: null }
  runtime.monitorBlocks.createBlock({ ...block, topLevel: true, shadow: false })
  runtime.monitorBlocks.changeBlock({ id: 'score', element: 'checkbox', value: true }, runtime)
  // Place and mode are set by hand, so that a monitor merely made anew would not pass for the old
  // one.
  runtime.requestUpdateMonitor({ id: 'score', x: 5, y: 6, mode: 'large' })
  const shown = runtime.getMonitorState().get('score')
  send({ type: 'var_delete', ...score })
  expect(runtime.getMonitorState().size).toBe(0)
  // The same id as before is what ties the new variable to the display that was put away.
  send({ type: 'var_create', ...score })
  expect(runtime.getMonitorState().get('score')).toEqual(shown)
  expect(runtime.monitorBlocks.getBlock('score')).toMatchObject({ isMonitored: true })
})

test('edits that are told late are those of their own sprite', () => {
  const { vm, runtime, cat } = smallProject()
  const dog = addTarget(vm, 'dog', ['dog'])
  const top = addScript(cat, [set('score')])
  // The dog is being edited by the time the cat's events arrive. They must still change the cat,
  // and the dog must get no variable.
  runtime.setEditingTarget(dog)
  const send = (event: object) => cat.blocks.blocklyListen(event, runtime)
  send({ type: 'var_create', varId: 'own', varName: 'lives', varType: '', isLocal: true })
  send({ type: 'var_rename', varId: 'own', varType: '', oldName: 'lives', newName: 'hearts' })
  // For a variable field the new value is an id. The name is looked up from it, so `own` gives
  // `hearts`, the name after the renaming.
  send({ type: 'change', blockId: top, element: 'field', name: 'VARIABLE', newValue: 'own' })
  expect([cat.variables.own?.name, dog.variables]).toEqual(['hearts', {}])
  expect(cat.blocks.getBlock(top)!.fields.VARIABLE).toMatchObject({ id: 'own', value: 'hearts' })
  send({ type: 'var_delete', varId: 'own', varType: '' })
  expect(cat.variables).toEqual({})
})

test('moved blocks leave their old place and join the new one, and a deleted one takes its stack along', () => {
  const { runtime, cat } = smallProject()
  const { blocks } = cat
  const top = addScript(cat, [set('a'), set('b'), set('c')], 'a')
  const loop = addScript(cat, [['control_forever', { SUBSTACK: [set('d')] }]])
  const b = blocks.getNextBlock(top)!
  const old = { oldParentId: top }
  // Without a new parent the block becomes a script of its own at the given place, and is listed
  // after those already there.
  blocks.blocklyListen({ type: 'move', blockId: b, ...old, newCoordinate: { x: 5, y: 6 } }, runtime)
  expect(blocks.getBlock(b)).toMatchObject({ topLevel: true, parent: null, x: 5, y: 6 })
  expect([blocks.getNextBlock(top), blocks.getScripts()]).toEqual([null, [top, loop, b]])
  // No old parent is given, because the block is loose now. It has to leave the list of scripts,
  // or it would be both inside the loop and beside it.
  blocks.blocklyListen({ type: 'move', blockId: b, newParentId: loop, newInputName: 'SUBSTACK' }, runtime)
  expect([blocks.getBranch(loop), blocks.getScripts()]).toEqual([b, [top, loop]])
  // The block after `b` was never named in an event. It came along with `b`, and its way up now
  // ends at the loop.
  expect(blocks.getTopLevelScript(blocks.getNextBlock(b))).toBe(loop)
  blocks.blocklyListen({ type: 'delete', blockId: loop }, runtime)
  expect(blocks.getBlock(b)).toBeUndefined()
  expect(blocks.getScripts()).toEqual([top])
})

test('a covered number stays with its block; one that had no place when it was told goes with its end', () => {
  const { runtime, cat } = smallProject()
  const { blocks } = cat
  const send = (event: object) => blocks.blocklyListen(event, runtime)
  const top = addScript(cat, [['control_wait']])
  for (const id of ['placed', 'lost'])
    send({ type: 'create', blockId: id, xml: `<shadow id="${id}" type="math_number"/>` })
  send({ type: 'move', blockId: 'placed', newParentId: top, newInputName: 'DURATION' })
  // Both get the same event, but only `lost` goes. `placed` sits in an input, where it has to be
  // there again once the block covering it is taken away.
  for (const blockId of ['placed', 'lost']) send({ type: 'delete', blockId })
  expect(Object.keys(blocks._blocks)).toEqual([top, 'placed'])
  expect(blocks.getScripts()).toEqual([top])
  send({ type: 'create', blockId: 'new', xml: '<shadow id="new" type="math_number"/>' })
  send({ type: 'move', blockId: 'new', newParentId: top, newInputName: 'DURATION' })
  // A new number in the same input replaces the old one, which would otherwise stay behind with no
  // way to reach it.
  expect(Object.keys(blocks._blocks)).toEqual([top, 'new'])
  expect(blocks.getBlock(top)!.inputs.DURATION).toMatchObject({ block: 'new', shadow: 'new' })
})

test('clearing the selection stops everything, a click toggles a script, and both are mirrored', () => {
  const { runtime, cat } = smallProject()
  const changes: unknown[] = []
  runtime.on('SYN_VM_CHANGE', change => changes.push(change))
  // The wait keeps the script running, so that it cannot end by itself between the events.
  const id = addScript(cat, [['control_wait', { DURATION: 9 }]])
  cat.blocks.blocklyListen({ element: 'stackclick', blockId: id }, runtime)
  expect(runtime.isRunningScripts()).toBe(true)
  cat.blocks.blocklyListen({ element: 'selected', newValue: id }, runtime)
  expect(runtime.isRunningScripts()).toBe(true)
  cat.blocks.blocklyListen({ element: 'selected', newValue: null }, runtime)
  expect(runtime.isRunningScripts()).toBe(false)
  // Exactly two entries: selecting a block neither stops anything nor is told to others.
  expect(changes).toEqual([
    { eventType: 'toggleScript', data: { blockId: id } },
    { eventType: 'runtimeStopAll', data: {} },
  ])
})

test("a sprite's own value has a monitor of that sprite, which is hidden and shown again", () => {
  const { runtime, cat } = smallProject()
  addVariables(cat, { names: [] })
  const { monitorBlocks } = runtime
  monitorBlocks.createBlock({
    id: 'names',
    opcode: 'data_listcontents',
    inputs: {},
    fields: { LIST: { name: 'LIST', id: 'names', value: 'names' } },
    next: null,
    parent: null,
    topLevel: true,
    shadow: false,
  })
  const monitor = () => runtime.getMonitorState().get('names')
  // Hiding keeps the monitor with `visible` false instead of removing it, so the third round finds
  // it and shows it again.
  for (const newValue of [true, false, true]) {
    monitorBlocks.blocklyListen({ type: 'change', blockId: 'names', element: 'checkbox', newValue }, runtime)
    expect(monitor()).toMatchObject({ visible: newValue, targetId: cat.id, spriteName: 'cat', mode: 'list' })
  }
  cat.renameVariable('names', 'friends')
  expect(monitor()!.params).toEqual({ LIST: 'friends' })
  cat.deleteVariable('names')
  expect(monitor()).toBeUndefined()
})

// Both menus hold the word `cat`, one as a sprite and one as a costume. Only the kind tells them
// apart, so renaming the sprite must leave the costume menu alone.
test('references follow a renamed picture or sprite in the fields of their kind', () => {
  const { cat } = smallProject()
  const menu = (opcode: string, name: string): Block => [opcode, { [name]: field('cat') }]
  addScript(cat, [
    ['motion_goto', { TO: menu('motion_goto_menu', 'TO') }],
    ['looks_switchcostumeto', { COSTUME: menu('looks_costume', 'COSTUME') }],
  ])
  cat.blocks.updateAssetName('cat', 'lion', 'sprite')
  const values = Object.values(cat.blocks._blocks).flatMap(({ fields }) => Object.values(fields))
  expect(values.map(({ value }) => value)).toEqual(['lion', 'cat'])
})
