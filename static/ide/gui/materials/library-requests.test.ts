// @vitest-environment jsdom

import { beforeEach, expect, test, vi } from 'vitest'
import { idePage } from '../page'
import type { IdeApi } from '../server/ide-api'
import { type Category, findList, setLibrary, type Tag } from '../store/library'
import { startLocales } from '../store/locales'
import { slices } from '../store/slices'
import { createIdeStore } from '../store/store'
import { setToken } from '../store/token'
import {
  deleteItem,
  fetchData,
  fetchUserData,
  type LibraryThunk,
  searchData,
  uploadToOSS,
} from './library-requests'

// The page has no pictures: every one is of this size unless it is empty.
vi.mock('#ide/vm/picture', () => ({
  // The odd width makes a halved centre of 50.5, so rounding anywhere on the way would show in the
  // upload test.
  decodePicture: async () => ({ naturalWidth: 101, naturalHeight: 60 }),
}))
vi.mock('../assets/shrink-picture', () => ({
  // Empty bytes stand for a picture that cannot be read. Other bytes come back unchanged, so the
  // uploads here need no real image data.
  shrinkPicture: async (bytes: Uint8Array) => {
    if (!bytes.length) throw new Error('Image load failed')
    return bytes
  },
}))

/**
 * The materials may be absent, because one of the cases below answers with a total alone.
 */
type Ask = (query: object) => Promise<{ materials?: unknown[]; total: number }>

const getMaterials = vi.fn<Ask>()
const materialsUser = vi.fn<Ask>()
const deleteMaterial = vi.fn<IdeApi['deleteMaterial']>()
const uploadResources = vi.fn<IdeApi['uploadResources']>()
const uploadMaterialsBatch = vi.fn<IdeApi['uploadMaterialsBatch']>()
const customAlert = vi.fn()
beforeEach(() => {
  // A reset drops the answers set by the last test as well as its recorded calls, and with them
  // the alert's, which is then hung on the shared page object again.
  vi.resetAllMocks()
  Object.assign(idePage, { customAlert })
})

const animals: Tag = { id: 7, title: '动物' }

/**
 * Opens a store with three places to load into: the search, the student's own materials and a
 * sprite category with one tag. The mocks reach the thunks as their extra argument. The tag is
 * copied, so that no test loads data into the constant that the others use.
 */
function openLibrary() {
  const store = createIdeStore(slices, {
    locales: startLocales({ 'zh-cn': {} }, '', ''),
    api: {
      getMaterials,
      materialsUser,
      deleteMaterial,
      uploadResources,
      uploadMaterialsBatch,
    } as unknown as IdeApi,
  })
  const library: Category[] = [
    { title: '搜索', type: 'SEARCH', hide: true },
    { title: '我的素材', type: 'UPLOAD' },
    { title: '角色', type: 'SPRITE', list: [{ ...animals }] },
  ]
  store.dispatch(setLibrary(library))
  store.dispatch(setToken('secret'))
  // Looks the list up in the current state at each call, so that an expectation after a dispatch
  // does not rest on an earlier lookup.
  const list = (type: string, tag?: string) => findList(store.getState().scratchGui.library, type, tag)!
  return { store, list }
}

/** Materials with the numbers from one to another. */
const materials = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, index) => ({
    id: from + index,
    title: `${from + index}`,
    type: 'SPRITE',
    json: '{"objName":"猫"}',
  }))

