/*
 * Runs small programs in a whole virtual machine and checks what they do to sprites, variables,
 * monitors and events, above all that a stop brings back what was there before. Scripts are
 * written as nested arrays; `addScript` puts them into a target and answers the id by which they
 * can be clicked. The flag, a click or a hat starts them, and `vi.advanceTimersByTime` then moves
 * the faked clock on, by default one step for 25 ms. Tests in which a step has to run out of time
 * go back to real timers and call `_step` by hand.
 */
import { expect, test, vi } from 'vitest'
import { blockProfile } from './block-ide-profile'
import type { DrawableTarget } from './drawable-target'
import { DataBlocks } from './packages/data'
import type { Runtime } from './runtime'
import type { RuntimeEvents } from './runtime-events'
import { addScript, addVariables, preparePage } from './test-kit/run'
import { type Block, field, list, message, script, variable } from './test-kit/script'
import { addTarget, smallProject } from './test-kit/stage-and-sprite'
import { VirtualMachine } from './virtual-machine'

preparePage()

const change = (id: string, VALUE: number): Block => [
  'data_changevariableby',
  { VARIABLE: variable(id), VALUE },
]
const moveBy = (DX: number): Block => ['motion_changexby', { DX }]
const forever = (...SUBSTACK: Block[]): Block => ['control_forever', { SUBSTACK }]
const flag: Block = ['event_whenflagclicked']
/** Time stands still within a step, so a loop has to wait for the next one. */
const idle = forever(['control_wait', { DURATION: 0.01 }])
const cloneMyself: Block = ['control_create_clone_of', { CLONE_OPTION: '_myself_' }]
const stopAll: Block = ['control_stop', { STOP_OPTION: field('all') }]

/**
 * Sends what the workspace sends for a click on a stack. It toggles: a second click on a script
 * that still runs stops it.
 */
const click = (target: DrawableTarget, id: string) =>
  target.blocks.blocklyListen({ element: 'stackclick', blockId: id }, target.runtime)

/**
 * The list fills while the test goes on, in the order in which the events come, and holds nothing
 * from before the call. Tests that care only about a running program therefore call it after the
 * flag.
 */
function record(runtime: Runtime, ...names: (keyof RuntimeEvents)[]): string[] {
  const events: string[] = []
  for (const name of names) runtime.on(name, () => events.push(name))
  return events
}

test('two clicked scripts of one sprite: the first stop leaves it where it is, the second puts it back', () => {
  const { runtime, cat } = smallProject()
  const events = record(runtime, 'PROJECT_RUN_START', 'PROJECT_RUN_STOP')
  for (const id of ['one', 'two']) click(cat, addScript(cat, [forever(moveBy(10))], id))
  vi.advanceTimersByTime(25)
  // One step has passed, and each of the two loops has made one turn in it: 10 + 10.
  expect(cat.x).toBe(20)
  // This ends one script while the other still runs, so the run itself goes on and nothing is put
  // back yet.
  click(cat, 'one')
  expect(cat.x).toBe(20)
  click(cat, 'two')
  expect(cat.x).toBe(0)
  expect(events).toEqual(['PROJECT_RUN_START', 'PROJECT_RUN_STOP'])
  expect(runtime._steppingInterval).toBeUndefined()
})

// The first run takes place before the dog exists. What was noted for it must not be used for the
// second run, or the dog would have no place in the order that is brought back.
test('runs are undone also after a sprite has come', () => {
  const { vm, runtime, renderer, cat } = smallProject()
  click(cat, addScript(cat, [moveBy(10)]))
  vi.advanceTimersByTime(50)
  addTarget(vm, 'dog', ['dog'])
  const order = renderer.getSpriteDrawList()
  addScript(cat, [flag, ['looks_gotofrontback', { FRONT_BACK: field('front') }], idle])
  vm.greenFlag()
  vi.advanceTimersByTime(50)
  // With two sprites, bringing the rear one to the front turns the whole order round.
  expect(renderer.getSpriteDrawList()).toEqual(order.toReversed())
  runtime.stopAll()
  expect(renderer.getSpriteDrawList()).toEqual(order)
})

