// @vitest-environment jsdom
import { act } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { AudioEngine } from '#ide/vm/sound'
import { addTarget, smallProject } from '#ide/vm/test-kit/stage-and-sprite'
import { captureEvent } from '../mirror/capture'
import { activateTab, SOUNDS_TAB_INDEX } from '../store/editor-tab'
import { openSoundLibrary } from '../store/modals'
import { setSoundIndex } from '../store/select-index'
import { mount } from '../test-kit/mount'
import { layTilesInARow, tileRow } from '../test-kit/tile-row'
import { SoundTab } from './SoundTab'

vi.mock('../mirror/capture')
vi.mock('./LazySoundLibrary', () => ({ LazySoundLibrary: () => null }))
/**
 * Hoisted, since vi.mock runs before ordinary constants exist. It is one mutable object, so a test
 * can turn the device into a tablet before it mounts the tab.
 */
const device = vi.hoisted(() => ({ isIpad: false, iPadApp: false, isPad: () => false }))
vi.mock('../kit/device', () => device)

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  layTilesInARow(6)
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.mocked(captureEvent).mockClear()
  // The device object is shared by the tests, so a tablet must not leak into the next one.
  Object.assign(device, { iPadApp: false })
})

/** The sprite bird with sounds a, b …, of which one is selected, beside the cat with a sound of its own. */
async function openTab(names = 'abcde', start = 0) {
  const { vm, cat } = smallProject()
  // Without a player in the bank no sound has a buffer, which the test of the damaged file relies
  // on.
  const bank = { stop: vi.fn(), playSound: vi.fn(), getSoundPlayer() {} }
  vm.runtime.audioEngine = { createBank: () => bank } as unknown as AudioEngine
  vm.editingTarget = addTarget(vm, 'bird', ['sit'])
  // 470 samples at a rate of 200 last 2.35 seconds; the playback tests count on this length.
  const record = (name: string) => ({ name, soundId: `id ${name}`, sampleCount: 470, rate: 200 })
  vm.editingTarget.sprite.sounds = [...names].map(record)
  cat.sprite.sounds = [record('miaow')]
  const tab = await mount(<SoundTab />, vm)
  await act(async () => tab.store.dispatch(activateTab(SOUNDS_TAB_INDEX)))
  // Timers advance inside act, so that the state changes they cause are rendered before a test
  // looks.
  const later = (ms = 100) => act(async () => void (await vi.advanceTimersByTimeAsync(ms)))
  await later()
  const row = tileRow(tab)
  // The first tile is selected from the start and needs no click.
  if (start) await act(async () => row.tile(names[start]!).click())
  // Forgets what mounting and the first click told, so that a case sees its own events alone.
  vi.mocked(captureEvent).mockClear()
  const press = (name: string, title: string) =>
    act(async () => row.tile(name).parentElement!.querySelector<HTMLElement>(`[title="${title}"]`)!.click())
  return { ...tab, ...row, vm, bank, later, press }
}

type Tab = Awaited<ReturnType<typeof openTab>>
const remove = async ({ box }: Tab) =>
  act(async () => box.querySelector<HTMLElement>('[aria-label=删除]')!.click())
/**
 * The event expected when the selection has moved to another place.
 */
const index = (soundIndex: number, targetId = 'bird') => ['updateSoundIndex', { targetId, soundIndex }]
const moved = (index: number, newIndex: number) => ['reorderSound', { targetId: 'bird', index, newIndex }]

