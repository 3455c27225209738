// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import type { IdeSession } from '../session/session'
import { dropWaiting } from './in-turn'
import { synCaptureEvent } from './replay'

vi.mock('../page', () => ({ idePage: {} }))
/** Whatever is called is noted down, with its arguments. */
const calls = vi.hoisted(() => [] as unknown[][])
vi.mock('./replay-blocks', () => {
  const note =
    (name: string) =>
    (_session: unknown, ...args: unknown[]) =>
      void calls.push([name, ...args])
  const names =
    'takeScript deleteBlock deleteAll cleanUp pressTool scrollPalette tickMonitor showPalette showViews'.split(
      ' ',
    )
  return Object.fromEntries(names.map(name => [name, note(name)]))
})
vi.mock('./follow-gui-state', () => ({
  showGuiState: (_: unknown, state: object) => calls.push(['gui', state]),
}))
vi.mock('./mirrored-picture', () => ({ pixelsOf: async (address: string) => `pixels of ${address}` }))

const noted = (name: string, answer?: (...args: unknown[]) => unknown) =>
  vi.fn((...args: unknown[]) => {
    calls.push([name, ...args])
    return answer?.(...args)
  })

/** An IDE with the sprites "cat", which is edited, and "dog". */
function setUp() {
  const target = (id: string) => ({
    id,
    isOriginal: true,
    blocks: { getBlock: (block: string) => block === 'hat' && {} },
    setCostume: noted('setCostume'),
    getCostumes: () => [],
  })
  const targets = [target('cat'), target('dog')]
  const own = {
    editingTarget: targets[0],
    setEditingTarget: noted('setEditingTarget', id => {
      own.editingTarget = targets.find(target => target.id === id)!
    }),
    runtime: {
      getTargetById: (id: string) => targets.find(target => target.id === id),
      toggleScript: noted('toggleScript'),
      stopAll: noted('stopAll'),
    },
  }
  const vm = new Proxy(own as Record<string, unknown>, {
    get: (vm, name: string) => (vm[name] ??= noted(name)),
  })
  const session = { vm } as unknown as IdeSession
  const repeat = async (...events: unknown[]) => {
    for (const event of events) synCaptureEvent(session, event)
    await new Promise(done => setTimeout(done))
    return calls.splice(0)
  }
  return { vm, repeat }
}

beforeEach(() => {
  calls.splice(0)
  dropWaiting(Promise.resolve())
})

const costume = { assetId: 'a', dataFormat: 'svg', name: 'x' }
const image = { index: 1, image: 'i', rotationCenterX: 3, rotationCenterY: 4 }
const swap = { index: 2, newIndex: 1 }

test.for<[eventType: string, data: unknown, ...calls: unknown[][]]>([
  ['updateBlock', '<block/>', ['takeScript', '<block/>']],
  ['delBlock', { id: 'a', healStack: true }, ['deleteBlock', { id: 'a', healStack: true }]],
  ['deletedBlock', 'a', ['deleteBlock', { id: 'a' }]],
  ['delAllBlocks', undefined, ['deleteAll', undefined]],
  ['cleanUpWS', null, ['cleanUp', null]],
  ['scrollFlyout', { y: 0.5 }, ['scrollPalette', { y: 0.5 }]],
  ['updateFlyoutCheckbox', { blockId: 'a', value: true }, ['tickMonitor', { blockId: 'a', value: true }]],
  ['updateFlyoutVisible', { visible: false }, ['showPalette', { visible: false }]],
  ['updateAcitonIcon', { type: 'clone', state: true }, ['pressTool', { type: 'clone', state: true }]],
  ['updataWorkspaceMetrics', '{}', ['showViews', '{}']],
  ['updateGui', { stageGrid: 1 }, ['gui', { stageGrid: 1 }]],
  ['setHideLockBlocks', { hide: true }, ['setHideLockBlocks', true]],
  ['updateSpriteInfo', { spriteId: 'dog' }, ['setEditingTarget', 'dog']],
  ['updateSpriteInfo', { spriteId: 'dog', x: 5 }, ['setEditingTarget', 'dog'], ['postSpriteInfo', { x: 5 }]],
  ['addCostume', costume, ['addCostume', 'a.svg', costume]],
  ['duplicateCostume', { targetId: 'cat', costumeIndex: 1 }, ['duplicateCostume', 1]],
  ['duplicateCostume', { targetId: 'dog', costumeIndex: 1 }],
  ['deleteCostume', { targetId: 'cat', costumeIndex: 0 }, ['deleteCostume', 0]],
  ['deleteCostume', { targetId: 'dog', costumeIndex: 0 }],
  ['renameCostume', { costumeIndex: 1, costumeName: 'y' }, ['renameCostume', 1, 'y']],
  [
    'updateCostumeIndex',
    { targetId: 'cat', costumeIndex: 1 },
    ['setCostume', 1],
    ['gui', { targetId: 'cat', costumeIndex: 1 }],
  ],
  ['reorderCostume', { targetId: 'dog', ...swap }, ['reorderCostume', 'dog', 2, 1]],
  ['updateImage', { isVector: true, ...image }, ['updateSvg', 1, 'i', 3, 4]],
  ['updateImage', { isVector: false, ...image }, ['updateBitmap', 1, 'pixels of i', 3, 4, 1]],
  ['addSound', { name: 'x' }, ['addSound', { name: 'x' }]],
  ['duplicateSound', { targetId: 'cat', soundIndex: 1 }, ['duplicateSound', 1]],
  ['deleteSound', { targetId: 'cat', soundIndex: 1 }, ['deleteSound', 1]],
  ['renameSound', { soundIndex: 1, soundName: 'y' }, ['renameSound', 1, 'y']],
  ['updateSoundIndex', { targetId: 'cat', soundIndex: 1 }, ['gui', { targetId: 'cat', soundIndex: 1 }]],
  ['reorderSound', { targetId: 'dog', ...swap }, ['reorderSound', 'dog', 2, 1]],
  ['addSprite', { spriteId: 'new', spriteJSON: '{}' }, ['addSprite', '{}', 'new']],
  ['duplicateSprite', { targetId: 'cat', newTargetId: 'new' }, ['duplicateSprite', 'cat', 'new']],
  ['deleteSprite', { targetId: 'cat' }, ['deleteSprite', 'cat']],
  ['renameSprite', { spriteId: 'cat', spriteName: 'y' }, ['renameSprite', 'cat', 'y']],
  ['reorderTarget', swap, ['reorderTarget', 2, 1]],
  ['postIOData', { device: 'keyboard', data: { key: 'a' } }, ['postIOData', 'keyboard', { key: 'a' }]],
  ['toggleScript', { blockId: 'hat' }, ['toggleScript', 'hat', { stackClick: true }]],
  ['toggleScript', { blockId: 'gone' }],
  ['runtimeStopAll', {}, ['stopAll']],
  // What cannot be repeated.
  ['toString', {}],
  ['renameCostume', { costumeIndex: 1 }],
  ['updateBlock', { id: 'a' }],
  ['addSprite', null],
])('%s of %o', async ([eventType, data, ...expected]) => {
  expect(await setUp().repeat({ eventType, data })).toEqual(expected)
})

