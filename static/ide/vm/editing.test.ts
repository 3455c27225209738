/*
 * Puts the machine's editing operations through a small project of two sprites and checks what
 * they change, report and leave to undo. twoSprites loads that project and record then listens in,
 * so that loading itself is not counted. A table pairs operations with the change records, events
 * and hook calls they should give, and one test runs it row by row. The tests after it each follow
 * one story: names that scripts refer to, undo steps, what outlasts a stop. Where work overlaps,
 * storage or a pending picture is held back by hand, so that the order of arrival is fixed.
 */
import { unzipSync } from 'fflate'
import { afterEach, expect, test, vi } from 'vitest'
import { blockProfile } from './block-ide-profile'
import type { Profile } from './profile'
import type { ChangeRecord } from './runtime-events'
import { emptyMachine, storedProject, storedTarget } from './test-kit/stored-project'
import type { VirtualMachine } from './virtual-machine'

/**
 * Spread into a fresh object wherever it is used, so that what a machine does to its costume
 * cannot reach another test.
 */
const picture = { name: 'one', rotationCenterX: 0, rotationCenterY: 0 }
const beep = { assetId: 'beep', name: 'beep', dataFormat: 'wav' }
/**
 * Three blocks tied by id: the hat's next is go, and go's TO input is the menu. The menu keeps the
 * sprite to go to by name, not by id, so a rename has to rewrite this field or the script loses
 * its goal.
 */
const goTo = (name: string) => ({
  hat: { opcode: 'event_whenflagclicked', next: 'go', topLevel: true, x: 0, y: 0 },
  go: { opcode: 'motion_goto', parent: 'hat', inputs: { TO: [1, 'menu'] as [number, string] } },
  menu: {
    opcode: 'motion_goto_menu',
    parent: 'go',
    shadow: true,
    fields: { TO: [name] as [string] },
  },
})

/** 可乐, whose script goes to 小猫, and 小猫. The first is edited. */
async function twoSprites() {
  const machine = emptyMachine()
  const { vm, runtime } = machine
  await vm.loadProject(
    storedProject(
      storedTarget('可乐', { id: 'cola', layerOrder: 1, blocks: goTo('小猫'), sounds: [beep] }),
      storedTarget('小猫', { id: 'cat', layerOrder: 2 }),
    ),
  )
  vm.pause()
  // Reads the TO field of the sprite's last block. That is the menu only because goTo lists it
  // last, so a script with another order of blocks needs another way to find it.
  const meant = (id = 'cola') =>
    Object.values(runtime.getTargetById(id)!.blocks._blocks).at(-1)!.fields.TO?.value
  // The stage stands first among the targets and is left out. Clones would be listed along with
  // the sprites.
  const sprites = () => runtime.targets.slice(1).map(target => target.getName())
  return { ...machine, meant, sprites }
}

/**
 * Changes are kept in order and with repeats, since a mirrored IDE has to replay them. Events go
 * into a set, which holds a name once, at the place of its first arrival.
 */
function record(vm: VirtualMachine) {
  const changes: ChangeRecord[] = []
  const events = new Set<string>()
  const hook = vi.fn()
  vi.stubGlobal('tavoIde', { listenerList: { autoSaveLisener: hook } })
  vm.on('SYN_VM_CHANGE', change => changes.push(change))
  for (const name of [
    'targetsUpdate',
    'workspaceUpdate',
    'UPDATE_EDITING_SPRITE',
    'UPDATE_SPRITE_INFO',
  ] as const) {
    vm.on(name, () => events.add(name))
  }
  return { changes, events, hook }
}

// Stubbed globals and fake timers are shared by the tests here, and would otherwise carry over
// into the next one.
afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

/** A mirrored IDE does it to another sprite than the one that is edited. */
const thereAndBack = (spriteId: unknown, ...changes: [string, unknown][]): [string, unknown][] => [
  ['updateSpriteInfo', { spriteId }],
  ...changes,
  ['updateSpriteInfo', { spriteId: 'cola' }],
]

/**
 * The addCostume record for a freshly cached file names this id instead of the file's own. The
 * drawing follows as text in the updateImage record.
 */
const blank = { assetId: 'cd21514d0531fdffb22204e0ec5ed84a' }
const knownCostume = expect.objectContaining({ assetId: 'picture', md5ext: 'picture.svg' })
/**
 * A sound added from beep.wav is reported under this id, not under the one it was asked for by.
 */
