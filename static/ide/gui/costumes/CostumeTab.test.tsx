// @vitest-environment jsdom
import { act } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { addTarget, smallProject } from '#ide/vm/test-kit/stage-and-sprite'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { captureEvent } from '../mirror/capture'
import { activateTab, BLOCKS_TAB_INDEX, COSTUMES_TAB_INDEX } from '../store/editor-tab'
import { setRestore } from '../store/restore-deletion'
import { setCostumeIndex } from '../store/select-index'
import { mount } from '../test-kit/mount'
import { layTilesInARow, tileRow } from '../test-kit/tile-row'
import { CostumeTab } from './CostumeTab'

vi.mock('../mirror/capture')
/**
 * vi.mock is moved above the imports, so the object that its factory answers must be hoisted with
 * it. The tests change this one object, and useAddButtons reads isIpad from it at each render.
 */
const device = vi.hoisted(() => ({ isIpad: false, iPadApp: false, isPad: () => false }))
vi.mock('../kit/device', () => device)

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  layTilesInARow(4)
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.mocked(captureEvent).mockClear()
  // The object outlives a test: without this the tablet case would leave its shorter menu to
  // whatever runs next.
  Object.assign(device, { isIpad: false })
})

/** The sprite bird, which wears the second of its costumes a, b, c and d. */
async function openTab(costumes = ['a', 'b', 'c', 'd']) {
  const { vm } = smallProject()
  vm.editingTarget = addTarget(vm, 'bird', costumes)
  // Put on before the tab is mounted, so that the selection starts at b, index 1.
  vm.editingTarget.setCostume(1)
  const tab = await mount(<CostumeTab />, vm)
  await act(async () => tab.store.dispatch(activateTab(COSTUMES_TAB_INDEX)))
  // Advances the fake timers inside act, so that what they set off is rendered before the test
  // goes on.
  const later = (ms = 100) => act(async () => void (await vi.advanceTimersByTimeAsync(ms)))
  await later()
  // Mounting and opening the tab may report changes as well. They are dropped here, so that `told`
  // lists just what the case itself sets off.
  vi.mocked(captureEvent).mockClear()
  return {
    ...tab,
    ...tileRow(tab),
    vm,
    later,
    press: (label: string) =>
      act(async () => tab.box.querySelector<HTMLElement>(`[aria-label="${label}"]`)!.click()),
  }
}

type Tab = Awaited<ReturnType<typeof openTab>>
/**
 * Indexes in events count from 0, while `selected` in a case counts from 1: a click on d expects 4
 * there and index(3) here.
 */
const index = (costumeIndex: number, targetId = 'bird') => ['updateCostumeIndex', { targetId, costumeIndex }]
const moved = (index: number, newIndex: number) => ['reorderCostume', { targetId: 'bird', index, newIndex }]

interface Case {
  case: string
  costumes?: string[]
  act(tab: Tab): unknown
  /**
   * The names of the tiles joined without a gap: "abb2cd" is a, b, b2, c, d.
   */
  list: string
  selected: number
  told: unknown[]
}