test('a stop undoes the whole run', () => {
  const { vm, runtime, renderer, stage, cat } = smallProject()
  const dog = addTarget(vm, 'dog', ['dog'])
  addVariables(stage, { score: 7, names: ['Li'] })
  cat.setXY(5, 6)
  addScript(cat, [
    flag,
    moveBy(100),
    ['motion_turnright', { DEGREES: 90 }],
    ['looks_nextcostume'],
    ['looks_hide'],
    ['looks_setsizeto', { SIZE: 50 }],
    ['looks_seteffectto', { EFFECT: field('GHOST'), VALUE: 50 }],
    ['looks_say', { MESSAGE: 'hi' }],
    ['looks_gotofrontback', { FRONT_BACK: field('front') }],
    ['looks_nextbackdrop'],
    change('score', 1),
    ['data_addtolist', { LIST: list('names'), ITEM: 'Wang' }],
    cloneMyself,
  ])
  // The texts stand for the state of all three targets, so a saved field that the run changes and
  // the stop forgets makes the last comparison fail.
  const before = JSON.stringify([cat, dog, stage])
  vm.greenFlag()
  vi.advanceTimersByTime(100)
  // The stage, the two sprites and the one clone that the script makes.
  expect(runtime.targets).toHaveLength(4)
  expect(JSON.stringify([cat, dog, stage])).not.toBe(before)
  // Made meanwhile, so it stays.
  stage.createVariable('later', 'later', '')
  vm.stopAll()
  expect(stage.variables.later).toBeDefined()
  // It was not there when `before` was taken, so it has to go before the texts are compared.
  stage.deleteVariable('later')
  expect(JSON.stringify([cat, dog, stage])).toBe(before)
  expect(runtime.targets).toEqual([stage, cat, dog])
  expect(renderer.getSpriteDrawList()).toEqual([cat.drawableID, dog.drawableID])
  expect(renderer.texts.size).toBe(0)
  expect(runtime.threads).toEqual([])
})

test('after every stop the sprites are drawn in the order of the list, and saved so', async () => {
  const { vm, runtime, renderer, cat } = smallProject()
  const dog = addTarget(vm, 'dog', ['dog'])
  addScript(cat, [flag, ['looks_gotofrontback', { FRONT_BACK: field('front') }], cloneMyself, idle])
  vm.greenFlag()
  vi.advanceTimersByTime(50)
  vm.greenFlag()
  vi.advanceTimersByTime(50)
  await vm.duplicateSprite('dog', 'copy')
  // The cat has gone to the front, so the dog is now drawn first, though it comes after the cat in
  // the list.
  expect(renderer.getSpriteDrawList()[0]).toBe(dog.drawableID)
  const order = () => JSON.parse(vm.toJSON()).targets.map(({ id, layerOrder }: never) => [id, layerOrder])
  // Taken in the middle of the run. The numbers follow the list of targets and not what the
  // renderer draws at that moment; otherwise a project saved now would open with the cat in front.
  const saved = order()
  vm.stopAll()
  // The first target is the stage, which is not in the renderer's list of sprites.
  expect(renderer.getSpriteDrawList()).toEqual(runtime.targets.slice(1).map(target => target.drawableID))
  expect(saved).toEqual([
    ['stage', 0],
    ['cat', 1],
    ['dog', 2],
    ['copy', 3],
  ])
  expect(order()).toEqual(saved)
})

test('a sprite that is copied while its program runs is a copy of what a stop brings back', async () => {
  const { vm, runtime, cat } = smallProject()
  addVariables(cat, { lives: 3 })
  cat.setDirection(45)
  addScript(cat, [
    flag,
    ['motion_turnright', { DEGREES: 90 }],
    ['looks_nextcostume'],
    ['looks_setsizeto', { SIZE: 50 }],
    ['looks_hide'],
    ['looks_seteffectto', { EFFECT: field('GHOST'), VALUE: 50 }],
    change('lives', -1),
    idle,
  ])
  vm.greenFlag()
  vi.advanceTimersByTime(50)
  await vm.duplicateSprite('cat', 'copy')
  const copy = runtime.getTargetById('copy')!
  // The original really is in the changed state when it is copied. Turning right lowers the
  // direction here: 45 - 90 = -45.
  expect(cat).toMatchObject({ direction: -45, currentCostume: 1, size: 50 })
  expect(copy).toMatchObject({
    direction: 45,
    currentCostume: 0,
    size: 100,
    visible: true,
    effects: { ghost: 0 },
  })
  // The running program has already taken one of the lives, but the copy gets the 3 from before
  // the run.
  expect(Object.values(copy.variables).map(({ value }) => value)).toEqual([3])
})