// Each case acts on a fresh tab, then compares the order of the tiles, the selected place and the
// events told, in their order. Deleting the only sound tells nothing, since the selection stays at
// 0 although no tile is left to show it.
test.for<{
  case: string
  sounds?: string
  start?: number
  act(tab: Tab): unknown
  list: string
  selected: number
  told: unknown[]
}>([
  { case: 'a click', act: ({ tile }) => tile('d').click(), list: 'abcde', selected: 3, told: [index(3)] },
  {
    case: 'deleting the selected second',
    start: 1,
    act: remove,
    list: 'acde',
    selected: 0,
    told: [index(0)],
  },
  { case: 'deleting the selected last', start: 4, act: remove, list: 'abcd', selected: 3, told: [index(3)] },
  { case: 'deleting the only one', sounds: 'a', act: remove, list: '', selected: -1, told: [] },
  {
    case: 'a deletion before the selected last, by a host',
    sounds: 'abc',
    start: 2,
    // Goes past the tab's own delete handler, so only the limit in useSoundSelection can move the
    // selection: from 2 to the new last place, 1.
    act: ({ vm }) => vm.deleteSound(0),
    list: 'bc',
    selected: 1,
    told: [index(1)],
  },
  {
    case: 'the selected tile pulled to the third place',
    // The selection follows the sound, not the place: a moves from 0 to 2, and the reordering is
    // told before the new index.
    act: ({ drag }) => drag('a', 2),
    list: 'bcade',
    selected: 2,
    told: [moved(0, 2), index(2)],
  },
  {
    case: 'another tile pulled past it',
    start: 2,
    // The selected c is not dragged, yet e landing before it shifts it from 2 to 3.
    act: ({ drag }) => drag('e', 0),
    list: 'eabcd',
    selected: 3,
    told: [moved(4, 0), index(3)],
  },
  {
    case: 'a watched selection',
    // A place set in the store is a request to the tab, as it comes from a mirrored IDE.
    act: ({ store }) => store.dispatch(setSoundIndex(4)),
    list: 'abcde',
    selected: 4,
    told: [index(4)],
  },
  {
    case: 'another sprite and a watched selection there',
    start: 3,
    // The selection was at 3, but another target starts at its first sound.
    act: ({ vm }) => vm.setEditingTarget('cat'),
    list: 'miaow',
    selected: 0,
    told: [index(0, 'cat')],
  },
])('after $case', async ({ sounds, start, act: run, list, selected, told }) => {
  const tab = await openTab(sounds, start)
  await act(async () => void (await run(tab)))
  await tab.later()
  expect([tab.names().join(''), tab.selected()]).toEqual([list, selected])
  // No request may be left in the store, or it could be carried out again later.
  expect(tab.store.getState().scratchGui.selectIndex.soundIndex).toBe(-1)
  const events = vi.mocked(captureEvent).mock.calls.map(([, , { eventType, data }]) => [eventType, data])
  expect(events).toEqual(told)
})

test('a copy is selected', async () => {
  const { vm, tile, later, selected } = await openTab('abc', 1)
  // Stands in for the real copying and puts a new record right behind the first. It has to be a
  // new object, since sounds are found by identity.
  vm.duplicateSound = async at => {
    vm.editingTarget!.addSound({ ...vm.editingTarget!.getSounds()[at]! }, at + 1)
  }
  await act(async () => {
    // React listens at the root, so the event has to bubble up to it.
    tile('b').dispatchEvent(new MouseEvent('contextmenu', { bubbles: true }))
  })
  // Searched in the whole document, because the menu need not lie within the tab's box.
  const copy = [...document.querySelectorAll('button')].find(entry => entry.textContent === '复制')!
  await act(async () => copy.click())
  await later()
  // The copied b is at 1, so its copy is at 2.
  expect(selected()).toBe(2)
})

/** What ends the sound that the student listens to. */
test.for<[string, (tab: Tab) => unknown]>([
  ['a second press', ({ press }) => press('b', '停止')],
  ['its end', ({ later }) => later(2350)],
  ['a program', ({ vm }) => vm.emit('PROJECT_RUN_START')],
  ['the library', ({ store }) => store.dispatch(openSoundLibrary())],
  ['another sprite', ({ vm }) => vm.setEditingTarget('cat')],
])('%s stops the sound', async ([, end]) => {
  const tab = await openTab()
  // Blocks may have left the sprite silent.
  Object.assign(tab.vm.editingTarget!, { volume: 0, soundEffects: { pitch: 100, pan: 100 } })
  // The library's tiles play a sound at full volume and without effects, whatever blocks have set
  // on the sprite.
  const asItIs = { volume: 100, soundEffects: { pitch: 0, pan: 0 } }
  await tab.press('b', '播放')
  // The sound is still playing after 2000 of its 2350 milliseconds. The 100 that follow the ending
  // action do not reach its end either, so a stop must come from that action.
  await tab.later(2000)
  expect([tab.bank.playSound.mock.calls, tab.bank.stop.mock.calls]).toEqual([[[asItIs, 'id b']], []])
  await act(async () => void (await end(tab)))
  await tab.later()
  // Stopping has to name the same settings and id that the playing was started with.
  expect(tab.bank.stop).toHaveBeenCalledWith(asItIs, 'id b')
})

test('a sound without its file is told, not edited', async () => {
  const { session, store, press } = await openTab()
  // The bank has no player for c, so the handler finds no buffer and shows the alert before it
  // would open the editor.
  await press('c', '编辑')
  expect(session.layers.get().alert?.message).toBe('音频文件异常，请更换音频文件')
  expect(store.getState().scratchGui.modals.soundEditor).toBe(false)
})

test('a tablet has the library alone', async () => {
  // Has to come before the tab is mounted, as the buttons are chosen while rendering.
  Object.assign(device, { iPadApp: true })
  const { box, store } = await openTab()
  const buttons = [...box.querySelectorAll<HTMLElement>('[class*=menu] button')]
  expect(buttons.map(({ ariaLabel }) => ariaLabel)).toEqual(['从素材库选声音'])
  await act(async () => buttons[0]!.click())
  expect(store.getState().scratchGui.modals.soundLibrary).toBe(true)
})
