// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { blockWorks } from '#ide/gui/works/work-format'
import { useRootStore } from '../shell/stores/root'
import { classKeys, endLesson, enterLesson, enterRoom } from './class-keys'
import { adaptIde } from './ide-adapter'
import { latestRun } from './latest-run'
import { leftWork } from './left-work'
import {
  keptProjects,
  leaveClosedBehind,
  leaveOwnBehind,
  opensAgain,
  originalProject,
  type Place,
  type StoredProject,
  saveLeftBehind,
  storedProject,
} from './stored-project'

/**
 * Mock factories run before the imports, so what they share with the tests has to be hoisted too.
 * A full disk refuses writes, an unreadable one refuses single reads but still lists its entries.
 */
const disk = vi.hoisted(() => ({ full: false, unreadable: false, written: async () => {} }))
vi.mock('../shell/services/offline-store', () => {
  const createOfflineStore = (name?: string) => {
    const items = new Map<string, unknown>()
    return {
      async getItem(key: string) {
        if (disk.unreadable) throw new DOMException('', 'QuotaExceededError')
        return items.get(key)
      },
      async setItem(key: string, value: unknown) {
        if (disk.full) throw new DOMException('', 'QuotaExceededError')
        // Only stores with a name wait here, such as the one for projects left behind. The unnamed
        // store, which holds what each window has kept, writes at once.
        if (name) await disk.written()
        items.set(key, value)
      },
      removeItem: async (key: string) => void items.delete(key),
      clear: async () => items.clear(),
      entries: async () => [...items],
    }
  }
  return { createOfflineStore, offlineStore: createOfflineStore() }
})

/** The windows that are open; the test runs in the first. */
const windows = vi.hoisted(() => ['a'])
// The first name in the list is this window, so unshift moves the test into another window, and a
// name that is taken out counts as closed. After takeNewName "a" has become "a'", and what lies
// under "a" belongs to a closed window.
vi.mock('./open-windows', () => ({
  thisWindow: async () => windows[0],
  takeNewName: () => void (windows[0] += "'"),
  findOpenWindows: async () => (id: string) => windows.includes(id),
  onlyHere: (_: string, run: () => Promise<void>) => run(),
}))
vi.mock('./new-work-id', () => ({ newWorkId: async () => '9' }))
const getProject = vi.hoisted(() => vi.fn())
vi.mock('../shell/server-api', () => ({ $Ajax: { GetProject: getProject } }))

/**
 * An unsaved project of student 7 in window "a" unless the fields say otherwise. The place is
 * replaced as a whole, so a test that gives one loses room 1 as well.
 */
const project = (fields: Partial<StoredProject>): StoredProject => ({
  file: new Blob(),
  name: '小猫',
  student: 7,
  place: { window: 'a', room: 1 },
  workId: '',
  unsaved: true,
  ...fields,
})

const save = vi.fn(async (_project: StoredProject) => {})
const saved = () => save.mock.calls.map(([{ name }]) => name)
/**
 * One round of saving for one student. Projects of others are skipped before their rest is
 * counted, so a round for student 7 leaves the waiting time of student 8 alone.
 */
const saveOf = (student: number) =>
  saveLeftBehind(
    async project => project.student === student,
    async () => '',
    save,
  )

// The stores are not emptied here: what one test leaves in a window is still there for the next.
// That is why some tests below only ask whether a name is among those saved.
beforeEach(() => {
  save.mockReset()
  disk.full = false
  setActivePinia(createPinia())
  windows.splice(0, windows.length, 'a')
})

test('what a student leaves behind is saved once, and what fails holds up no other', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  // Four projects pass through the same window. The second has nothing unsaved and is dropped, so
  // three wait: two of student 7 and one of student 8.
  for (const fields of [{}, { unsaved: false }, { student: 8, name: '小狗' }, { name: '小鱼' }]) {
    await storedProject.write(project(fields))
    await leaveOwnBehind()
  }
  expect(await storedProject.read()).toBeUndefined()
  // The call that is running is already counted. The cat fails as calls 1 and 3 and succeeds as
  // call 4; call 2 is the fish.
  save.mockImplementation(async ({ name }) => {
    if (name === '小猫' && save.mock.calls.length < 4) throw new Error('refused')
  })
  // It is tried less and less often.
  for (let round = 0; round < 12; round++) await saveOf(7)
  // The cat is tried in rounds 1, 3 and 6: after the first failure it rests one round, after the
  // second two. The six rounds after that find nothing more to save, which shows that a success
  // removes it.
  expect(saved()).toEqual(['小猫', '小鱼', '小猫', '小猫'])
  await saveOf(8)
  expect(saved().at(-1)).toBe('小狗')
})

