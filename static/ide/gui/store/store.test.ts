/*
 * Runs the real slices in a real store and checks what only shows when they work together:
 * throttled actions, records shared with the VM, reducers added later and the paged list of works.
 * Each test creates a store of its own, while the service is replaced by one mock function. Timers
 * are fake, so held actions come out only when a test advances the clock. The last test checks the
 * choice of language without a store.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { TargetInfo } from '#ide/vm/drawable-target'
import type { IdeApi, WorkEntry } from '../server/ide-api'
import { updateBlockDrag } from './block-drag'
import { startLocales } from './locales'
import { slices } from './slices'
import { setStageGrid } from './stage-grid'
import { createIdeStore } from './store'
import { updateTargets } from './targets'
import { getProjects } from './works-center'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * Shared by the tests below, so an answer set with `mockImplementation` stands until it is
 * replaced; the `Once` variants go before it.
 */
const getUserProjects = vi.fn<IdeApi['getUserProjects']>()
const createStore = () =>
  createIdeStore(slices, {
    locales: startLocales({ 'zh-cn': {} }, '', ''),
    api: { getUserProjects } as unknown as IdeApi,
  })

test('of a burst the first and the last get through, for each type by itself', () => {
  const store = createStore()
  const seen: unknown[] = []
  store.subscribe(() => {
    const { targets, blockDrag } = store.getState().scratchGui
    seen.push([targets.editingTarget, blockDrag])
  })
  // `a` passes at once, while `b` and `c` fall into the waiting time. The block drag right after
  // them isn't held up, because each action type is throttled separately.
  for (const id of ['a', 'b', 'c']) store.dispatch(updateTargets([], id))
  store.dispatch(updateBlockDrag(true))
  expect(seen).toEqual([
    ['a', false],
    ['a', true],
  ])
  // When the 30 milliseconds are over, the last held action arrives and `b` is never seen.
  vi.advanceTimersByTime(30)
  expect(seen.at(-1)).toEqual(['c', true])
  vi.advanceTimersByTime(300)
  // Two immediate changes and one late one make three; nothing is sent again afterwards.
  expect(seen).toHaveLength(3)
})

test('records that the VM goes on changing stay as they are', () => {
  const store = createStore()
  const sprite = { id: 's', name: '可乐', isStage: false, blocks: { a: { x: 1 } } }
  store.dispatch(updateTargets([{ id: 'stage', isStage: true }, sprite] as unknown as TargetInfo[], 's'))
  // The record in the state is a shallow copy, so its `blocks` is the same object as the sprite's
  // and shows the new value.
  sprite.blocks.a.x = 2
  const { sprites, stage } = store.getState().scratchGui.targets
  // The sprite is second in the list but has order 0, since the stage is taken out before
  // counting.
  expect(sprites.s).toMatchObject({ order: 0, blocks: { a: { x: 2 } } })
  expect(stage.id).toBe('stage')
})

// Types outside 1 and 2, and a missing one, end up as 0.
test.for([
  [1, 1],
  [2, 2],
  [3, 0],
  [-1, 0],
  [undefined, 0],
])('grid %s is grid %d', ([wanted, type]) => {
  const store = createStore()
  store.dispatch(setStageGrid(wanted))
  expect(store.getState().scratchGui.stageGrid.gridType).toBe(type)
})

test('a later part adds its state beside the others', () => {
  const store = createStore()
  store.dispatch(setStageGrid(2))
  // The root reducer is rebuilt here, yet the grid type set before must survive, as the store
  // keeps its state when the reducer is replaced.
  store.injectReducer('scratchPaint', () => 'brush')
  expect(store.getState()).toMatchObject({
    scratchPaint: 'brush',
    scratchGui: { stageGrid: { gridType: 2 } },
  })
})

test('the student’s works come page by page', async () => {
  const store = createStore()
  const lib = () => store.getState().scratchGui.projectsLib
  // Page 1 holds two works, page 2 one and page 3 none, which adds up to the total of 3.
  const pages = [2, 1, 0].map(count => Array<WorkEntry>(count).fill({ id: count } as WorkEntry))
  getUserProjects.mockImplementation(async ({ page }) => ({ projects: pages[page - 1], total: 3 }))

  // On a fresh store a call without the second argument asks for nothing; with `true` it loads
  // page 1.
  await store.dispatch(getProjects('T'))
  expect(getUserProjects).not.toHaveBeenCalled()
  await store.dispatch(getProjects('T', true))
  expect(getUserProjects).toHaveBeenCalledWith({ per: 12, page: 1, token: 'T' })
  // Not awaited on purpose: the next call comes while this request is under way and must not start
  // another.
  const next = store.dispatch(getProjects('T'))
  await store.dispatch(getProjects('T'))
  await next
  await store.dispatch(getProjects('T'))
  // One request for each of the two pages. The last call adds none, since all 3 works are there.
  expect(getUserProjects).toHaveBeenCalledTimes(2)
  expect(lib()).toMatchObject({
    page: 2,
    total: 3,
    fetching: false,
    projects: [{ id: 2 }, { id: 2 }, { id: 1 }],
  })

  // After a failed request the page number stays and `fetching` is false again, so a later call
  // isn't blocked.
  getUserProjects.mockRejectedValueOnce(new Error('offline'))
  await store.dispatch(getProjects('T', true))
  expect(lib()).toMatchObject({ page: 2, fetching: false })
})

test('works that come after those of a newer request are left out', async () => {
  const store = createStore()
  // Holds the resolver of the first request, so that the test can answer it after the second has
  // finished.
  let answer!: (reply: { projects: WorkEntry[]; total: number }) => void
  getUserProjects.mockReturnValueOnce(new Promise(done => (answer = done)))
  const first = store.dispatch(getProjects('FIRST', true))
  getUserProjects.mockResolvedValueOnce({ projects: [{ id: 2 } as WorkEntry], total: 1 })
  await store.dispatch(getProjects('SECOND', true))
  answer({ projects: [{ id: 1 } as WorkEntry], total: 1 })
  await first
  expect(store.getState().scratchGui.projectsLib.projects).toEqual([{ id: 2 }])
})

// A known language in the query wins, whatever its case, and an unknown or empty one is passed
// over. `zh-TW` falls back to `zh` where only that is known, while `en-US` gets `zh-cn` even
// beside `en`.
test.for([
  [['zh-cn'], 'en-US', '', 'zh-cn'],
  [['zh-cn', 'en'], 'en-US', '', 'zh-cn'],
  [['zh-cn', 'zh-tw'], 'zh-TW', '', 'zh-tw'],
  [['zh-cn', 'zh'], 'zh-TW', '', 'zh'],
  [['zh-cn', 'ja'], 'zh-CN', '?lang=JA', 'ja'],
  [['zh-cn', 'ja'], 'ja', '?locale=en', 'ja'],
  [['zh-cn', 'ja'], 'fr', '?locale=', 'zh-cn'],
] as const)('of %s, a browser in %s with "%s" gets %s', ([known, language, query, locale]) => {
  const catalogue = Object.fromEntries(known.map(code => [code, { code }]))
  expect(startLocales(catalogue, language, query)).toMatchObject({ locale, messages: { code: locale } })
})