const emptySound = expect.objectContaining({ name: 'beep', assetId: '83a9787d4cb6f3b7632b4ddfebf74367' })

function addFile(vm: VirtualMachine) {
  const id = vm.runtime.storage!.cache('ImageVector', 'svg', new TextEncoder().encode('<svg/>'))
  return vm.addCostume(`${id}.svg`, { ...picture, name: 'photo' })
}

/**
 * The step to undo belongs to 小猫 while 可乐 is edited again. The records must therefore select cat,
 * put x back from 5 to 0, and select cola again.
 */
function undoElsewhere(vm: VirtualMachine) {
  vm.setEditingTarget('cat')
  vm.postSpriteInfo({ x: 5 })
  vm.setEditingTarget('cola')
  vm.undoSpriteOption()
}

/** A program has put on the second costume, and the next stop undoes that. */
function restoreAfterRun(vm: VirtualMachine) {
  const target = vm.editingTarget!
  target.addCostume({ ...picture })
  // The saved state wears costume 0, and the program's costume 1 lasts only until the stop.
  // Bringing the deleted costume back must therefore report index 0 as the worn one, not 1.
  target.saveState()
  target.setCostume(1)
  vm.deleteCostume(2)!()
}

/** The files of the first two sounds come later than that of the third. */
async function addOutOfTurn(vm: VirtualMachine) {
  const storage = vm.runtime.storage!
  const asset = await storage.load('Sound', 'beep', 'wav')
  let come = (_: typeof asset) => {}
  const coming = new Promise<typeof asset>(done => (come = done))
  // Only the first two loads get the held promise. The third falls through to the real load,
  // because a spy keeps the original behaviour once its single answers are used up.
  vi.spyOn(storage, 'load').mockReturnValueOnce(coming).mockReturnValueOnce(coming)
  const late = [vm.addSound({ name: 'late', md5: 'beep.wav' }), vm.duplicateSound(0)]
  await vm.addSound({ name: 'quick', md5: 'beep.wav' })
  come(asset)
  await Promise.all(late)
}

/** A copy waits for what was painted last, a new costume does not. */
async function copySlowly(vm: VirtualMachine) {
  let finish = () => {}
  vm.pendingPictures.add(new Promise<void>(done => (finish = done)))
  const copied = vm.duplicateCostume(0)
  // Waiting for this before calling finish is the check itself: if adding a costume waited for
  // pending pictures too, the row would hang here. Its record comes first, although the copy was
  // asked for earlier.
  await vm.addCostume('picture.svg', { ...picture })
  finish()
  await copied
}