// Each row names a thunk, the request that it should make, the query without its paging and the
// list that it should fill. One thunk object is dispatched again and again, which works because
// the page is worked out when it runs, not when it is made.
test.for<[string, LibraryThunk, ask: typeof getMaterials, query: object, list: [string, string?]]>([
  [
    'a tag',
    fetchData('SPRITE', animals),
    getMaterials,
    { category_id: 7, type: 'SPRITE' },
    ['SPRITE', '动物'],
  ],
  ['own ones', fetchUserData('SPRITE'), materialsUser, { token: 'secret', type: 'SPRITE' }, ['UPLOAD']],
  ['a search', searchData('AUDIO', '树'), getMaterials, { tags: ['树'], type: 'AUDIO' }, ['SEARCH']],
  [
    'a search of several kinds',
    searchData(['SPRITE', 'BACKGROUND'], '树'),
    getMaterials,
    { tags: ['树'], types: ['SPRITE', 'BACKGROUND'] },
    ['SEARCH'],
  ],
])('%s comes page by page until everything is there', async ([, next, ask, query, place]) => {
  const { store, list } = openLibrary()
  // Serves 250 materials by number: page 1 gives 1 to 100, page 2 gives 101 to 200, and page 3
  // starts at 201 and is cut off at 250.
  ask.mockImplementation(async asked => {
    const { page } = asked as { page: number }
    return { materials: materials(page * 100 - 99, Math.min(page * 100, 250)), total: 250 }
  })
  // The fourth round finds the list finished, so the count stays at 250.
  for (const held of [100, 200, 250, 250]) {
    // Whoever scrolls on while a page is on its way asks nothing.
    await Promise.all([store.dispatch(next), store.dispatch(next)])
    expect(list(...place).data).toHaveLength(held)
  }
  // Eight dispatches have led to just three requests, one for each page and in order.
  expect(ask.mock.calls).toEqual([1, 2, 3].map(page => [{ ...query, page, per: 100 }]))
  expect(list(...place)).toMatchObject({ finished: true, fetching: false, page: 3 })
  // The JSON was sent as text and must have been parsed on its way into the list.
  expect(list(...place).data!.at(-1)).toMatchObject({ title: '250', json: { objName: '猫' } })
})

// The last number of a row, less one, is how many requests a further attempt makes: none once the
// list has ended, one after a failure.
test.for([
  ['a reply without materials ends the list', { total: 300 }, { page: 0, total: 0, finished: true }, 1],
  ['so does an empty page', { materials: [], total: 300 }, { finished: true }, 1],
  ['after a failure the same page can be asked for', undefined, { failed: true, page: 1 }, 2],
] as const)('%s, and keeps what is there', async ([, reply, expected, asked]) => {
  const { store, list } = openLibrary()
  getMaterials.mockResolvedValueOnce({ materials: materials(1, 100), total: 300 })
  await store.dispatch(fetchData('SPRITE', animals))
  // A row without a reply makes the request fail. The empty array is made afresh because the one
  // in the table is readonly.
  if (reply)
    getMaterials.mockResolvedValueOnce({ ...reply, materials: 'materials' in reply ? [] : undefined })
  else getMaterials.mockRejectedValueOnce(new Error('offline'))
  await store.dispatch(fetchData('SPRITE', animals))
  expect(list('SPRITE', '动物')).toMatchObject(expected)
  expect(list('SPRITE', '动物').data).toHaveLength(100)
  // Forgets the two requests made so far, so that the count below covers the last attempt alone.
  getMaterials.mockClear().mockResolvedValue({ materials: [], total: 100 })
  await store.dispatch(fetchData('SPRITE', animals))
  expect(getMaterials).toHaveBeenCalledTimes(asked - 1)
})

test('after a deletion the next page leaves none out', async () => {
  const { store, list } = openLibrary()
  const own = materials(1, 250)
  // Pages are cut from the live array, so a deletion moves all later materials forward. With two
  // of the first hundred gone, page 2 would begin at number 103, and 101 and 102 would be missed
  // by simply asking for it.
  materialsUser.mockImplementation(async asked => {
    const { page } = asked as { page: number }
    return { materials: own.slice(page * 100 - 100, page * 100), total: own.length }
  })
  // Removes the material in place, so that the same array is both what the service holds and what
  // the list is compared with at the end.
  deleteMaterial.mockImplementation(
    async ({ id }) =>
      void own.splice(
        own.findIndex(item => item.id === id),
        1,
      ),
  )
  const next = () => store.dispatch(fetchUserData('SPRITE'))
  await next()
  for (const index of [5, 50]) await store.dispatch(deleteItem(list('UPLOAD').data![index]!))
  // Goes by the list's own word, since the number of requests needed after a deletion is not what
  // is tested.
  while (!list('UPLOAD').finished) await next()
  expect(list('UPLOAD').data!.map(({ id }) => id)).toEqual(own.map(({ id }) => id))
})