test('each window keeps its own, and what a closed one has left waits for its student', async () => {
  await storedProject.write(project({ name: '第一个' }))
  windows.unshift('b')
  await storedProject.write(project({ name: '第二个' }))
  // With a patience of 0 a closed window is cleared at the first look, as no time has to pass
  // since it was found closed. Window "a" is still in the list here, so its project stays and
  // nothing is saved.
  await leaveClosedBehind(0)
  await saveOf(7)
  expect(saved()).toEqual([])
  // The brother's window goes while the teacher shows something there.
  windows.unshift('c')
  await originalProject.write(project({ name: '哥哥的', student: 8 }))
  await storedProject.write(project({ name: '老师的', student: 8, unsaved: false }))
  // Now "a" and "c" are closed and the test is back in "b", whose own project has to survive the
  // clearing.
  windows.splice(0, 3, 'b')
  await enterRoom(1)
  await leaveClosedBehind(0)
  for (const student of [7, 8]) await saveOf(student)
  // Of window "c" only the original is saved, since it goes before the open project, which was the
  // teacher's. The order of the saves does not matter, hence the sorting.
  expect(saved().toSorted()).toEqual(['哥哥的', '第一个'].toSorted())
  expect(await storedProject.read()).toMatchObject({ name: '第二个' })
})

test('what a full computer can neither read nor move stays where it is until the service has it', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  await storedProject.write(project({ name: '我的火箭' }))
  // The read fails before anything is moved, so the rocket stays under "a" and this window goes on
  // under a new name. Otherwise the next write would replace the rocket.
  disk.unreadable = true
  await leaveOwnBehind()
  disk.unreadable = false
  await storedProject.write(project({ name: '新的作品' }))
  disk.full = true
  // The move to the other store fails too. The rocket is then only remembered by its window's
  // name, and saveLeftBehind takes it from there and clears that window after the save.
  await leaveClosedBehind(0)
  const kept = async () => (await keptProjects()).map(({ open }) => open?.name)
  expect(await kept()).toContain('我的火箭')
  await saveOf(7)
  expect(saved()).toContain('我的火箭')
  expect(await kept()).not.toContain('我的火箭')
})

const ship = { file: 'ship.sb3', work: '1' }
const car = { file: 'car.sb3', work: '2' }
// The first place is the kept project's, the second the page's; both are in window "a" unless they
// name another. On the way into class the page has no work any more, and the project still opens,
// as the window and the file are the same.
test.for<[string, Partial<Place>, Partial<Place>, boolean]>([
  ['a reload', ship, ship, true],
  ['a reload in class', { room: 5, ...ship }, { room: 5, ...ship }, true],
  ['another work in the same tab', ship, car, false],
  ['another work, in the same class', { room: 5, ...ship }, { window: 'b', room: 5, ...car }, false],
  ['the same work, in the same class', { room: 5, ...ship }, { window: 'b', room: 5, ...ship }, true],
  ['the same work, saved meanwhile', ship, { window: 'b', work: '1', file: 'newer.sb3' }, false],
  ['the class, entered anew', { room: 5, ...ship }, { window: 'b', room: 5 }, true],
  ['free creation after a class', { room: 5 }, { window: 'b' }, false],
  ['another class', { room: 5 }, { room: 6 }, false],
  ['the way into class with a work', ship, { room: 5, file: ship.file }, true],
  ['the way into class from a homework', { homework: '7' }, { room: 5 }, false],
])('whether the kept project opens again: %s', ([, place, page, opens]) => {
  // The work's id follows the place, so a kept project without a work has none on the service
  // either.
  const kept = project({ place: { window: 'a', ...place }, workId: place.work ?? '' })
  expect(opensAgain(kept, { window: 'a', ...page })).toBe(opens)
})

