// @vitest-environment jsdom
import { act } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { addTarget, smallProject } from '#ide/vm/test-kit/stage-and-sprite'
import { captureEvent } from '../mirror/capture'
import { updateAssetDrag } from '../store/asset-drag'
import { setHoveredSprite } from '../store/hovered-target'
import { setDebug } from '../store/workspace'
import { mount } from '../test-kit/mount'
import { layTilesInARow } from '../test-kit/tile-row'
import { SpritePane } from './SpritePane'

// Vitest replaces the exports of the capture module with mock functions, so the drag tests can
// read what the pane reports.
vi.mock('../mirror/capture')
/**
 * One shared object that tests change before they render. It is made with vi.hoisted because
 * vi.mock calls are lifted above the imports, and the factory below would otherwise use it too
 * early.
 */
const device = vi.hoisted(() => ({ isIpad: false, iPadApp: false, isPad: () => false }))
vi.mock('../kit/device', () => device)

// Fake timers hold back whatever the drag schedules until a test runs it, and the three tiles get
// a layout, which jsdom doesn't compute.
beforeEach(() => {
  vi.useFakeTimers()
  layTilesInARow(3)
})
// The device object and the captured calls outlive a test, so both are reset here. A tablet case
// would otherwise take the export entry out of the cases after it.
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.mocked(captureEvent).mockClear()
  Object.assign(device, { isIpad: false })
})

/** The stage and the sprites cat, dog and fox; the cat is edited. */
async function openPane(lockedId?: string) {
  const { vm } = smallProject()
  for (const name of ['dog', 'fox']) addTarget(vm, name, ['a'])
  // Locked before mounting, so the first render shows the lock already.
  if (lockedId) vm.lockSprite(lockedId, true)
  const pane = await mount(<SpritePane />, vm)
  const tile = (name: string) =>
    [...pane.box.querySelectorAll('button')].find(button => button.textContent === name)!
  // Read from the VM, not from the page: the stage is included and stands at index 0.
  const names = () => vm.runtime.targets.map(target => target.getName())
  return { ...pane, vm, tile, names }
}

// A flag that is left out counts as false. For a locked sprite without an author, the corner shows
// the lock while the menu still offers 删除; with an author, 解锁 takes that entry's place.
test.for([
  { case: 'a selected sprite', corner: '删除', entries: ['复制', '删除', '导出'] },
  { case: 'another sprite', other: true, corner: '', entries: ['复制', '删除', '导出'] },
  { case: 'a locked sprite', locked: true, corner: '已锁定', entries: ['复制', '删除', '导出'] },
  { case: 'an author', author: true, corner: '删除', entries: ['复制', '删除', '锁定', '导出'] },
  {
    case: 'an author with a locked sprite',
    author: true,
    locked: true,
    corner: '已锁定',
    entries: ['复制', '解锁', '导出'],
  },
  { case: 'a tablet', tablet: true, corner: '删除', entries: ['复制', '删除'] },
  { case: 'the stage', stage: true, corner: '', entries: [] },
  { case: 'the stage of an author', stage: true, author: true, corner: '', entries: ['锁定'] },
  {
    case: 'the locked stage of an author',
    stage: true,
    author: true,
    locked: true,
    corner: '已锁定',
    entries: ['解锁'],
  },
])(
  'corner button and menu of $case',
  async ({ other, locked = false, author = false, tablet, stage, ...expected }) => {
    device.isIpad = tablet ?? false
    // The stage's tile is found by its translated label, the sprites' tiles by their names. The
    // dog isn't the edited sprite, so its corner is expected to be empty.
    const [id, name] = stage ? ['stage', '背景'] : other ? ['dog', 'dog'] : ['cat', 'cat']
    const { store, tile, fire } = await openPane(locked ? id : undefined)
    await act(async () => void store.dispatch(setDebug(author)))
    // The corner button is the sibling right after the tile's face. If there is none, the empty
    // string stands for it.
    expect(tile(name).nextElementSibling?.getAttribute('aria-label') ?? '').toBe(expected.corner)
    await fire([tile(name), 'contextmenu', 5])
    // An opened menu is looked for in the last div of the body. When a tile has no entries,
    // nothing may match here.
    const entries = [...document.querySelectorAll('body > div:last-child > button')]
    expect(entries.map(entry => entry.textContent)).toEqual(expected.entries)
  },
)