test.for<Case>([
  { case: 'a click', act: ({ tile }) => tile('d').click(), list: 'abcd', selected: 4, told: [index(3)] },
  {
    case: 'the selected tile pulled to the end',
    // b goes from 1 to 3. The tab looks up the same costume in the new order and selects 3, so the
    // move is told first and the index after it.
    act: ({ drag }) => drag('b', 3),
    list: 'acdb',
    selected: 4,
    told: [moved(1, 3), index(3)],
  },
  {
    case: 'another tile pulled past it',
    // d goes from 3 to 0 and pushes b from 1 to 2. The selected costume is the same, but its index
    // has changed and is told.
    act: ({ drag }) => drag('d', 0),
    list: 'dabc',
    selected: 3,
    told: [moved(3, 0), index(2)],
  },
  {
    case: 'a watched selection',
    act: ({ store }) => store.dispatch(setCostumeIndex(2)),
    list: 'abcd',
    selected: 3,
    told: [index(2)],
  },
  {
    case: 'another sprite',
    act: ({ vm }) => vm.setEditingTarget('cat'),
    list: 'sitrun',
    selected: 1,
    told: [index(0, 'cat')],
  },
  {
    case: 'another sprite than one with costumes of one name',
    costumes: ['a', 'b', 'b', 'b'],
    act: ({ vm }) => vm.setEditingTarget('cat'),
    list: 'sitrun',
    selected: 1,
    told: [index(0, 'cat')],
  },
  {
    case: 'a duplicate',
    // The copy lands at 2, behind b. The tab selects nothing itself: the count rises from 4 to 5,
    // and the selection turns to the costume that is worn.
    act: ({ vm }) => vm.duplicateCostume(1),
    list: 'abb2cd',
    selected: 3,
    told: [index(2)],
  },
  {
    case: 'a click on the selected tile, when a program has put on another costume',
    // The list stays the same, so the selection remains at 1 while 3 is worn. Selecting 1 again
    // changes nothing, and handleSelectCostume has to report the click itself.
    act({ vm, tile }) {
      vm.editingTarget!.setCostume(3)
      tile('b').click()
    },
    list: 'abcd',
    selected: 2,
    told: [index(1)],
  },
  {
    case: 'a deletion, when a program has put on another costume',
    // d is worn at 3 and slides to 2 when a goes. The count falls from 4 to 3, so the selection
    // leaves b and follows to d.
    act({ vm }) {
      vm.editingTarget!.saveState()
      vm.editingTarget!.setCostume(3)
      vm.deleteCostume(0)
    },
    list: 'bcd',
    selected: 3,
    told: [['updateGui', { costumeIndex: 2 }]],
  },
  { case: 'a deletion', act: ({ press }) => press('删除'), list: 'acd', selected: 2, told: [] },
])('after $case', async ({ costumes, act: run, list, selected, told }) => {
  const tab = await openTab(costumes)
  await act(async () => void (await run(tab)))
  await tab.later()
  expect([tab.names().join(''), tab.selected() + 1]).toEqual([list, selected])
  // An index in the store is used up, also in the case that puts 2 there; otherwise it could
  // select again later.
  expect(tab.store.getState().scratchGui.selectIndex.costumeIndex).toBe(-1)
  const events = vi.mocked(captureEvent).mock.calls.map(([, , { eventType, data }]) => [eventType, data])
  expect(events).toEqual(told)
})

test('a hidden list is left alone, and up to date at once when it is shown', async () => {
  const { vm, store, later, names, selected } = await openTab()
  const go = (tab: number) => act(async () => void store.dispatch(activateTab(tab)))
  await go(BLOCKS_TAB_INDEX)
  await act(async () => vm.setEditingTarget('cat'))
  await later()
  expect(names().join('')).toBe('abcd')
  // No later() follows: the list must be right with the switch itself, before any timer has run.
  await go(COSTUMES_TAB_INDEX)
  expect([names().join(''), selected()]).toEqual(['sitrun', 0])
})

test('the last costume can be deleted and restored; a refused deletion forgets nothing', async () => {
  const { vm, store, later, press, names, selected } = await openTab(['a', 'b'])
  await press('删除')
  await later()
  expect([names(), selected()]).toEqual([['a'], 0])
  // With one costume left, CostumeTab passes no onDeleteClick, and the button is gone.
  expect(document.querySelector('[aria-label=删除]')).toBeNull()
  await act(async () => store.getState().scratchGui.restoreDeletion.restoreFun!())
  await later()
  expect([names(), selected()]).toEqual([['a', 'b'], 0])

  const kept = vi.fn()
  store.dispatch(setRestore({ restoreFun: kept, deletedItem: 'Sprite' }))
  // A deletion that answers no restore function counts as refused, so the sprite deleted earlier
  // must stay restorable.
  vm.deleteCostume = () => undefined
  await press('删除')
  expect(store.getState().scratchGui.restoreDeletion).toEqual({ restoreFun: kept, deletedItem: 'Sprite' })
})

test.for([
  ['a sprite', 'bird', false, ['拍照', '上传造型', '空白画布', '从素材库选造型', '添加造型'], '造型1'],
  ['the stage', 'stage', false, ['拍照', '上传背景', '空白画布', '从素材库选背景', '添加背景'], '背景1'],
  ['a sprite on a tablet', 'bird', true, ['空白画布', '从素材库选造型', '添加造型'], '造型1'],
] as const)('what can be added to %s', async ([, target, isIpad, entries, blank]) => {
  // Set before the tab is mounted, since the entries are chosen while rendering.
  Object.assign(device, { isIpad })
  const { vm, box, later, press } = await openTab()
  await act(async () => vm.setEditingTarget(target))
  await later()
  // The main button comes last in the menu, although useAddButtons answers it first.
  const labels = [...box.querySelectorAll('[class*=menu] button')].map(({ ariaLabel }) => ariaLabel)
  expect(labels).toEqual(entries)
  await press('空白画布')
  expect(lastCostume(vm)).toBe(blank)
})

const lastCostume = ({ editingTarget }: VirtualMachine) => editingTarget!.getCostumes().at(-1)!.name