/** What each operation reports to a mirrored IDE, tells the screens at least, and how often it calls the hook. */
// biome-ignore format: a table reads by its rows
const operations: [string, (vm: VirtualMachine) => unknown, [string, unknown][], string[], number][] = [
  ['addSprite', vm => vm.addSprite(storedTarget('小猫', { id: 'new' })), [['renameSprite', { spriteId: 'new', spriteName: '小猫' }]], ['targetsUpdate', 'workspaceUpdate'], 1],
  ['duplicateSprite', vm => vm.duplicateSprite('cat', 'copy'), [['duplicateSprite', { targetId: 'cat', newTargetId: 'copy' }]], ['UPDATE_SPRITE_INFO', 'workspaceUpdate'], 1],
  ['renameSprite', vm => vm.renameSprite('cat', '可乐'), [['renameSprite', { spriteId: 'cat', spriteName: '可乐' }]], ['targetsUpdate'], 1],
  ['deleteSprite', vm => vm.deleteSprite('cola'), [['deleteSprite', { targetId: 'cola' }]], ['targetsUpdate', 'UPDATE_SPRITE_INFO'], 1],
  ['deleteSprite, and bring it back', vm => vm.deleteSprite('cola')(), [['deleteSprite', { targetId: 'cola' }], ['renameSprite', expect.anything()], ['addSprite', { spriteId: 'cola', spriteJSON: expect.stringContaining('"cola"') }]], ['targetsUpdate'], 2],
  ['lockSprite', vm => vm.lockSprite('cat', true), [], ['targetsUpdate', 'workspaceUpdate'], 0],
  ['setEditingTarget', vm => vm.setEditingTarget('cat'), [], ['UPDATE_SPRITE_INFO', 'UPDATE_EDITING_SPRITE', 'targetsUpdate', 'workspaceUpdate'], 0],
  ['reorderTarget', vm => vm.reorderTarget(1, 9), [], ['targetsUpdate'], 1],
  ['addCostume', vm => vm.addCostume('picture.svg', { ...picture }), [['addCostume', knownCostume]], ['UPDATE_EDITING_SPRITE'], 1],
  ['addCostume, of a file', addFile, [['addCostume', expect.objectContaining({ ...blank, name: 'photo' })], ['updateImage', { isVector: true, index: 2, image: '<svg/>', rotationCenterX: 0, rotationCenterY: 0 }]], [], 1],
  ['updateCostume', vm => vm.updateCostume('picture.svg', { ...picture }), [], ['targetsUpdate', 'UPDATE_EDITING_SPRITE'], 1],
  ['addBackdrop', vm => vm.addBackdrop('picture.svg', { ...picture }), thereAndBack(expect.any(String), ['addCostume', knownCostume]), [], 1],
  ['duplicateCostume', vm => vm.duplicateCostume(0), [['duplicateCostume', { targetId: 'cola', costumeIndex: 0 }]], ['targetsUpdate', 'UPDATE_EDITING_SPRITE'], 1],
  ['duplicateCostume, slower than the next costume', copySlowly, [['addCostume', knownCostume], ['duplicateCostume', { targetId: 'cola', costumeIndex: 0 }]], [], 2],
  ['renameCostume', vm => vm.renameCostume(0, 'two'), [['renameCostume', { costumeIndex: 0, costumeName: 'two' }]], ['targetsUpdate'], 1],
  ['deleteCostume', vm => vm.deleteCostume(7), [['deleteCostume', { targetId: 'cola', costumeIndex: 7 }]], ['UPDATE_EDITING_SPRITE'], 1],
  ['deleteCostume, and bring it back', vm => vm.deleteCostume(0)!(), [['deleteCostume', expect.anything()], ['addCostume', knownCostume], ['updateCostumeIndex', { targetId: 'cola', costumeIndex: 0 }]], ['targetsUpdate'], 1],
  ['deleteCostume, and bring it back after a run', restoreAfterRun, [['deleteCostume', expect.anything()], ['addCostume', expect.anything()], ['updateCostumeIndex', { targetId: 'cola', costumeIndex: 0 }]], [], 1],
  ['reorderCostume', vm => vm.reorderCostume('cola', 0, 1), [], [], 0],
  ['shareCostumeToTarget', vm => vm.shareCostumeToTarget(0, 'cat'), thereAndBack('cat', ['addCostume', knownCostume]), [], 0],
  ['updateSvg', vm => vm.updateSvg(0, '<svg/>', 1, 2), [], ['targetsUpdate', 'UPDATE_EDITING_SPRITE'], 0],
  ['addSound', vm => vm.addSound({ name: 'beep', md5: 'beep.wav' }), [['addSound', emptySound]], ['targetsUpdate'], 1],
  ['duplicateSound', vm => vm.duplicateSound(0), [['duplicateSound', { targetId: 'cola', soundIndex: 0 }]], ['targetsUpdate'], 1],
  ['sounds that come out of turn', addOutOfTurn, [['addSound', expect.objectContaining({ name: 'quick' })], ['addSound', expect.objectContaining({ name: 'late' })], ['duplicateSound', { targetId: 'cola', soundIndex: 0 }]], [], 3],
  ['renameSound', vm => vm.renameSound(0, 'boop'), [['renameSound', { soundIndex: 0, soundName: 'boop' }]], ['targetsUpdate'], 1],
  ['deleteSound', vm => vm.deleteSound(0), [['deleteSound', { targetId: 'cola', soundIndex: 0 }]], [], 1],
  ['deleteSound, and bring it back', vm => vm.deleteSound(0)!(), [['deleteSound', expect.anything()], ['addSound', emptySound]], ['targetsUpdate'], 1],
  ['reorderSound', vm => vm.reorderSound('cola', 0, 0), [], [], 0],
  ['shareSoundToTarget', vm => vm.shareSoundToTarget(0, 'cat'), thereAndBack('cat', ['addSound', emptySound]), ['targetsUpdate'], 1],
  ['updateSoundBuffer', vm => vm.updateSoundBuffer(0, { length: 4 } as AudioBuffer, new Uint8Array(8)), [], ['targetsUpdate'], 0],
  ['postSpriteInfo', vm => vm.postSpriteInfo({ x: 5 }), [], ['UPDATE_SPRITE_INFO', 'UPDATE_EDITING_SPRITE'], 1],
  ['undoSpriteOption', undoElsewhere, thereAndBack('cat', ['updateSpriteInfo', expect.objectContaining({ spriteId: 'cat', x: 0 })]), [], 1],
]

