/*
 * Runs the save functions down to a mocked storage client and checks the record that the service
 * would be told. The upload gets that record as a callback, so `sentRecord` has to call it to
 * build the body. `openProject` makes a session of the parts that a save touches; tests replace
 * single answers of it to play a refusal, a lost answer or a save from elsewhere. The storage
 * mocks, `arrived` and the session storage are shared by the tests, and `beforeEach` renews just
 * the address and `upload`.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { robotWorks } from '#ide_rovik/robot-works'
import type { StorageCredentials } from '#platform/storage/connect'
import { StorageError } from '#platform/storage/storage-error'
import type { UploadOptions } from '#platform/storage/upload-in-parts'
import { createOpenWork } from '../session/open-work'
import type { IdeSession } from '../session/session'
import {
  commitHomework,
  saveForPublish,
  saveProject,
  saveProjectToServer,
  saveToLibrary,
} from './save-records'
import { blockWorks } from './work-format'

/**
 * Hoisted, because the mock factories run before ordinary constants have a value.
 */
const page = vi.hoisted(() => ({
  idePage: { projectInfo: { projectId: '' } },
  hostPage: { location: { search: '', pathname: '/' }, history: { replaceState() {} } },
}))
vi.mock('../page', () => page)
const storage = vi.hoisted(() => ({ put: vi.fn(async () => {}), upload: vi.fn() }))
vi.mock('#platform/storage/connect', () => ({
  connect: () => storage,
  prepareStorage: () => {},
}))
vi.stubGlobal('location', { search: '' })
const kept = new Map<string, string>()
// `set` is bound since a Map method fails without its map. What is kept here outlives a single
// test.
vi.stubGlobal('sessionStorage', { getItem: (key: string) => kept.get(key), setItem: kept.set.bind(kept) })

const credentials = { dir: 'projects/', host: 'http://store', callback: 'http://service/saved' }

/** The service has the file. */
const arrived = vi.fn()

/**
 * An empty id stands for a work that was not saved yet.
 */
function openProject(id: string, name = '我的 ship', works = blockWorks) {
  const gui = { token: 'T', mode: { isHomeworkMode: false } }
  const store = { dispatch: vi.fn(), getState: () => ({ scratchGui: gui }) }
  const openWork = createOpenWork(store as unknown as IdeSession['store'])
  openWork.change(id)
  const vm = {
    runtime: { getProjectName: () => name },
    // Two steps, as the upload takes them: the picture is held at once, and fetched after storage
    // and file have settled.
    keepProjectCover: () => async () => new Blob(['cover']),
    finishPictures: async () => {},
    saveProjectSb3: vi.fn(async () => new Blob(['file'])),
    prepareSave: vi.fn(),
  }
  const api = {
    // Any other code, or no data, makes `openStorage` throw the whole answer.
    getOssSts: async () => ({ code: 0, data: credentials as StorageCredentials }),
    getProjectId: vi.fn(async () => ({ code: 1 }) as { code: number; data?: { project_id: number } }),
    // Without type and file address the stored work counts neither as handed in nor as saved
    // elsewhere, so a save keeps its id.
    getProjectInfo: async () => ({ project: { id } }),
  }
  const edits = { addHeld: async () => {}, saving: () => arrived }
  return { vm, api, store, openWork, edits, product: { works } } as unknown as IdeSession
}

beforeEach(() => {
  page.hostPage.location.search = ''
  // The reset also empties the list of calls, so that `lastCall` in `sentRecord` belongs to the
  // running test.
  storage.upload.mockReset().mockResolvedValue({ project: { id: 9 } })
})

async function sentRecord() {
  // After a second attempt this is the record of that one, not of the refused first.
  const { callback } = storage.upload.mock.lastCall![2] as UploadOptions
  const { body, ...receiver } = await callback()
  expect(receiver).toEqual({ url: credentials.callback, contentType: 'application/json' })
  return JSON.parse(body)
}

/**
 * The default name as `encode` sends it: three bytes for each Chinese character, and %20 for the
 * space.
 */
const name = '%E6%88%91%E7%9A%84%20ship'
const texts = { name: 'Bär', description: '', operation_guide: '按 A' }