test('what is dragged in a running program goes back with it, and is no undo step', () => {
  const { vm, cat } = smallProject()
  const dog = addTarget(vm, 'dog', ['dog'])
  // A whole drag as the stage reports it. Without `startDrag` and `stopDrag` around it, the move
  // would be no drag, and the test would say nothing about undo steps.
  const drag = (x: number) => {
    vm.startDrag('dog')
    vm.postSpriteInfo({ x, force: true })
    vm.stopDrag('dog')
  }
  // Done while nothing runs, so this drag is an edit: it sets the place that the later stop
  // returns to, and it can be undone.
  drag(10)
  addScript(cat, [flag, idle])
  vm.greenFlag()
  drag(99)
  expect(dog.x).toBe(99)
  vm.stopAll()
  expect(dog.x).toBe(10)
  // One undo takes the dog from 10 to 0, where it stood at first, and empties the stack: the drag
  // to 99 has left no step of its own.
  expect([vm.undoSpriteOption(), dog.x, vm.hasUndoStack()]).toEqual([true, 0, false])
})

test('a script that starts in the middle of a drag can move the sprite once it is let go', () => {
  const { vm, runtime, cat } = smallProject()
  const id = addScript(cat, [forever(moveBy(1))])
  vm.startDrag('cat')
  click(cat, id)
  vm.stopDrag('cat')
  // The run began while the cat was held. If the stop brought that back too, the next click would
  // start a script that cannot move the cat.
  runtime.stopAll()
  click(cat, id)
  vi.advanceTimersByTime(25)
  expect(cat.x).toBe(1)
})

test('what the student edits after a script has ended outlasts the next stop', () => {
  const { runtime, stage, vm, cat } = smallProject()
  addVariables(stage, { score: 0 })
  click(cat, addScript(cat, [moveBy(10), change('score', 1)]))
  vi.advanceTimersByTime(50)
  // A script that ends by itself puts nothing back: the cat keeps its 10 until the stop below.
  expect(cat.x).toBe(10)
  cat.postSpriteInfo({ y: 30, direction: 45 })
  // Names the fields that the stop has to leave as they are now. The x is not among them, so it
  // still goes from 10 to 0, while y and direction stay.
  cat.keepEdit(['y', 'direction'])
  vm.setVariableValue('cat', 'score', 9)
  runtime.stopAll()
  expect([cat.x, cat.y, cat.direction]).toEqual([0, 30, 45])
  expect(stage.variables.score!.value).toBe(9)
})

test('so does what is set while a clicked script runs, and nothing else', () => {
  const { vm, cat } = smallProject()
  const id = addScript(cat, [forever(moveBy(10), ['motion_turnleft', { DEGREES: 5 }])])
  click(cat, id)
  vi.advanceTimersByTime(50)
  vm.postSpriteInfo({ y: 30, size: 50 })
  // A drag in this program, as an IDE that watches hears of it.
  vm.postSpriteInfo({ x: 99, y: 99, force: true, ignore: true })
  vi.advanceTimersByTime(50)
  click(cat, id)
  // The y and the size were set by the student and stay. The x and the direction go back, as the
  // script changed them, and the 99s of the drag belong to the run, so y is 30 again.
  expect([cat.x, cat.y, cat.direction, cat.size]).toEqual([0, 30, 0, 50])
})

test('"stop all" inside a script ends like the stop button', () => {
  const { vm, runtime, cat } = smallProject()
  const events = record(runtime, 'PROJECT_RUN_STOP')
  addScript(cat, [flag, forever(moveBy(1))])
  // The move behind the stop must not be reached: made after the sprite was put back, it would
  // leave x at 500 and not at 0.
  addScript(cat, [flag, ['control_wait', { DURATION: 0.1 }], stopAll, moveBy(500)])
  vm.greenFlag()
  // Far more than the 0.1 seconds of the wait, so a step that still came after the stop would show
  // up in what follows.
  vi.advanceTimersByTime(1000)
  expect(events).toEqual(['PROJECT_RUN_STOP'])
  expect(runtime.threads).toEqual([])
  expect(runtime._steppingInterval).toBeUndefined()
  expect(runtime.runningState).toBe(false)
  expect(cat.x).toBe(0)
})