test.for(operations)('%s reports what it should', async ([, operation, changes, events, hookCalls]) => {
  const { vm } = await twoSprites()
  // The project is loaded on real timers. Only the operation runs on fake ones, so that the test
  // decides when delayed work is due.
  vi.useFakeTimers()
  const seen = record(vm)
  await operation(vm)
  // Lets updates and hook calls that wait on a timer come out before they are counted.
  vi.advanceTimersByTime(30)
  // A record may carry a function that makes its data, which is called here to compare plain
  // values. Changes must match exactly and in order, whereas events beyond those in the table are
  // let through.
  expect(
    seen.changes.map(({ eventType, data }) => [eventType, typeof data === 'function' ? data() : data]),
  ).toEqual(changes)
  expect([...seen.events]).toEqual(expect.arrayContaining(events))
  expect(seen.hook).toHaveBeenCalledTimes(hookCalls)
})

test('the edited sprite is pointed out anew where an undo has put it', async () => {
  const { vm } = await twoSprites()
  vm.postSpriteInfo({ x: 5 })
  const seen: unknown[] = []
  // Reads x at the moment of the event, so an event sent before the sprite has moved would show
  // the old place: 5 instead of 0 for the undo, and 0 instead of 5 for the redo.
  vm.on('UPDATE_EDITING_SPRITE', id => seen.push([id, vm.editingTarget!.x]))
  vm.undoSpriteOption()
  vm.redoSpriteOption()
  expect(seen).toEqual([
    ['cola', 0],
    ['cola', 5],
  ])
})

test('a copied sprite is sorted among the sprites, whichever clones are there', async () => {
  const { vm, runtime } = await twoSprites()
  // The clone takes place 4 of the list before the copy is pushed behind it. Places given to
  // reorderTarget count originals only, so the copy is number 3 although it stands at index 4.
  // Taking the number as an index would move the clone.
  runtime.targets.push(runtime.getTargetById('cat')!.makeClone()!)
  await vm.duplicateSprite('cola', 'copy')
  const order = () => runtime.targets.filter(({ isOriginal }) => isOriginal).map(({ id }) => id)
  const [stage] = order()
  vm.reorderTarget(3, 1)
  expect(order()).toEqual([stage, 'copy', 'cola', 'cat'])
  vm.reorderTarget(1, 3)
  expect(order()).toEqual([stage, 'cola', 'cat', 'copy'])
})

test('scripts keep meaning the sprite that they meant', async () => {
  const { vm, sprites, meant } = await twoSprites()
  // The newcomer comes with a script of its own that goes to itself.
  await vm.addSprite(storedTarget('小猫', { id: 'second', blocks: goTo('小猫') }))
  // The name is taken, so the newcomer becomes 小猫2 and its own script follows it there. The script
  // of 可乐 still means the older 小猫.
  expect(sprites()).toEqual(['可乐', '小猫', '小猫2'])
  expect([meant(), meant('second')]).toEqual(['小猫', '小猫2'])
  vm.renameSprite('cat', '花猫')
  expect([meant(), meant('second')]).toEqual(['花猫', '小猫2'])
  // A taken name gets a number and becomes 花猫2. The name _stage_ is not accepted, so the second
  // rename leaves that as it is.
  vm.renameSprite('second', '花猫')
  vm.renameSprite('second', '_stage_')
  expect(sprites()).toEqual(['可乐', '花猫', '花猫2'])
  await vm.duplicateSprite('cat')
  expect(sprites()).toEqual(['可乐', '花猫', '花猫2', '花猫3'])
})

test('a deleted sprite comes back with all it had', async () => {
  const { vm, runtime, sprites, meant } = await twoSprites()
  vm.postSpriteInfo({ x: 42 })
  // The sprite is packed while it is still whole, which is why x 42 and the sound can come back
  // after it has been disposed of. Its undo entries go with it, since they would point to a sprite
  // that is no longer there.
  const restore = vm.deleteSprite('cola')
  expect(sprites()).toEqual(['小猫'])
  expect([vm.editingTarget?.id, vm.hasUndoStack()]).toEqual(['cat', false])
  await restore()
  const cola = runtime.getTargetById('cola')!
  expect([cola.x, cola.getCostumes().length, cola.getSounds()[0]?.name, meant()]).toEqual([
    42,
    2,
    'beep',
    '小猫',
  ])
  vm.deleteSprite('cola')
  // With 小猫 gone no sprite is left at its place or before it, and the search from the end for an
  // original stops at the stage.
  vm.deleteSprite('cat')
  expect(vm.editingTarget?.isStage).toBe(true)
})