// The number is `op_type`: 2 when the record has an id, 1 when that is null or empty. Fields that
// are undefined drop out of the JSON, so the homework handed in without a guide expects no
// `operation_guide`, while null and empty texts stay as they are.
test.for<[string, string, (session: IdeSession) => Promise<unknown>, 1 | 2, object]>([
  ['a copy', '5', saveToLibrary, 1, { id: null, relation_id: null, operation_guide: null }],
  ['a new work', '', s => saveProject(s), 1, { id: '', relation_id: null, operation_guide: null }],
  ['a saved work', '5', s => saveProject(s), 2, { id: '5', relation_id: null, operation_guide: null }],
  [
    'a homework draft',
    '5',
    s => saveProject(s, '42'),
    2,
    { id: '5', relation_id: '42', operation_guide: null, type: 'HOMEWORK' },
  ],
  [
    'a homework handed in',
    '',
    s => commitHomework(s, '42'),
    1,
    { id: '', relation_id: '42', type: 'HOMEWORK', status: 'SUBMITTED' },
  ],
  [
    'a work to publish',
    '5',
    s => saveForPublish(s, texts),
    2,
    { id: '5', relation_id: null, name: 'B%C3%A4r', description: '', operation_guide: '%E6%8C%89%20A' },
  ],
  [
    'a save of the host',
    '5',
    s => saveProjectToServer(s, { type: 'other', operation_guide: null }),
    1,
    { id: null, relation_id: null, description: '', operation_guide: '' },
  ],
  [
    'a save of the host without a type',
    '5',
    s => saveProjectToServer(s, {}),
    2,
    { id: '5', relation_id: null, operation_guide: null },
  ],
  [
    'class work',
    '5',
    s => saveProjectToServer(s, { type: 'COURSE_SUBMIT', relation_id: 3, description: 'a' }),
    1,
    { id: null, relation_id: 3, description: 'a', operation_guide: '', type: 'COURSE_SUBMIT' },
  ],
])('the record of %s', async ([, id, save, op_type, project]) => {
  await save(openProject(id))
  expect(await sentRecord()).toEqual({
    project: { name, type: 'NORMAL', status: 'DRAFT', ...project },
    token: 'T',
    op_type,
    cover_url: expect.stringMatching(/^http:\/\/store\/projects\/\d+\.png$/),
    scratch_url: expect.stringMatching(/^http:\/\/store\/projects\/\d+\.sb3$/),
  })

  // The robot's file has its own address field and ending, and no cover is sent: an undefined
  // `cover_url` drops out of the JSON.
  await save(openProject(id, undefined, robotWorks))
  expect(await sentRecord()).toEqual({
    project: { name, type: 'NORMAL', status: 'DRAFT', ...project },
    token: 'T',
    op_type,
    project_subordinate: 2,
    projects_url: expect.stringMatching(/^http:\/\/store\/projects\/\d+\.robot$/),
  })
})

// Only a number above 0 is sent: "x" parses to NaN, which is not above 0 either.
test.for([
  ['12', 12],
  ['0', undefined],
  ['x', undefined],
] as const)('the class "%s" of the address', async ([value, sent]) => {
  page.hostPage.location.search = `?offline_class_id=${value}`
  await saveProject(openProject(''))
  expect((await sentRecord()).project.offline_class_id).toBe(sent)
})

test('only class work is saved without notices; half an emoji in a name spoils no save', async () => {
  // `encodeURI` throws on a lone surrogate, so `encode` takes it out first and 船 remains.
  const session = openProject('', '船\ud83d')
  await saveProjectToServer(session, { type: 'COURSE_SUBMIT', noNeedRes: true })
  await saveProject(session)
  expect(session.vm.saveProjectSb3).toHaveBeenNthCalledWith(1, { notice: false, noNeedRes: true })
  expect(session.vm.saveProjectSb3).toHaveBeenNthCalledWith(2, { notice: true, noNeedRes: undefined })
  expect((await sentRecord()).project.name).toBe(encodeURI('船'))
})

/** A new work, for which the service gives an id. */
function newWork(works = blockWorks) {
  const session = openProject('', undefined, works)
  vi.mocked(session.api.getProjectId).mockResolvedValue({ code: 0, data: { project_id: 8 } })
  return session
}

test('a new work has its id before it is sent, and keeps it when the save fails', async () => {
  const session = newWork()
  // A plain error is no refusal, so the id 8 is not given up, and the second save sends it again
  // without asking for another.
  storage.upload.mockRejectedValueOnce(new Error('The answer was lost'))
  await expect(saveProject(session)).rejects.toThrow()
  await saveForPublish(session, texts)
  expect(session.api.getProjectId).toHaveBeenCalledOnce()
  expect(await sentRecord()).toMatchObject({ project: { id: '8' }, op_type: 2 })
})

/**
 * The work is opened with this address, which makes it a known one; the next is never made known
 * and so counts as another computer's.
 */