test('300 clones at most, and after a stop 300 again', () => {
  const { vm, runtime, cat } = smallProject()
  addScript(cat, [flag, ['control_repeat', { TIMES: 301, SUBSTACK: [cloneMyself] }]])
  // The second round shows that the stop also gives back the clones that were counted; without
  // that, the next run could make none.
  for (const _ of [1, 2]) {
    vm.greenFlag()
    // Enough for 302 steps of 25 ms, so all 301 turns fit even if each of them takes a step. The
    // last turn asks for one clone too many and gets the warning.
    vi.advanceTimersByTime(302 * 25)
    expect(runtime.targets.filter(target => !target.isOriginal)).toHaveLength(300)
    expect(console.warn).toHaveBeenCalledWith('Hit max clone limit, or this is the stage, max clone is 300')
    vm.stopAll()
    expect(runtime.targets).toHaveLength(2)
  }
})

test('clones run their own scripts with variables of their own, and may delete themselves quietly', () => {
  const { vm, runtime, stage, cat } = smallProject()
  addVariables(cat, { steps: 0 })
  addVariables(stage, { sum: 0 })
  const sum: Block = ['data_variable', { VARIABLE: variable('steps') }]
  addScript(cat, [
    ['control_start_as_clone'],
    change('steps', 2),
    ['data_changevariableby', { VARIABLE: variable('sum'), VALUE: sum }],
    ['control_delete_this_clone'],
    change('sum', 1000),
  ])
  addScript(cat, [
    flag,
    ['control_repeat', { TIMES: 3, SUBSTACK: [['control_create_clone_of', { CLONE_OPTION: 'cat' }]] }],
    moveBy(10),
  ])
  vm.greenFlag()
  // Listens only from here on, so the list tells whether a clone that deletes itself is mistaken
  // for a stop of the whole program.
  const events = record(runtime, 'PROJECT_STOP_ALL')
  vi.advanceTimersByTime(200)
  // Each of the three clones raises its own `steps` from 0 to 2 and adds that: 3 * 2 = 6. A block
  // that ran on after the deletion would add 1000.
  expect(stage.variables.sum!.value).toBe(6)
  expect(cat.variables.steps!.value).toBe(0)
  expect(runtime.targets).toHaveLength(2)
  expect(events).toEqual([])
  // The cat's own script goes on to its end after the clones have gone.
  expect(cat.x).toBe(10)
})

test('a block that throws ends its own script only', () => {
  const { vm, runtime, cat } = smallProject()
  runtime._primitives.pen_clear = () => {
    throw new Error('no pen')
  }
  addScript(cat, [flag, ['pen_clear'], moveBy(500)])
  // Waits until the other script has long thrown, so its move proves that the steps go on
  // afterwards.
  addScript(cat, [flag, ['control_wait', { DURATION: 0.1 }], moveBy(1)])
  vm.greenFlag()
  vi.advanceTimersByTime(300)
  expect(cat.x).toBe(1)
  expect(console.warn).toHaveBeenCalledWith(expect.any(String), new Error('no pen'))
})

test('a promise is waited for, also inside another block', async () => {
  const { vm, runtime, cat } = smallProject()
  const answers: ((steps: number) => void)[] = []
  // The promises stay open until the test answers them, which lets it look at the script while it
  // waits.
  runtime._primitives.translate = () => new Promise(answer => answers.push(answer))
  addScript(cat, [flag, ['motion_changexby', { DX: ['operator_add', { NUM1: ['translate'], NUM2: 1 }] }]])
  vm.greenFlag()
  vi.advanceTimersByTime(50)
  // Two steps have passed, but the block was asked once: a waiting script must not call it again
  // at every step.
  expect([answers.length, cat.x]).toEqual([1, 0])
  answers[0]!(4)
  // The async form lets the promise's callbacks run between the timers; the plain one would make
  // its steps before the script hears of the answer. The sum is then 4 + 1 = 5.
  await vi.advanceTimersByTimeAsync(50)
  expect(cat.x).toBe(5)
})

test('an endless loop that changes nothing visible leaves the page its time', () => {
  // A step ends this loop only when its time is used up. With a clock that stands still that would
  // never happen, and the test would hang.
  vi.useRealTimers()
  const { vm, runtime, stage } = smallProject()
  addVariables(stage, { turns: 0 })
  addScript(stage, [flag, forever(change('turns', 1))])
  vm.greenFlag()
  // Otherwise it would never come back.
  runtime._step()
  // That `_step` has come back at all is half of the test; the count shows that the loop was not
  // simply skipped.
  expect(stage.variables.turns!.value).toBeGreaterThan(0)
  vm.stopAll()
})