test('a block from before the first sound plays that one', async () => {
  const { vm, runtime } = emptyMachine()
  const menu = { opcode: 'sound_sounds_menu', topLevel: true, fields: { SOUND_MENU: [''] as [string] } }
  await vm.loadProject(storedProject(storedTarget('小猫', { id: 'cat', blocks: { menu } })))
  // The first sound to come fills the menu's field. 汪 comes second and must leave 喵 in it.
  for (const name of ['喵', '汪']) await vm.addSound({ name, md5: 'beep.wav' })
  const [block] = Object.values(runtime.getTargetById('cat')!.blocks._blocks)
  expect(block!.fields.SOUND_MENU!.value).toBe('喵')
})

test('blocks that are dropped on a sprite again arrive again', async () => {
  const { vm, runtime } = await twoSprites()
  const { blocks } = runtime.getTargetById('cola')!
  // The same block objects are dropped twice, so each drop needs ids of its own. With shared ids
  // the second script would replace the first, and only one would be counted.
  for (let count = 0; count < 2; count++) vm.shareBlocksToTarget(Object.values(blocks._blocks), 'cat', 'cola')
  const { _blocks, _scripts } = runtime.getTargetById('cat')!.blocks
  expect(_scripts).toHaveLength(2)
  // Both in sight, and neither over the other.
  const [first, second] = _scripts.map(id => _blocks[id]!)
  expect([first!.x, first!.y]).toEqual([40, 40])
  expect(second!.y).toBeGreaterThan(140)
  for (const hat of _scripts) {
    // Walks from the hat over next to the goto block and over its TO input to the menu, then back
    // up by the parents. This fails if any link still holds an id from 可乐 or from the other drop.
    const menu = _blocks[_blocks[_blocks[hat]!.next!]!.inputs.TO!.block!]!
    expect([menu.fields.TO?.value, _blocks[menu.parent!]?.parent]).toEqual(['小猫', hat])
  }
})

test('a sprite from elsewhere brings the variables that it uses', async () => {
  const { vm, runtime } = await twoSprites()
  const stage = runtime.getTargetForStage()!
  // The project knows score by the id here, while the sprite's block calls it there. The two must
  // be joined by name.
  stage.createVariable('here', 'score', '')
  const show = (name: string, id: string) => ({
    opcode: 'data_showvariable',
    topLevel: true,
    fields: { VARIABLE: [name, id] as [string, string] },
  })
  // Covers three cases: score is found on the stage by name, lives is known nowhere and is made on
  // the stage, and own belongs to the sprite itself.
  const sprite = storedTarget('狗', {
    variables: { own: ['own', 5] },
    blocks: { a: show('score', 'there'), b: show('lives', 'lives'), c: show('own', 'own') },
  })
  await vm.addSprite(sprite)
  await vm.addSprite(sprite)
  const ids = ['狗', '狗2'].map(name =>
    Object.values(runtime.getSpriteTargetByName(name)!.blocks._blocks).map(
      block => block.fields.VARIABLE!.id,
    ),
  )
  expect(ids[0]).toEqual(['here', 'lives', 'own'])
  // Two sprites never share the monitor of a variable of their own.
  expect(ids[1]).toEqual(['here', 'lives', expect.not.stringMatching(/^own$/)])
  // The new id must be put into both the block and the variable. Looking the variable up by the
  // block's id proves that they agree and that its value 5 came along.
  expect(runtime.getSpriteTargetByName('狗2')!.lookupVariableById(ids[1]![2]!)?.value).toBe(5)
  expect(Object.values(stage.variables).map(variable => variable.name)).toEqual(['score', 'lives'])
})

test('an added costume lands on the sprite that was edited at the call', async () => {
  const { vm, runtime } = await twoSprites()
  const added = vm.addCostume('picture.svg', { ...picture, name: 'new' })
  vm.setEditingTarget('cat')
  await added
  expect(runtime.getTargetById('cola')!.getCurrentCostume()?.name).toBe('new')
  const lost = vm.addCostume('picture.svg', { ...picture })
  // 可乐 becomes the edited sprite again while the costume for 小猫 is loading. If the sprite were
  // looked up only on arrival, 可乐 would end with four costumes instead of its two and the one
  // added above.
  vm.deleteSprite('cat')
  await lost
  expect(runtime.getTargetById('cola')!.getCostumes()).toHaveLength(3)
})