test('what goes to a sprite that is missing here goes nowhere, until another one is edited', async () => {
  const { repeat } = setUp()
  const block = { eventType: 'updateBlock', data: 'x' }
  const edit = (spriteId: string, info = {}) => ({
    eventType: 'updateSpriteInfo',
    data: { spriteId, ...info },
  })
  expect(await repeat(edit('gone'), block)).toEqual([])
  expect(await repeat(edit('dog'), edit('gone', { x: 1 }), block)).toEqual([
    ['setEditingTarget', 'dog'],
    ['takeScript', 'x'],
  ])
})

test('each change waits for the one before, also for one that fails, and a new project drops what waits', async () => {
  const { vm, repeat } = setUp()
  let finish = () => {}
  const adding = new Promise<void>((_, fail) => (finish = () => fail(new Error('no picture'))))
  Object.assign(vm, { addSprite: () => adding })
  const events = [
    { eventType: 'addSprite', data: { spriteId: 'new', spriteJSON: '{}' } },
    undefined,
    { eventType: 'updateBlock', data: 'x' },
  ]
  expect(await repeat(...events)).toEqual([])
  finish()
  expect(await repeat()).toEqual([['takeScript', 'x']])

  let open = () => {}
  await repeat({ eventType: 'addSprite', data: { spriteId: 'new', spriteJSON: '{}' } })
  const later = repeat({ eventType: 'updateBlock', data: 'old' })
  dropWaiting(new Promise<void>(done => (open = done)))
  await later
  expect(await repeat({ eventType: 'updateBlock', data: 'new' })).toEqual([])
  open()
  expect(await repeat()).toEqual([['takeScript', 'new']])
})

test('a change that is sent again is carried out once', async () => {
  const { repeat } = setUp()
  const stop = { eventType: 'runtimeStopAll', data: {} }
  const drag = { eventType: 'scrollFlyout', data: { y: 0 }, n: 1 }
  const [first, second] = ['a', 'b'].map(id => ({ ...stop, id }))
  expect(await repeat(first, drag, first, second, second)).toEqual([
    ['stopAll'],
    ['scrollPalette', { y: 0 }],
    ['stopAll'],
  ])
  // An older IDE gives them no ids.
  expect(await repeat(stop, stop)).toHaveLength(2)
})

test('blocks wait for their sprite as long as its pictures may take', async () => {
  vi.useFakeTimers()
  const { vm, repeat } = setUp()
  Object.assign(vm, { addSprite: () => new Promise(() => {}) })
  void repeat(
    { eventType: 'addSprite', data: { spriteId: 'new', spriteJSON: '{}' } },
    { eventType: 'updateBlock', data: 'x' },
  )
  await vi.advanceTimersByTimeAsync(60_000)
  expect(calls).toEqual([])
  await vi.advanceTimersByTimeAsync(10_000)
  expect(calls).toEqual([['takeScript', 'x']])
  vi.useRealTimers()
})