const ownFile = 'http://store/projects/17989600000001.sb3'
const othersFile = 'http://store/projects/17989600000002.sb3'
const submitted = { type: 'HOMEWORK', status: 'SUBMITTED' }

// A draft must not replace a homework that was handed in, whichever computer sent it: it becomes
// an ordinary new work. Handing in again may replace it, as the record is then no draft.
test.for<[string, (session: IdeSession) => Promise<unknown>, object, object]>([
  ['has it as it was', s => saveProject(s), { scratch_url: ownFile }, { id: '5', type: 'NORMAL' }],
  ['names its files itself', s => saveProject(s), { scratch_url: 'http://a/ship.sb3' }, { id: '5' }],
  ['has the save of another computer', s => saveProject(s), { scratch_url: othersFile }, { id: null }],
  [
    'has got the homework from another computer',
    s => saveProject(s, '42'),
    { scratch_url: othersFile, ...submitted },
    { id: null, type: 'NORMAL', relation_id: null },
  ],
  [
    'has got the homework from this one, whose answer was lost',
    s => saveProject(s, '42'),
    { scratch_url: ownFile, ...submitted },
    { id: null, type: 'NORMAL', relation_id: null },
  ],
  [
    'gets that homework once more',
    s => commitHomework(s, '42'),
    { scratch_url: ownFile, ...submitted },
    { id: '5', ...submitted },
  ],
])('the service %s when a work is saved', async ([, save, stored, project]) => {
  const session = openProject('')
  session.openWork.change('5', ownFile)
  vi.spyOn(session.api, 'getProjectInfo').mockResolvedValue({ project: stored } as never)
  await save(session)
  expect(await sentRecord()).toMatchObject({ project, op_type: 'id' in project && project.id ? 2 : 1 })
})

const refusal = { code: 1, error: '没有找到这个作品' }

test.for<[string, () => void]>([
  ['in its answer', () => storage.upload.mockResolvedValueOnce(refusal)],
  [
    'by its status',
    () => storage.upload.mockRejectedValueOnce(new StorageError({ message: 'Response status: 404.' })),
  ],
])('a service that refuses %s an id which it has given names the work itself', async ([, refuse]) => {
  // Set here and not in the table, as `beforeEach` would wipe it. It holds for one upload: the
  // first, with id 8, is refused, and the second, with id null, gets the usual answer.
  refuse()
  expect(await saveProject(newWork())).toEqual({ project: { id: 9 } })
  expect(await sentRecord()).toMatchObject({ project: { id: null }, op_type: 1 })
})

// The service would give id 8 here, so `op_type` 1 shows that it was not used. Class work and
// copies reach `uploadProject` without a `work`, and so are never named.
test.for<[string, (session: IdeSession) => Promise<unknown>, typeof blockWorks]>([
  ['the robot', s => saveProject(s), robotWorks],
  ['class', s => saveProjectToServer(s, { type: 'COURSE_SUBMIT' }), blockWorks],
  ['the library', saveToLibrary, blockWorks],
])('new works of %s have no id before the service gives one', async ([, save, works]) => {
  await save(newWork(works))
  expect(await sentRecord()).toMatchObject({ op_type: 1 })
})

test('a storage that is silent is not waited for again', async () => {
  const silence = Object.assign(new Error('silence'), { name: 'ResponseTimeoutError' })
  // `beforeEach` leaves `put` alone, so calls of earlier tests would count. A second call would
  // succeed, and the save with it.
  storage.put.mockClear()
  storage.put.mockRejectedValueOnce(silence)
  await expect(saveProject(openProject(''))).rejects.toBe(silence)
  expect(storage.put).toHaveBeenCalledOnce()
})

test('a save that fails lets go of the picture that it kept', async () => {
  const session = openProject('')
  const picture = vi.fn(async () => undefined)
  session.vm.keepProjectCover = () => picture
  session.api.getOssSts = async () => ({ code: 1 })
  await expect(saveProject(session)).rejects.toEqual({ code: 1 })
  // The save may reject before the picture is fetched, which happens a turn after storage and file
  // have settled.
  await vi.waitFor(() => expect(picture).toHaveBeenCalled())
})

test('a save that the service refuses in its answer has failed', async () => {
  arrived.mockClear()
  // Lasting, unlike the refusals above. Id 5 was not newly given and `getProjectInfo` still finds
  // the work, so the save is not tried as a new one and the refusal reaches the caller.
  storage.upload.mockResolvedValue(refusal)
  await expect(saveProject(openProject('5'))).rejects.toThrow('没有找到这个作品')
  expect(arrived).not.toHaveBeenCalled()
})