test('a copy lies behind its costume and is worn, whatever is deleted while it loads', async () => {
  const { vm } = await twoSprites()
  const target = vm.editingTarget!
  const [, costume] = target.getCostumes()
  const copied = vm.duplicateCostume(1)
  vm.deleteCostume(0)
  await copied
  // Deleting costume 0 moves the copied one from index 1 to 0 while its copy loads. The copy must
  // go in behind it at index 1, so its place cannot be worked out at the call.
  expect(target.getCostumes()).toEqual([costume, target.getCurrentCostume()])
  expect(target.currentCostume).toBe(1)

  // The costume itself, too.
  const again = vm.duplicateCostume(1)
  // The original is gone before its copy arrives. The copy still takes index 1, and may be called
  // two2 because that name is free again.
  vm.deleteCostume(1)
  await again
  expect(target.getCostumes().map(({ name }) => name)).toEqual(['two', 'two2'])
  expect(target.currentCostume).toBe(1)
})

test('a picture from the library that was painted on is copied as it is now', async () => {
  const { vm } = await twoSprites()
  // A request to the library gives the unpainted picture. A copy loaded again by its rawURL would
  // therefore lack the path that is painted next.
  vi.stubGlobal('fetch', async () => new Response('<svg/>'))
  const rawURL = 'http://library.test/flower.svg'
  await vm.addCostume('flower.svg', { ...picture, rawURL })
  vm.updateSvg(2, '<svg><path/></svg>', 1, 2)
  await vm.duplicateCostume(2)
  const [, , flower, copy] = vm.editingTarget!.getCostumes()
  expect(vm.getCostume(2)).toBe('<svg><path/></svg>')
  expect(copy!.assetId).toBe(flower!.assetId)
})

test('copies have the picture that was painted last', async () => {
  const { vm, runtime } = await twoSprites()
  const [costume] = vm.editingTarget!.getCostumes()
  // Plays a painting tool that is still encoding: the costume gets its new id only after a timer.
  // Copies that do not wait for pendingPictures would take the old id.
  const encoded = new Promise(done => setTimeout(done)).then(() => {
    const assetId = runtime.storage!.cache('ImageVector', 'svg', new TextEncoder().encode('<svg/>'))
    Object.assign(costume!, { assetId, md5: `${assetId}.svg` })
  })
  vm.pendingPictures.add(encoded)
  await Promise.all([
    vm.duplicateCostume(0),
    vm.shareCostumeToTarget(0, 'cat'),
    vm.duplicateSprite('cola', 'copy'),
  ])
  const copies = [
    runtime.getTargetById('cola')!.getCostumes()[1],
    runtime.getTargetById('cat')!.getCostumes().at(-1),
    runtime.getTargetById('copy')!.getCostumes()[0],
  ]
  expect(copies.map(copy => copy!.assetId)).toEqual(Array(3).fill(costume!.assetId))
})

test('what comes to a sprite while it is copied belongs to the copy, too', async () => {
  const { vm, runtime, storage } = await twoSprites()
  const { load } = storage
  let isCopying = false
  // Reports that the copy has begun and holds its loads for 20 ms. The usual load is put back
  // below, so that the new costume arrives within that time.
  storage.load = async (...request) => {
    isCopying = true
    await new Promise(done => setTimeout(done, 20))
    return load.apply(storage, request)
  }
  const copied = vm.duplicateSprite('cola', 'copy')
  await vi.waitFor(() => expect(isCopying).toBe(true))
  storage.load = load
  await vm.addCostume('picture.svg', { ...picture, name: 'new' })
  await copied
  const costumes = runtime.getTargetById('copy')!.getCostumes()
  expect(costumes.map(({ name }) => name)).toEqual(['one', 'two', 'new'])
})