test('a clone that clones itself and deletes itself leaves the page its time, and can be stopped', () => {
  vi.useRealTimers()
  const { vm, runtime, stage, cat } = smallProject()
  addVariables(stage, { clones: 0 })
  // Each clone makes its successor before it goes, so the chain does not end by itself, and there
  // is always a new script to start within the same step.
  addScript(cat, [
    ['control_start_as_clone'],
    change('clones', 1),
    cloneMyself,
    ['control_delete_this_clone'],
  ])
  addScript(cat, [flag, cloneMyself])
  vm.greenFlag()
  // Otherwise the first one would never come back.
  for (let step = 0; step < 10; step++) runtime._step()
  // Ten steps have been made, so a count of at least ten means that the chain went on in them and
  // was not cut off to save time.
  expect(stage.variables.clones!.value).toBeGreaterThan(9)
  vm.stopAll()
  expect(runtime.targets).toEqual([stage, cat])
})

test('hats start their scripts in run mode only', () => {
  const { vm, stage, cat } = smallProject()
  addVariables(stage, { keys: 0, wheel: 0, timer: 0 })
  addScript(cat, [['event_whenkeypressed', { KEY_OPTION: field('a') }], change('keys', 1)])
  addScript(cat, [['event_whenkeypressed', { KEY_OPTION: field('up arrow') }], change('wheel', 1)])
  addScript(cat, [
    ['event_whengreaterthan', { WHENGREATERTHANMENU: field('TIMER'), VALUE: 0.2 }],
    change('timer', 1),
  ])
  // The key comes as a capital letter and still starts the hat for `a`. Turning the wheel upwards
  // counts as the up arrow.
  const press = () => {
    vm.postIOData('keyboard', { key: 'A', isDown: true })
    vm.postIOData('mouseWheel', { deltaX: 0, deltaY: -3 })
    vi.advanceTimersByTime(50)
  }
  const values = () => ['keys', 'wheel', 'timer'].map(id => stage.variables[id]!.value)
  press()
  // Nothing runs yet, so the input is dropped. It is not kept for later either, as the counts
  // after the flag show.
  expect(values()).toEqual([0, 0, 0])
  vm.greenFlag()
  press()
  press()
  // Two presses make two starts. Only 100 ms have passed since the flag, so the timer is still
  // below 0.2 seconds.
  expect(values()).toEqual([2, 2, 0])
  // The test turns true once.
  vi.advanceTimersByTime(500)
  // The timer has now been above 0.2 for about 400 ms, or many steps, but the hat starts only when
  // its test changes from false to true.
  expect(values()).toEqual([2, 2, 1])
})

test('a clone does not run anew what a value has set off before it came', () => {
  const { vm, runtime, stage, cat } = smallProject()
  addVariables(stage, { early: 0, late: 0 })
  const whenTimer = (VALUE: number): Block => [
    'event_whengreaterthan',
    { WHENGREATERTHANMENU: field('TIMER'), VALUE },
  ]
  addScript(cat, [whenTimer(0.1), change('early', 1), cloneMyself])
  addScript(cat, [whenTimer(0.5), change('late', 1)])
  vm.greenFlag()
  vi.advanceTimersByTime(1000)
  expect(runtime.targets.filter(target => !target.isOriginal)).toHaveLength(1)
  // The clone comes when the timer has already passed 0.1, so only the cat counts there; otherwise
  // each clone would make another. At 0.5 both are present, and both count.
  expect(['early', 'late'].map(id => stage.variables[id]!.value)).toEqual([1, 2])
})

test('a hat that restarts replaces its running script at its place, and one that starts itself anew ends on the spot', () => {
  const { vm, runtime, stage, cat } = smallProject()
  addVariables(stage, { rounds: 0 })
  const again = message('again')
  // The script calls itself again before its last block. As the restart ends the old script on the
  // spot, the 1000 must never be added.
  const receiver = addScript(cat, [
    ['event_whenbroadcastreceived', { BROADCAST_OPTION: again }],
    change('rounds', 1),
    ['control_wait', { DURATION: 0.01 }],
    ['event_broadcast', { BROADCAST_INPUT: ['event_broadcast_menu', { BROADCAST_OPTION: again }] }],
    change('rounds', 1000),
  ])
  addScript(cat, [flag, idle])
  vm.greenFlag()
  // Spelled in capitals on purpose: the message is found whatever its case.
  runtime.startHats('event_whenbroadcastreceived', { BROADCAST_OPTION: 'AGAIN' })
  addScript(cat, [['event_whenkeypressed', { KEY_OPTION: field('x') }], idle], 'last')
  runtime.startHats('event_whenkeypressed', { KEY_OPTION: 'x' })
  vi.advanceTimersByTime(100)
  // More than one round means that the restarted script really ran again after its own broadcast.
  expect(stage.variables.rounds!.value).toBeGreaterThan(1)
  expect(stage.variables.rounds!.value).toBeLessThan(1000)
  // The idle script of the flag comes first and is left out. The receiver was replaced many times
  // but still stands before `last`; put at the end each time, it would have changed places with
  // it.
  expect(runtime.threads.map(thread => thread.topBlock).slice(1)).toEqual([receiver, 'last'])
})