// Files are compared by name alone: saved.sb3 matches on another host, in another folder and with
// a query behind it. Where the editor tells no file, the one in the place is compared instead,
// here ship.sb3, and a page without a file matches neither.
test.for<[string, string | undefined, string | undefined, boolean]>([
  ['here, and then worked on', 'http://a/works/saved.sb3', 'http://b/saved.sb3?t=1', true],
  ['and opened from an older list', 'http://a/saved.sb3', 'http://a/ship.sb3', true],
  ['elsewhere since', 'http://a/saved.sb3', 'http://a/newer.sb3', false],
  ['by an IDE that tells no file', undefined, 'http://a/saved.sb3', false],
  ['by an IDE that tells no file, and is named without one', undefined, undefined, false],
])('whether a work goes on in the next window that was saved %s', ([, workFile, file, opens]) => {
  const place = { window: 'a', work: '1', file: 'http://a/ship.sb3' }
  const kept = project({ place, workId: '1', workFile })
  expect(opensAgain(kept, { window: 'b', work: '1', file })).toBe(opens)
})

const work = { window: 'a', work: '1', file: 'http://a/ship.sb3' }
// The page is in window "a" and its address names ship.sb3. A shown file is known if it is that
// one or saved.sb3; newer.sb3 is neither, so the kept project is older. Unsaved edits outweigh
// that in the same window, but not in window "b".
test.for<[string, Partial<StoredProject>, string, boolean]>([
  ['saved elsewhere since', {}, 'http://b/newer.sb3', false],
  ['saved elsewhere since, and worked on here', { unsaved: true }, 'http://b/newer.sb3', true],
  [
    'saved elsewhere since, and worked on in a closed window',
    { unsaved: true, place: { ...work, window: 'b' } },
    'http://b/newer.sb3',
    false,
  ],
  ['saved here last', {}, 'http://b/saved.sb3?t=1', true],
  ['shown as its address says, without an answer of the service', {}, 'http://a/ship.sb3', true],
])('whether a page goes on with a work that was %s', ([, fields, shown, opens]) => {
  const kept = project({
    place: work,
    workId: '1',
    workFile: 'http://a/saved.sb3',
    unsaved: false,
    ...fields,
  })
  expect(opensAgain(kept, work, shown)).toBe(opens)
})

test('a class that was only left for a moment goes on, for the same student alone', async () => {
  // Tells whether the homework's id outlives the entry: it stays where the class goes on and is
  // removed where one begins anew.
  const stays = async (room: number, id: number) => {
    useRootStore().setUser({ id })
    localStorage.setItem('homeworkId', '5')
    await enterRoom(room)
    return localStorage.getItem('homeworkId') !== null
  }
  // The visits build on each other and run in this order. Student 8 begins anew in the room that
  // student 7 has just used, and then again in room 2.
  const visits = [
    await stays(1, 7),
    await stays(1, 7),
    await stays(1, 8),
    await stays(1, 8),
    await stays(2, 8),
  ]
  expect(visits).toEqual([false, true, false, true, false])
})

test('the next lesson in the same room begins without what the last one has left', () => {
  const kept = [3, 3, 4].map(lesson => {
    enterLesson(lesson)
    const last = classKeys.lastMessage.read()
    classKeys.lastMessage.write(lesson * 10)
    return last
  })
  // The second entry into lesson 3 still finds the 30 that the first has written; lesson 4 finds
  // nothing.
  expect(kept).toEqual([undefined, 30, undefined])
})

test('a class that ends late leaves the next one alone, which another window has begun', async () => {
  const begin = () => {
    enterLesson(3)
    classKeys.lastMessage.write(30)
  }
  begin()
  await endLesson()
  expect(classKeys.lastMessage.read()).toBeUndefined()
  begin()
  // Writes the key as another window would that has entered lesson 4. The end of lesson 3 may then
  // no longer clear the message, which now belongs to the other lesson.
  classKeys.lesson.write('4')
  await endLesson()
  expect(classKeys.lastMessage.read()).toBe(30)
})

