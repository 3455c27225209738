/*
 * Drives `followAddress` with a fake VM and session but real layers and a real `createOpenWork`.
 * `openAt` sets the address, makes chosen ids fail either when fetched or when loaded, and
 * collects what was opened and what the host was told. Opening goes on after `followAddress`
 * returns, so the tests wait on the layers or on the collected lists. Each test ends with `stop`,
 * since the event target is shared and a listener left on it would answer the next test's address
 * changes.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { followAddress } from './first-project'
import { Layers } from './layers'
import { createOpenWork } from './open-work'
import type { IdeSession } from './session'
import { takeRecord } from './work-record'

const page = vi.hoisted(() => ({
  idePage: { projectInfo: { projectId: '' } },
  hostPage: {} as { location: URL },
}))
vi.mock('../page', () => page)
vi.mock('./work-record', () => ({ takeRecord: vi.fn() }))

const window = new EventTarget()
beforeEach(() => {
  vi.stubGlobal('addEventListener', window.addEventListener.bind(window))
  vi.stubGlobal('removeEventListener', window.removeEventListener.bind(window))
  for (const name of ['log', 'warn'] as const) vi.spyOn(console, name).mockReturnValue()
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  // The mock is made once for the whole module, and a test reads its first call, so earlier calls
  // must go.
  vi.mocked(takeRecord).mockClear()
})

/** Opens the page at an address whose query also names work 5, unless told otherwise. `broken` project files cannot be read. */
function openAt(
  hash: string,
  { missing = [] as unknown[], broken = [] as unknown[], reportsResult = true, query = 'project_id=5' } = {},
) {
  // The text is appended as it stands: `&projectId=a` extends the query, while `#&projectId=b`
  // becomes a real hash. Each call replaces the whole address, so an earlier `projectId` does not
  // linger.
  const go = (hash: string) => vi.stubGlobal('location', new URL(`http://ide/?${query}${hash}`))
  go(hash)
  page.hostPage.location = location as unknown as URL
  const opened: unknown[] = []
  // The id itself serves as the project's content, so `loadProject` can tell which one it was
  // given.
  const load = async (_type: string, id: unknown) => {
    if (missing.includes(id)) throw new Error(`${id} is missing`)
    return { data: id }
  }
  const loadProject = async (id: unknown) => {
    if (broken.includes(id)) throw new Error(`${id} is broken`)
    // Noted with the work id that the page holds at that moment, which shows that the id is set
    // before the VM loads. A broken project throws earlier and leaves no entry.
    opened.push([id, page.idePage.projectInfo.projectId])
  }
  const vm = {
    runtime: { storage: { load }, getProjectName() {} },
    loadProject,
    setCompatibilityMode() {},
    refreshVM() {},
  }
  const layers = new Layers()
  const openWork = createOpenWork({ dispatch: vi.fn() })
  const results: unknown[] = []
  const stop = followAddress({
    vm,
    layers,
    openWork,
    handleLoading: layers.handleLoading,
    report: ({ code, message }: { code: number; message: string }) => void results.push([code, message]),
    endpoints: {},
    product: { reportsResult },
  } as unknown as IdeSession)
  // The address must change before the event, because the handler reads it from `location`.
  const goTo = (hash: string) => {
    go(hash)
    window.dispatchEvent(new Event('hashchange'))
  }
  return { layers, opened, results, goTo, stop }
}

const ready = [0, 'ide is ready']

test.for([
  ['the project of the work', '&projectId=a', {}, [['a', '5']], [ready]],
  ['no project: the default one is no work', '', {}, [[0, '']], [ready]],
  ['a damaged project', '&projectId=a', { broken: ['a'] }, [[0, '']], [[1, 'a is broken'], ready]],
  [
    'a project that cannot be fetched',
    '&projectId=a',
    { missing: ['a'] },
    [[0, '']],
    [[1, 'a is missing'], ready],
  ],
  [
    'a damaged project, and the host hears only of the one that opens',
    '&projectId=a',
    { broken: ['a'], reportsResult: false },
    [[0, '']],
    [ready],
  ],
] as const)('the address names %s', async ([, hash, failures, opened, results]) => {
  // The layer is already asked to show before `openAt` returns, so the wait below cannot pass too
  // early.
  const start = openAt(hash, failures as object)
  // What cannot be fetched is asked for again.
  await vi.waitFor(() => expect(start.layers.get().loading).toBe(false), 5000)
  // Hiding the layer and the last report happen without a pause between them, so the results are
  // complete here.
  expect(start).toMatchObject({ opened, results })
  const told = Object.keys(failures).length ? '项目加载失败，将重新加载默认项目。' : undefined
  expect(start.layers.get().alert?.message).toBe(told)
  start.stop()
})

test.for([
  ['the work', 'project_id=5&copy_of=7', [], '5'],
  ['what it was copied from, and a save makes a new work', 'project_id=&copy_of=7', [], '7'],
  ['nothing, when the default project has taken its place', 'project_id=&copy_of=7', ['a'], undefined],
] as const)('a project takes its name and texts from %s', async ([, query, broken, named]) => {
  const start = openAt('&projectId=a', { query, broken: [...broken] })
  await vi.waitFor(() => expect(start.layers.get().loading).toBe(false))
  // Undefined when `takeRecord` was not called at all, as after the fall back to the default
  // project.
  expect(vi.mocked(takeRecord).mock.calls[0]?.[1]).toBe(named)
  expect(page.idePage.projectInfo.projectId).toBe(named === '5' ? '5' : '')
  start.stop()
})

// The number 0 is the default project's id, so both attempts fail. The wait is on the results,
// since the layer never hides.
test('without any project the layer stays and says so', async () => {
  const { layers, results, stop } = openAt('&projectId=a', { broken: ['a', 0] })
  await vi.waitFor(() =>
    expect(results).toEqual([
      [1, 'a is broken'],
      [1, '0 is broken'],
    ]),
  )
  expect(layers.get()).toMatchObject({ loading: true, loadingMsg: '项目加载失败，请重试。' })
  stop()
})

test('the address names another project later: it is no work, and a failure is told', async () => {
  const { layers, opened, results, goTo, stop } = openAt('&projectId=a', { broken: ['c'] })
  // Comes while the first project is still opening; the change queues behind it, so `a` is opened
  // before `b`.
  goTo('#&projectId=b')
  await vi.waitFor(() =>
    expect(opened).toEqual([
      ['a', '5'],
      ['b', ''],
    ]),
  )
  goTo('#&projectId=c')
  await vi.waitFor(() =>
    expect(layers.get()).toMatchObject({ loading: false, alert: { message: '项目加载失败，请重试。' } }),
  )
  // Neither the opening of `b` nor the failure of `c` adds a report: only the first project's
  // outcome reaches the host.
  expect(results).toEqual([ready])
  stop()
})