// Captured places count the stage. The fox is the third sprite, so it starts at 3, and moved
// before the cat it ends at 1. At 290 it is dragged but keeps its place, which is still reported
// as 3 to 3. From 250 to 247 is too short for a drag and stays a click.
test.for([
  { case: 'moved before the first', x: 20, order: ['Stage', 'fox', 'cat', 'dog'], captured: [3, 1] },
  { case: 'let go unheard', x: 20, order: ['Stage', 'fox', 'cat', 'dog'], captured: [3, 1], unheard: true },
  { case: 'let go at its own place', x: 290, order: ['Stage', 'cat', 'dog', 'fox'], captured: [3, 3] },
  { case: 'let go outside the list', x: 350, order: ['Stage', 'cat', 'dog', 'fox'] },
  {
    case: 'held with the right button',
    x: 20,
    button: 2,
    order: ['Stage', 'cat', 'dog', 'fox'],
    clicks: true,
  },
  { case: 'hardly moved', x: 247, order: ['Stage', 'cat', 'dog', 'fox'], clicks: true },
  { case: 'pulled on a tablet', x: 20, tablet: true, order: ['Stage', 'cat', 'dog', 'fox'] },
])('a tile $case', async ({ x, button, tablet, order, captured, clicks = false, unheard }) => {
  device.isIpad = tablet ?? false
  const { vm, tile, names, fire } = await openPane()
  await fire([tile('fox'), 'pointerdown', 250, 50, button])
  await fire([window, 'pointermove', x])
  // These later moves must not count: the expected order is still that of x = 20, with the fox
  // first, not that of 150 or 350.
  if (unheard) await fire([window, 'pointermove', 150, 50, 0, 0], [window, 'pointermove', 350, 50, 0, 0])
  // A click follows the release, as in a browser. After a drag it must not select the fox.
  await fire([window, 'pointerup', x], [tile('fox'), 'click', x])
  expect(names()).toEqual(order)
  expect(vm.editingTarget!.getName()).toBe(clicks ? 'fox' : 'cat')
  expect(vi.mocked(captureEvent).mock.calls.map(([, , { eventType, data }]) => [eventType, data])).toEqual(
    captured ? [['reorderTarget', { index: captured[0], newIndex: captured[1] }]] : [],
  )
  // Only the click that ended the drag was swallowed.
  await act(async () => void vi.runAllTimers())
  await act(async () => tile('dog').click())
  expect(vm.editingTarget!.getName()).toBe('dog')
})

// Only a string names a target. The 0 is a place in a list and null is no place at all, so neither
// may share anything.
test.for([
  ['COSTUME', 'dog', 'shareCostumeToTarget'],
  ['SOUND', 'stage', 'shareSoundToTarget'],
  ['COSTUME', 0, undefined],
  ['SOUND', null, undefined],
] as const)('a %s let go over %s', async ([dragType, hovered, operation]) => {
  const { vm, store, names } = await openPane()
  // Both operations are replaced, so that a call to the wrong one shows up as well.
  const share = { shareCostumeToTarget: vi.fn(async () => {}), shareSoundToTarget: vi.fn(async () => {}) }
  Object.assign(vm, share)
  // The update that ends the drag has neither type nor index. The 2 expected below can therefore
  // only come from the update before it.
  await act(async () => {
    store.dispatch(setHoveredSprite(hovered))
    const drag = { dragType, index: 2, currentOffset: { x: 900, y: 900 }, dragging: true, needDragging: true }
    store.dispatch(updateAssetDrag(drag))
    store.dispatch(updateAssetDrag({ dragging: false, dragType: null, index: null, currentOffset: null }))
  })
  for (const [name, { mock }] of Object.entries(share))
    expect(mock.calls).toEqual(name === operation ? [[2, hovered]] : [])
  // A costume or sound has an index too, but it must not move any sprite.
  expect(names()).toEqual(['Stage', 'cat', 'dog', 'fox'])
})