test('sprite info is undone and redone', async () => {
  const { vm, runtime } = await twoSprites()
  const cola = runtime.getTargetById('cola')!
  vm.postSpriteInfo({ x: 10 })
  // A value that equals the present one makes no step, even as a string. Hence the first undo
  // works and the second finds nothing.
  vm.postSpriteInfo({ x: '10' as never })
  expect([vm.undoSpriteOption(), vm.undoSpriteOption(), vm.redoSpriteOption()]).toEqual([true, false, true])
  // A drag that ends outside the stage: its last record names no place.
  vm.startDrag('cola')
  // The whole drag is one step from (10, 0) to (30, 30). Redo must know the last place although
  // the record that ends the drag has none.
  for (const x of [20, 30]) vm.postSpriteInfo({ x, y: x, force: true, ignore: true })
  vm.postSpriteInfo({ visible: true })
  vm.stopDrag('cola')
  expect([vm.undoSpriteOption(), cola.x, cola.y]).toEqual([true, 10, 0])
  expect([vm.redoSpriteOption(), cola.x, cola.y]).toEqual([true, 30, 30])
  expect([vm.undoSpriteOption(), vm.undoSpriteOption(), vm.undoSpriteOption()]).toEqual([true, true, false])
  expect([cola.x, vm.hasRedoStack()]).toEqual([0, true])
  // The sprite stands at x 0, so the first post changes nothing and those from 1 to 100 make 100
  // steps. A new edit also empties the redo stack.
  for (let x = 0; x < 101; x++) vm.postSpriteInfo({ x })
  expect(vm.hasRedoStack()).toBe(false)
  let steps = 0
  while (vm.undoSpriteOption()) steps++
  expect(steps).toBe(100)
})

test('an edit that goes on is one undo step, and who only holds a sprite makes none', async () => {
  const { vm, runtime } = await twoSprites()
  const cola = runtime.getTargetById('cola')!
  // The second argument tells that an edit goes on. It is false for the first direction and true
  // for the others, so turn(80, 70, 60) is a single step from 0 to 60.
  const turn = (...directions: number[]) =>
    directions.forEach((direction, index) => void vm.postSpriteInfo({ direction }, index > 0))
  turn(80, 70, 60)
  // It begins where the last one has ended.
  turn(60, 50)
  vm.postSpriteInfo({ x: 10.1 })
  expect([vm.undoSpriteOption(), cola.x]).toEqual([true, 0])
  vm.startDrag('cola')
  vm.postSpriteInfo({ visible: true })
  // A shift of 1e-14 is no move. If it were taken as one, this drag would add a step and clear the
  // redo that is expected next.
  vm.postSpriteInfo({ visible: true, x: 1e-14, y: 0, force: true, ignore: false })
  vm.stopDrag('cola')
  expect([vm.redoSpriteOption(), cola.x]).toEqual([true, 10.1])
  expect([vm.undoSpriteOption(), cola.direction]).toEqual([true, 50])
  expect([vm.undoSpriteOption(), cola.direction]).toEqual([true, 60])
  // In the middle of a turn the child has taken it back.
  turn(40, 30)
  vm.undoSpriteOption()
  // Says that it goes on, but the step it would join was just undone. It has to start a step of
  // its own from 60 to 20, or the next undo would jump back to 0.
  vm.postSpriteInfo({ direction: 20 }, true)
  expect([vm.undoSpriteOption(), cola.direction]).toEqual([true, 60])
  expect([vm.undoSpriteOption(), cola.direction, vm.undoSpriteOption()]).toEqual([true, 0, false])
})

/** The script has moved 可乐 and ended by itself, so that the next stop still undoes the run. */
test.for<[string, (vm: VirtualMachine) => unknown, object]>([
  ['a place', vm => vm.postSpriteInfo({ x: 7 }), { x: 7, y: 0 }],
  ['an undone place', vm => [vm.postSpriteInfo({ y: 7 }), vm.undoSpriteOption()], { x: 0, y: 0 }],
  ['an added costume', vm => vm.addCostume('picture.svg', { ...picture }), { x: 0, currentCostume: 2 }],
  ['a deleted costume', vm => vm.deleteCostume(1), { x: 0, currentCostume: 0 }],
])('%s outlasts the next stop', async ([, edit, expected]) => {
  const { vm, runtime } = await twoSprites()
  // Gives the script somewhere to go. Its move to x 240 belongs to the run and has to vanish at
  // the stop, while the edit made afterwards stays.
  runtime.getTargetById('cat')!.setXY(240, 0)
  vm.greenFlag()
  for (let step = 0; step < 3; step++) runtime._step()
  const cola = runtime.getTargetById('cola')!
  // Without this check, the cases that expect x 0 would pass even if the script had never run.
  expect(cola.x).toBe(240)
  await edit(vm)
  vm.stopAll()
  expect(cola).toMatchObject(expected)
})