test('an edited field counts at once in a running script, a changed structure from its next start', () => {
  const { runtime, stage, cat } = smallProject()
  addVariables(stage, { a: 0, b: 0 })
  const id = addScript(cat, [forever(change('a', 1))])
  const [adds] = Object.values(cat.blocks._blocks).filter(({ opcode }) => opcode === 'data_changevariableby')
  // Tells which of the two variables were raised in one step, and sets both to 0 so that the next
  // call starts afresh. How often they were raised depends on the step, so only yes or no is
  // compared.
  const step = () => {
    vi.advanceTimersByTime(25)
    const values = [stage.variables.a!.value, stage.variables.b!.value]
    stage.variables.a!.value = 0
    stage.variables.b!.value = 0
    return values.map(Boolean)
  }
  // Time stands still within a step here, so the redraw ends it.
  runtime._primitives.data_show = () => runtime.requestRedraw()
  // The loop under test changes nothing visible, so it would go round without end in a single
  // step. This second script asks for a redraw in each of its turns.
  addScript(cat, [forever(['data_show'])], 'redraw')
  click(cat, id)
  click(cat, 'redraw')
  expect(step()).toEqual([true, false])
  cat.blocks.changeBlock({ id: adds!.id, element: 'field', name: 'VARIABLE', value: 'b' }, runtime)
  expect(step()).toEqual([false, true])
  // The running script keeps the blocks it was started with, so `b` is still raised although its
  // block has gone.
  cat.blocks.deleteBlock(adds!.id)
  expect(step()).toEqual([false, true])
  // Without its top block the script is no longer there to run, and it ends at once.
  cat.blocks.deleteBlock(id)
  expect(step()).toEqual([false, false])
})

test('monitors show their values while everything is stopped', () => {
  const { vm, runtime, stage, cat } = smallProject()
  addVariables(stage, { score: 5, names: ['Li'] })
  const shown: unknown[] = []
  vm.on('MONITORS_UPDATE', monitors => shown.push([...monitors.values()].map(({ value }) => value)))
  // Does what the palette does when a box is ticked: makes the block that computes the value, then
  // switches its monitor on.
  const tick = (id: string, blocks: Block[]) => {
    runtime.monitorBlocks.blocklyListen({ type: 'create', blockId: id, xml: script(blocks, id) }, runtime)
    runtime.monitorBlocks.blocklyListen(
      { type: 'change', blockId: id, element: 'checkbox', newValue: true },
      runtime,
    )
  }
  tick('score', [['data_variable', { VARIABLE: variable('score') }]])
  vi.advanceTimersByTime(209)
  // A short refresh steps for a while without any program. One millisecond before its end at 210
  // ms the interval is still there.
  expect(shown.at(-1)).toEqual([5])
  expect(runtime._steppingInterval).toBeDefined()
  vi.advanceTimersByTime(1)
  expect(runtime._steppingInterval).toBeUndefined()

  tick('names', [['data_listcontents', { LIST: list('names') }]])
  vi.advanceTimersByTime(100)
  // The monitor that was there before keeps its value and its place when the second one comes.
  expect(shown.at(-1)).toEqual([5, ['Li']])
  const count = shown.length
  click(cat, addScript(cat, [['control_wait', { DURATION: 5 }]]))
  vi.advanceTimersByTime(500)
  // The script keeps the steps going beyond the 210 ms, but the values stay the same, so the
  // screens are told nothing.
  expect(shown).toHaveLength(count)
  expect(runtime._steppingInterval).toBeDefined()
  expect(runtime.getMonitorState().get('names')).toMatchObject({ mode: 'list', opcode: 'data_listcontents' })
})