test('only a material that cannot be read is left out', async () => {
  const { store, list } = openLibrary()
  const broken = { id: 3, title: '坏', type: 'SPRITE', json: '{"objName' }
  getMaterials.mockResolvedValue({ materials: [...materials(1, 2), broken], total: 3 })
  await store.dispatch(fetchData('SPRITE', animals))
  const { data, finished } = list('SPRITE', '动物')
  // The broken material is still in the data, marked as hidden, and so counts towards the total of
  // 3.
  expect(data!.filter(({ hide }) => !hide).map(({ title }) => title)).toEqual(['1', '2'])
  expect(finished).toBe(true)
})

test('the late answer to an older search, or to a library that was closed, is dropped', async () => {
  const { store, list } = openLibrary()
  // Holds back every answer, in the order of the requests: 0 and 1 are the two searches, 2 is the
  // tag.
  const answers: ((reply: { materials: unknown[]; total: number }) => void)[] = []
  getMaterials.mockImplementation(() => new Promise(done => answers.push(done)))
  // Page 1 is asked for outright, so the second search goes out although the first is still on its
  // way.
  const searches = ['猫', '狗'].map(word => store.dispatch(searchData('SPRITE', word, 1)))
  expect(list('SEARCH')).toMatchObject({ data: [], fetching: true })
  // The newer search is answered first, with five materials. The four of the older one must then
  // not replace them.
  answers[1]!({ materials: materials(1, 5), total: 5 })
  answers[0]!({ materials: materials(6, 9), total: 4 })
  await Promise.all(searches)
  expect(list('SEARCH').data).toHaveLength(5)

  const late = store.dispatch(fetchData('SPRITE', animals))
  // The new library has the same category and tag but another list object, so finding a list by
  // its name is not enough to accept the answer.
  store.dispatch(setLibrary([{ title: '角色', type: 'SPRITE', list: [{ ...animals }] }]))
  answers[2]!({ materials: materials(1, 5), total: 5 })
  await late
  expect(list('SPRITE', '动物').data).toBeUndefined()
})

// The service may answer with a bare file name or a whole address with a query, and b.png must be
// stored either way. The centre of 101 by 60 is 50.5 and 30.
test.for([
  [
    'SPRITE',
    'b.png',
    {
      title: 'my',
      type: 'SPRITE',
      cover_url: 'b.png',
      json: expect.stringContaining('"rotationCenterX":50.5,"rotationCenterY":30'),
    },
  ],
  [
    'CHARACTER',
    'http://assets.test/assets/b.png?v=2',
    { title: 'my', type: 'CHARACTER', cover_url: 'b.png', material_url: 'b.png', json: '[101,60,1]' },
  ],
] as const)('a picture is kept as an own %s and shown', async ([type, address, record]) => {
  const { store, list } = openLibrary()
  uploadResources.mockResolvedValue({ access_urls: [address] })
  materialsUser.mockResolvedValue({ materials: materials(1, 1), total: 1 })
  // The expected title, my, shows that the name is cut at its first dot, not its last.
  await store.dispatch(uploadToOSS(new File(['cat'], 'my.cat.png', { type: 'image/png' }), type))
  expect(uploadMaterialsBatch).toHaveBeenCalledWith({ token: 'secret', materials: [record] })
  // The upload selects the student's own list and loads its first page, which is why that request
  // has an answer here too.
  expect(list('UPLOAD')).toMatchObject({ active: true, total: 1 })
})

test('a picture that the service refuses is told; what is no picture is never sent', async () => {
  const { store } = openLibrary()
  uploadResources.mockRejectedValue(new Error('offline'))
  const upload = (content: string, type: string) =>
    store.dispatch(uploadToOSS(new File([content], 'a.png', { type }), 'SPRITE'))
  // The first file fails while it is being shrunk, the second already by its type. Both reject, so
  // the caller learns of it.
  await expect(upload('', 'image/png')).rejects.toThrow('Image load failed')
  await expect(upload('cat', 'text/plain')).rejects.toThrow()
  expect(uploadResources).not.toHaveBeenCalled()
  // This one fails only at the service. The thunk then resolves and leaves the telling to the
  // alert.
  await upload('cat', 'image/png')
  expect(customAlert).toHaveBeenCalledWith('上传失败，请重试')
})