test.for<[string, (vm: VirtualMachine) => unknown, string]>([
  ['another one is deleted', vm => vm.deleteCostume(1), 'one'],
  ['it is moved', vm => vm.reorderCostume('cola', 0, 1), 'one'],
  ['it is deleted itself', vm => vm.deleteCostume(0), 'two'],
])('the costume that the student chose outlasts a run after which %s', async ([, edit, name]) => {
  const { vm, runtime } = await twoSprites()
  const cola = runtime.getTargetById('cola')!
  // The student's choice is costume 0, one, and the program then wears two. After the move one
  // stands at index 1, so a stop that went by the saved index would put on two.
  cola.saveState()
  cola.setCostume(1)
  edit(vm)
  vm.stopAll()
  expect(cola.getCurrentCostume()?.name).toBe(name)
})

test('a costume that the student adds while a program runs outlasts the stop', async () => {
  const { vm, runtime } = await twoSprites()
  vm.greenFlag()
  // The program must still be running here. The case where it has ended by itself is tested above.
  expect(runtime.isRunningScripts()).toBe(true)
  await vm.addCostume('picture.svg', { ...picture })
  vm.stopAll()
  expect(runtime.getTargetById('cola')!.currentCostume).toBe(2)
})

test('a stop puts the same costume on again, wherever it stands by then', async () => {
  const { vm, runtime } = await twoSprites()
  const cola = runtime.getTargetById('cola')!
  vm.postSpriteInfo({ x: 5 })
  cola.setCostume(1)
  vm.greenFlag()
  expect(runtime.isRunningScripts()).toBe(true)
  // 两 is now at index 0, and the index 1 it had at the start no longer exists. The stop has to
  // find the costume itself, not its old number.
  vm.deleteCostume(0)
  expect(JSON.parse(vm.toJSON()).targets[1].currentCostume).toBe(0)
  vm.stopAll()
  expect([cola.getCurrentCostume()?.name, cola.x]).toEqual(['two', 5])
})

test('a sprite that comes after another project was opened stays out of it', async () => {
  const { vm, storage, sprites } = await twoSprites()
  const { load } = storage
  let arrive = () => {}
  const slow = new Promise<void>(done => {
    arrive = done
  })
  storage.load = (...request) => slow.then(() => load.apply(storage, request))
  const added = vm.addSprite(storedTarget('小狗'))
  // The third drawable shows that the new sprite is already being built while its files are held
  // back. Opening the other project any earlier would not test the late arrival.
  await vi.waitFor(() => expect(vm.renderer!.getSpriteDrawList()).toHaveLength(3))
  storage.load = load
  await vm.loadProject(storedProject(storedTarget('花猫')))
  arrive()
  await added
  expect([sprites(), vm.editingTarget?.getName()]).toEqual([['花猫'], '花猫'])
  // The late sprite must also give back its drawable, not just stay out of the list of targets.
  expect(vm.renderer!.getSpriteDrawList()).toHaveLength(1)
})

test('an IDE for a robot keeps what it has no use for out of the way', async () => {
  const profile: Profile = {
    ...blockProfile,
    runsPrograms: false,
    extensions: ['rovik'],
    opensOldProjects: false,
    savedAssets: 'costumes',
    highlightsSprites: false,
    withoutEdits: ['deleteSprite'],
  }
  const { vm, runtime } = emptyMachine(profile)
  const robot = storedTarget('小车', {
    id: 'car',
    sounds: [beep],
    blocks: { a: { opcode: 'rovik_move', topLevel: true } },
  })
  await vm.loadProject(storedProject(robot))
  const seen = record(vm)
  vm.setEditingTarget(runtime.targets[0]!.id)
  // A forbidden edit does nothing and gives no function to bring the sprite back.
  expect(vm.deleteSprite('car')).toBeUndefined()
  // Compared exactly, unlike in the table: UPDATE_EDITING_SPRITE must not appear for this profile,
  // though choosing a sprite sends it in the usual one.
  expect([...seen.events]).toEqual(['UPDATE_SPRITE_INFO', 'workspaceUpdate'])
  const files = unzipSync(new Uint8Array(await (await vm.saveProjectSb3({ noRes: true })).arrayBuffer()))
  // The sprite has a sound, but with savedAssets set to costumes only the picture goes into the
  // file.
  expect(Object.keys(files)).toEqual(['project.json', 'picture.svg'])
  await expect(vm.addSprite({ objName: 'old', costumes: [{ costumeName: 'a' }] })).rejects.toContain(
    'validationError',
  )
})