test("a sprite's own value is shown whoever is edited, and a clone's while it lives", () => {
  const { vm, runtime, stage, cat } = smallProject()
  addTarget(vm, 'dog', ['dog'])
  addVariables(cat, { score: 7 })
  // With the stage being edited, a value looked up in the edited target would not find the cat's
  // own variable.
  vm.setEditingTarget(stage.id)
  const show: Block = ['data_showvariable', { VARIABLE: variable('score') }]
  addScript(cat, [flag, show, ['control_wait', { DURATION: 1 }], cloneMyself, idle])
  addScript(cat, [
    ['control_start_as_clone'],
    change('score', 10),
    show,
    ['control_wait', { DURATION: 1 }],
    ['control_delete_this_clone'],
  ])
  vm.greenFlag()
  // The times add up: the three calls look at 0.5, 1.5 and 2.5 seconds after the flag.
  const shownAfter = (time: number) => {
    vi.advanceTimersByTime(time)
    return runtime.getMonitorState().get('score')
  }
  expect(shownAfter(500)).toMatchObject({ value: 7, targetId: cat.id, spriteName: 'cat' })
  // The clone came after about one second with a copy of the 7 and added 10. Its monitor goes by
  // the sprite's name.
  expect(shownAfter(1000)).toMatchObject({ value: 17, spriteName: 'cat' })
  // The clone went after about two seconds. Its monitor passes to the cat and must show 7 again,
  // not the last value of the clone.
  expect(shownAfter(1000)).toMatchObject({ value: 7, targetId: cat.id })
})

test('another step mode ends neither a run nor makes one of a short refresh', () => {
  const { runtime, renderer } = smallProject()
  // The first 300 ms let a short refresh run out. Frames counted in the 10 seconds after that can
  // only come from a run that goes on.
  const framesLater = () => {
    vi.advanceTimersByTime(300)
    const { frames } = renderer
    vi.advanceTimersByTime(10_000)
    return renderer.frames - frames
  }
  runtime.refreshMonitors()
  runtime.setCompatibilityMode(true)
  expect(framesLater()).toBe(0)
  runtime.start()
  runtime.setCompatibilityMode(false)
  // The run keeps the interval of 1000 / 24 ms even after the mode is switched back, which makes
  // about 240 frames in 10 seconds.
  expect(framesLater()).toBeGreaterThan(200)
})

/**
 * `start` alone stands for a start without an interval. A number or another text is handed to
 * `start` as the interval.
 */
type Start = 'start' | 'pause' | 'compatible' | 'usual' | number | string

// Text that is a number counts as one; anything unusable or negative falls back to 25. A chosen
// interval outlasts a pause, and leaving the compatible mode does not bring the 25 back.
test.for<[Start[], number]>([
  [['start'], 25],
  [['40'], 40],
  [['abc'], 25],
  [[-5], 25],
  [[100, 'pause', 'start'], 100],
  [['start', 'compatible'], 1000 / 24],
  [['compatible', 'start', 'usual'], 1000 / 24],
])('after %j the step interval is %d ms', ([starts, interval]) => {
  const { runtime } = smallProject()
  for (const start of starts) {
    if (start === 'start') runtime.start()
    else if (start === 'pause') runtime.pause()
    else if (start === 'compatible' || start === 'usual') runtime.setCompatibilityMode(start === 'compatible')
    else runtime.start(start)
  }
  expect(runtime.currentStepTime).toBe(interval)
})

test('scripts glow while they run: those of clones on their sprite, and the caller of a custom block', () => {
  const { runtime, cat } = smallProject()
  const glowing = new Set<string>()
  runtime.on('SCRIPT_GLOW_ON', ({ id }) => glowing.add(id))
  runtime.on('SCRIPT_GLOW_OFF', ({ id }) => glowing.delete(id))
  // Used by the definition and by the call: the same `proccode` is what ties them together.
  const mutation = '<mutation proccode="dance" argumentids="[]" argumentnames="[]"/>'
  addScript(
    cat,
    [['procedures_definition', { custom_block: ['procedures_prototype', {}, mutation] }], forever(moveBy(1))],
    'dance',
  )
  addScript(cat, [['procedures_call', {}, mutation]], 'caller')
  // Started for a clone, whose blocks have the ids of its sprite's, so the glow appears on the
  // sprite's scripts.
  runtime.toggleScript('caller', { target: cat.makeClone()!, stackClick: true })
  vi.advanceTimersByTime(25)
  expect(glowing).toEqual(new Set(['dance', 'caller']))
  runtime.stopAll()
  expect(glowing).toEqual(new Set())
})