test('saves run one after the other, and of those that wait only the last', async () => {
  const ends: { resolve(): void; reject(error: Error): void }[] = []
  // Each run stays open until the test ends it through its entry, so the number of entries is the
  // number of runs that have begun.
  const run = latestRun(() => new Promise((resolve, reject) => void ends.push({ resolve, reject })))
  const all = [run(), run(), run()]
  expect(ends.length).toBe(1)
  ends[0]!.reject(new Error('full'))
  await expect(all[0]).rejects.toThrow('full')
  // The failure of the first run does not stop the next. One second run serves both calls that
  // waited, and its end settles them together; a call after that starts at once.
  await vi.waitFor(() => expect(ends.length).toBe(2))
  ends[1]!.resolve()
  await Promise.all(all.slice(1))
  void run()
  expect(ends.length).toBe(3)
})

test('a project that never comes holds up no reload, and leaves the kept one as it is', async () => {
  vi.useFakeTimers()
  const getProjectData = vi.fn()
  const loadProject = () => new Promise(() => {})
  const frame = { openProject: {}, works: blockWorks, loadProject, getProjectData }
  const ide = adaptIde(frame as never, { me: {} } as never)
  void ide.loadProject('http://files/a.sb3')
  const kept = ide.saveLocalProject()
  // Saving waits for the load that was asked for before it, but has to give up within these 5
  // seconds, or the await below would hang.
  await vi.advanceTimersByTimeAsync(5000)
  await kept
  // Asking the editor for its data now would put whatever it holds in the place of the kept
  // project.
  expect(getProjectData).not.toHaveBeenCalled()
  ide.release()
  vi.useRealTimers()
})

test('what was begun before the kept project came is saved on its own', async () => {
  const openProject = { unsaved: true }
  const frame = {
    openProject,
    works: blockWorks,
    loadProject() {},
    getProjectName: () => '刚开始的',
    getProjectData: async () => new Blob(),
    reopenProject: async () => void (openProject.unsaved = false),
  }
  const ide = adaptIde(frame as never, { me: { id: 7 } } as never)
  await storedProject.write(project({ place: { window: 'a' } }))
  // jsdom has no object URLs. The stub replaces the whole URL class, so it is taken back right
  // after the call that needs it.
  vi.stubGlobal('URL', { createObjectURL: () => '', revokeObjectURL() {} })
  expect(await ide.loadLocalProject()).toBe(true)
  vi.unstubAllGlobals()
  ide.release()
  await saveOf(7)
  expect(saved()).toContain('刚开始的')
})

test('a project that gives way is saved with the stage as it was', async () => {
  let shown = '我的画'
  const saveProjectOnProgress = vi.fn(async () => {})
  // The cover is taken when this is called and handed out later. If it were taken only at the
  // save, it would show the teacher's example.
  const keepCover = () => {
    const cover = shown
    return async () => cover
  }
  const loadProject = async () => {
    shown = '老师的例子'
  }
  const reads = { getProjectName: () => shown, getProjectData: async () => new Blob() }
  const openProject = { unsaved: true }
  const ide = adaptIde(
    { openProject, works: blockWorks, keepCover, loadProject, saveProjectOnProgress, ...reads } as never,
    { me: { id: 7 } } as never,
  )
  await ide.saveLocalProject()
  await ide.loadProject('http://files/a.sb3')
  await ide.leaveLocalProject()
  await vi.waitFor(() => expect(saveProjectOnProgress).toHaveBeenCalled())
  ide.release()
  // The id comes from the mocked newWorkId. Name and cover both have to be from before the load,
  // although the editor shows something else by the time of the save.
  const closedProject = { name: '我的画', id: '9', cover: '我的画' }
  expect(saveProjectOnProgress).toHaveBeenCalledWith({
    closedProject: expect.objectContaining(closedProject),
  })
})

test('a demonstration that begins while the student opens another project ends in that one', async () => {
  let shown = '我的画'
  const openProject = { unsaved: true }
  const ide = adaptIde(
    {
      openProject,
      works: blockWorks,
      keepCover() {},
      synCaptureEvent() {},
      saveProjectOnProgress: async () => {},
      getProjectName: () => shown,
      getProjectData: async () => new Blob(),
      loadProject: async (address: string) => void (shown = address),
      reopenProject: async (_address: string, { name }: StoredProject) => void (shown = name),
    } as never,
    { me: { id: 7 } } as never,
  )
  let demonstration: Promise<void> | undefined
  // Slows the writes to named stores down, so that the demonstration begins while the change of
  // projects is still under way. beforeEach does not reset this, so the test does so itself at the
  // end.
  disk.written = () => new Promise(done => setTimeout(done, 50))
  // Stands for the student opening a project in the editor. The demonstration's promise is only
  // noted inside and awaited afterwards, so the opening does not have to wait for it.
  await window.tavoIdeReplaces!(async () => {
    Object.assign(openProject, { unsaved: false })
    shown = '新的画'
    demonstration = ide.showTeachers('老师的例子')
  })
  await demonstration
  expect(shown).toBe('老师的例子')
  vi.stubGlobal('URL', { createObjectURL: () => '', revokeObjectURL() {} })
  await ide.showOriginal()
  vi.unstubAllGlobals()
  disk.written = async () => {}
  // The project from before the change would be wrong here: the original is the one that was open
  // when the demonstration took its place.
  expect(shown).toBe('新的画')
  ide.release()
})

const fileName = '17989600000001.sb3'
const scratch_url = `http://files/${fileName}`
const atHomework = { window: 'a', homework: '41' }
const asHomework = { type: 'HOMEWORK', relation_id: '41' }

// The columns are the project's fields, the service's answer about its work (a 404 if undefined)
// and the expected target. With givenId 8, a draft whose file is among the project's files is its
// own save and keeps id 8; with an unknown file it was changed elsewhere, and the project becomes
// the new work 9.
test.for<[string, Partial<StoredProject>, object | undefined, object]>([
  ['a new work', {}, undefined, { id: '9' }],
  [
    'one whose answer was lost',
    { givenId: '8', files: [fileName] },
    { status: 'DRAFT', scratch_url },
    { id: '8' },
  ],
  ['one that has never arrived', { givenId: '8' }, undefined, { id: '8' }],
  ['one that was changed elsewhere', { givenId: '8' }, { status: 'DRAFT', scratch_url }, { id: '9' }],
  ['a homework', { place: atHomework }, undefined, { id: '9', ...asHomework }],
  [
    'its draft',
    { place: atHomework, workId: '5', workFile: scratch_url },
    { status: 'DRAFT', scratch_url },
    { id: '5', ...asHomework },
  ],
  [
    'a draft that was changed elsewhere',
    { place: atHomework, workId: '5' },
    { status: 'DRAFT', scratch_url },
    { id: '9', ...asHomework },
  ],
  [
    'a homework that was handed in',
    { place: atHomework, givenId: '8' },
    { status: 'SUBMITTED' },
    { id: '9' },
  ],
  [
    'a homework after a crash',
    { place: { ...atHomework, window: 'b' }, givenId: '8' },
    undefined,
    { id: '9' },
  ],
])('what is left behind is saved: %s', async ([, fields, stored, expected]) => {
  // Names remembered by this tab would make the draft's file known in every row; only the fields
  // of the row may decide that.
  sessionStorage.removeItem('knownFiles')
  getProject.mockReset()
  if (stored) getProject.mockResolvedValue({ project: stored })
  else getProject.mockRejectedValue({ status: 404, data: {} })
  // toEqual also refuses extra fields, so a bare id shows that the work is no longer tied to the
  // homework.
  expect(await leftWork(project({ newId: '9', ...fields }))).toEqual(expected)
})

test('a project that the student opens in the IDE itself holds up the next one', async () => {
  let end = () => {}
  const loadProject = vi.fn()
  const hasOpened = () => new Promise<void>(done => (end = done))
  const ide = adaptIde({ openProject: {}, loadProject, hasOpened } as never, { me: {} } as never)
  const loaded = ide.loadProject('http://files/a.sb3')
  // A timer runs only after all promise callbacks that are ready, so a load that was merely late
  // would have begun by now.
  await new Promise(done => setTimeout(done))
  expect(loadProject).not.toHaveBeenCalled()
  end()
  await loaded
  expect(loadProject).toHaveBeenCalledOnce()
  ide.release()
})