test('no script goes on glowing that was cut, or ended while another sprite was shown', () => {
  const { vm, runtime, cat, stage } = smallProject()
  const glowing = new Set<string>()
  runtime.on('SCRIPT_GLOW_ON', ({ id }) => glowing.add(id))
  runtime.on('SCRIPT_GLOW_OFF', ({ id }) => glowing.delete(id))
  const dance = addScript(cat, [flag, forever(moveBy(1))])
  // The order matters: the second way deletes the script for good, so it has to come last.
  const leave = [
    () => vm.setEditingTarget(stage.id),
    () => cat.blocks.blocklyListen({ type: 'delete', blockId: dance }, runtime),
  ]
  for (const step of leave) {
    vm.setEditingTarget(cat.id)
    vm.greenFlag()
    vi.advanceTimersByTime(25)
    expect(glowing).toEqual(new Set([dance]))
    // Taken while the script glows. The stop afterwards must still send the end of the glow,
    // although the script is out of sight or gone.
    step()
    vm.stopAll()
    expect(glowing).toEqual(new Set())
  }
})

test('a reporter clicked in the palette reports its value for the edited sprite', () => {
  const { runtime, cat } = smallProject()
  const reports: unknown[] = []
  runtime.on('VISUAL_REPORT', report => reports.push(report))
  const xml = script([['motion_xposition']], 'cat_xposition')
  runtime.flyoutBlocks.blocklyListen({ type: 'create', blockId: 'cat_xposition', xml }, runtime)
  // A block of the palette has no sprite of its own, so the 12 can only come from the edited one.
  cat.setXY(12, 0)
  runtime.flyoutBlocks.blocklyListen({ element: 'stackclick', blockId: 'cat_xposition' }, runtime)
  vi.advanceTimersByTime(25)
  expect(reports).toEqual([{ id: 'cat_xposition', value: '12' }])
})

test('a step announces the changes of all targets once', () => {
  const { vm, runtime, cat } = smallProject()
  for (const dx of [1, 2]) addScript(cat, [flag, moveBy(dx), moveBy(dx)])
  vm.greenFlag()
  // Begins after the flag, which may tell of changes itself; only those of the one step count.
  const updates = record(runtime, 'TARGETS_UPDATE')
  vi.advanceTimersByTime(25)
  // Both scripts made both of their moves in this step: 1 + 1 + 2 + 2. Four changes, but one
  // event.
  expect(cat.x).toBe(6)
  expect(updates).toHaveLength(1)
})

test('a clicked script leaves the records of all targets that it does not change', () => {
  const { vm, cat } = smallProject()
  const lists: unknown[][] = []
  vm.on('targetsUpdate', ({ targetList }) => lists.push(targetList))
  vm.emitTargetsUpdate()
  click(cat, addScript(cat, [moveBy(1)]))
  vi.advanceTimersByTime(25)
  const [before, after] = [lists[0]!, lists.at(-1)!]
  // The very same object, not just an equal one: the stage's record is not built anew when only
  // the cat has moved.
  expect(after[0]).toBe(before[0])
  expect(after[1]).toMatchObject({ name: 'cat', x: 1 })
})

test('a program that is only edited here never runs', () => {
  // The profile is given when the machine is made, so this test builds its own one and does not
  // use `smallProject`.
  const vm = new VirtualMachine({
    ...blockProfile,
    packages: { data: DataBlocks },
    devices: () => ({}),
    runsPrograms: false,
  })
  const target = addTarget(vm, 'robot', ['robot'])
  vm.runtime.setEditingTarget(target)
  const events = record(vm.runtime, 'PROJECT_START', 'PROJECT_STOP_ALL', 'PROJECT_RUN_START')
  // Neither the click nor the flag may start anything: not even the events of a start or a stop
  // are sent.
  click(target, addScript(target, [change('x', 1)]))
  vm.greenFlag()
  vm.stopAll()
  vi.advanceTimersByTime(100)
  expect(events).toEqual([])
  vm.runtime.dispose()
  expect(vm.runtime.targets).toEqual([])
})

test('blocks of an extension that comes later run, also in scripts that have passed over them', () => {
  const { runtime, cat } = smallProject()
  const stamp = vi.fn()
  const run = () => {
    click(cat, 'drawing')
    vi.advanceTimersByTime(25)
  }
  addScript(cat, [['pen_stamp'], moveBy(10)], 'drawing')
  // The block has no function yet, so this run passes over it. If the script were kept in that
  // form, the second run would leave out the stamp as well.
  run()
  runtime.registerPackage({ getPrimitives: () => ({ pen_stamp: stamp }) })
  run()
  expect(stamp).toHaveBeenCalledOnce()
})
