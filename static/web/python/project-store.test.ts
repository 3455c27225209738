// @vitest-environment jsdom
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { box, boxQueue } from '../shell/services/message-box'
import { toast } from '../shell/services/toast'
import { newProject } from './load-requests'
import { projectOwner, unsavedMark } from './project-notes'
import { usePythonProject } from './project-store'

/** A disk that answers at once, unless a test puts another function in its place. */
function fakeDisk(files: Record<string, string>) {
  let config: object | undefined
  return {
    files,
    scan: async () => ({
      entries: Object.keys(files)
        .sort()
        .map(route => ({ name: route, route })),
      config,
      missing: false,
      state: JSON.stringify(files),
    }),
    async read(route: string) {
      if (!(route in files)) throw new Error('No such file')
      return new TextEncoder().encode(files[route])
    },
    async write(route: string, text: string) {
      if (!(route in files)) throw Object.assign(new Error('No such file'), { code: 'ENOENT' })
      files[route] = text
    },
    async writeProgramsInUtf8() {
      if (files['gbk.py']) files['gbk.py'] = 'UTF-8'
    },
    async writeConfig(record: object) {
      config = JSON.parse(JSON.stringify(record))
    },
    async create(route: string) {
      files[route] = ''
    },
    async rename(route: string, target: string) {
      files[target] = files[route]!
      delete files[route]
    },
    async remove(route: string) {
      delete files[route]
    },
    async importFiles(folder: string, given: { route: string; bytes: Uint8Array }[]) {
      for (const { route, bytes } of given) files[folder ? `${folder}/${route}` : route] = strFromU8(bytes)
    },
    load: async () => true,
    pack: async () => new Uint8Array(),
    replace: async () => {},
  }
}

let disk: ReturnType<typeof fakeDisk>
const notes = Object.assign(new Map<string, unknown>(), { path: 'python.json' })
const endPrograms = vi.fn(async () => {})
beforeEach(async () => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  disk = fakeDisk({ 'a.py': 'a', 'b.py': 'b', 'c.py': 'c' })
  notes.clear()
  vi.stubGlobal('tavomiDesktop', {
    capabilities: { pythonProject: disk, python: { endPrograms } },
    store: () => notes,
  })
  await usePythonProject().open()
})
afterEach(() => void vi.useRealTimers())

test('what is typed reaches its file within two seconds, whatever happens around it', async () => {
  const project = usePythonProject()
  project.typed('a1')
  await vi.advanceTimersByTimeAsync(1900)
  expect(disk.files['a.py']).toBe('a')
  project.typed('a12')
  await vi.advanceTimersByTimeAsync(100)
  expect(disk.files['a.py']).toBe('a12')

  project.typed('before the new name')
  const renamed = project.rename('a.py', 'main.py')
  project.typed('behind it')
  await renamed
  await vi.advanceTimersByTimeAsync(2000)
  expect(disk.files).toEqual({ 'main.py': 'behind it', 'b.py': 'b', 'c.py': 'c' })

  project.typed('before another goes')
  await project.remove('b.py')
  expect(disk.files['main.py']).toBe('before another goes')
})

test('a file that is read late does not take the place of what has been typed since', async () => {
  const project = usePythonProject()
  let answer = () => {}
  const { read } = disk
  disk.read = async route => {
    await new Promise<void>(done => (answer = done))
    return read(route)
  }
  const refreshed = project.refresh()
  await vi.advanceTimersByTimeAsync(0)
  project.typed('new')
  answer()
  await refreshed
  expect(project.shown?.text).toBe('new')
  await project.save()
  expect(disk.files['a.py']).toBe('new')
})

test('a text that cannot be written stays, goes along with the project, and the next key tries again', async () => {
  const project = usePythonProject()
  const { write } = disk
  disk.write = () => Promise.reject(new Error('ENOSPC'))
  project.typed('precious')
  await vi.advanceTimersByTimeAsync(2000)
  expect(toast).toMatchObject({ visible: true, msg: '保存文本失败, 请刷新您的界面' })
  await project.openFile('b.py')
  await project.openFile('a.py')
  await project.closeTab(project.shown!)
  expect(project.shown).toMatchObject({ route: 'a.py', text: 'precious' })
  disk.pack = async () => zipSync({ 'Project/a.py': strToU8('a'), 'Project/b.py': strToU8('b') })
  const archives = [(await project.pack()).archive]
  await project.load(newProject, async pack => archives.push(await pack()) < 0)
  for (const archive of archives)
    expect(Object.values(unzipSync(archive)).map(file => strFromU8(file))).toEqual(['precious', 'b'])
  expect(archives).toHaveLength(2)
  disk.write = write
  project.typed('precious!')
  await vi.advanceTimersByTimeAsync(2000)
  expect(disk.files['a.py']).toBe('precious!')
})

test('an imported file takes the place of a namesake only if the student says so', async () => {
  const project = usePythonProject()
  const bring = (name: string, text: string) =>
    project.importFiles('', [{ route: name, bytes: strToU8(text) }])
  await bring('d.py', 'new')
  expect([disk.files['d.py'], box.value.visible]).toEqual(['new', false])
  project.typed('precious')
  for (const [how, text] of [
    ['cancel', 'precious'],
    ['confirm', 'new'],
  ] as const) {
    const brought = bring('a.py', 'new')
    await vi.advanceTimersByTimeAsync(1000)
    expect(box.value.request?.msg).toContain('a.py')
    boxQueue[how]()
    await vi.advanceTimersByTimeAsync(1000)
    await brought
    expect(disk.files['a.py']).toBe(text)
  }
  // Meanwhile the class has sent the next project, which has such a file, too.
  const late = bring('a.py', 'of another project')
  await vi.advanceTimersByTimeAsync(1000)
  await project.load(newProject, async () => true)
  boxQueue.confirm()
  await vi.advanceTimersByTimeAsync(1000)
  await late
  expect(disk.files['a.py']).toBe('new')
})

test('closing a tab shows its left neighbour, and a new file shows beside the open ones', async () => {
  const project = usePythonProject()
  const routes = () => project.tabs.map(({ route }) => (route === project.shown?.route ? `*${route}` : route))
  await project.openFile('b.py')
  await project.openFile('c.py')
  expect(routes()).toEqual(['a.py', 'b.py', '*c.py'])
  await project.closeTab(project.tabs[1]!)
  expect(routes()).toEqual(['*a.py', 'c.py'])
  expect(project.selected).toBe('a.py')
  disk.files['came.py'] = ''
  await project.refresh()
  expect(routes()).toEqual(['*a.py', 'c.py', 'came.py'])
  // The project itself stays marked, for further files.
  project.selected = ''
  await project.create('file', 'd')
  expect(project.selected).toBe('')
  expect(routes()).toEqual(['a.py', 'c.py', 'came.py', '*d.py'])
  project.typed('mine')
  await project.save()
  expect(disk.files).toMatchObject({ 'a.py': 'a', 'd.py': 'mine' })
})

test('a new file shows, whatever programs have written meanwhile', async () => {
  const project = usePythonProject()
  disk.files['a-result.txt'] = '1'
  await project.create('file', 'game')
  expect(project.shown?.route).toBe('game.py')
})

test('a file that a program writes to is read again, unless the child has typed into it', async () => {
  const project = usePythonProject()
  const run = async (typed: string | undefined, written: () => void) => {
    await project.beginProgram()
    if (typed) project.typed(typed)
    await project.save()
    written()
    await project.endProgram()
    return [project.shown?.text, disk.files['a.py']]
  }
  expect(await run(undefined, () => (disk.files['a.py'] = 'result'))).toEqual(['result', 'result'])
  expect(await run('typed', () => (disk.files['a.py'] = 'result'))).toEqual(['typed', 'typed'])
  // What the child has typed makes the file anew; one without it stays deleted.
  expect(await run('kept', () => delete disk.files['a.py'])).toEqual(['kept', 'kept'])
  project.typed('kept too')
  delete disk.files['a.py']
  await project.pack()
  expect(disk.files['a.py']).toBe('kept too')
  expect(await run(undefined, () => delete disk.files['a.py'])).toEqual([undefined, undefined])
})

test('what a program writes is unsaved work, whatever ends first; a program that writes nothing changes nothing', async () => {
  const project = usePythonProject()
  let day = 0
  const write = () => void (disk.files['日记.txt'] = `第${++day}天`)
  const isUnsaved = () => [project.isUnsaved(), project.settle(project.changeCount())][0]
  disk.files['gbk.py'] = 'GBK'
  await project.beginProgram()
  await disk.writeProgramsInUtf8()
  await project.endProgram()
  expect(isUnsaved()).toBe(false)
  await project.beginProgram()
  write()
  await project.endProgram()
  expect(isUnsaved()).toBe(true)
  expect(project.entries.map(({ route }) => route)).toContain('日记.txt')

  // What a save takes along is saved, and what follows it is not.
  await project.beginProgram()
  write()
  project.settle((await project.pack()).changes)
  expect(project.isUnsaved()).toBe(false)
  write()
  await project.beginProgram()
  await project.endProgram()
  expect(isUnsaved()).toBe(true)
  await project.endProgram()
  expect(isUnsaved()).toBe(false)

  // Another project comes: the program writes until it has ended.
  const mayGo = vi.fn(async () => false)
  await project.beginProgram()
  endPrograms.mockImplementationOnce(async () => write())
  expect([await project.load(newProject, mayGo), mayGo.mock.calls.length, isUnsaved()]).toEqual([
    false,
    1,
    true,
  ])

  // The application ends.
  write()
  setActivePinia(createPinia())
  await usePythonProject().open()
  expect(usePythonProject().isUnsaved()).toBe(true)
})

test('changes that the service lacks count as unsaved until another project stands there', async () => {
  const project = usePythonProject()
  let wasLocked = false
  const mayGo = vi.fn(async () => {
    wasLocked = project.makesWay
    return false
  })
  project.typed('mine')
  expect([await project.load(newProject, mayGo), project.isUnsaved()]).toEqual([false, true])
  expect([wasLocked, project.makesWay]).toEqual([true, false])
  mayGo.mockResolvedValue(true)
  disk.replace = () => Promise.reject(new Error('EBUSY'))
  expect([await project.load(newProject, mayGo), project.isUnsaved()]).toEqual([false, true])
  disk.replace = async () => {}
  expect([await project.load(newProject, mayGo), project.isUnsaved()]).toEqual([true, false])
})

test('beside an older main process, which cannot be asked to end programs, another project opens', async () => {
  vi.stubGlobal('tavomiDesktop', { capabilities: { pythonProject: disk, python: {} }, store: () => notes })
  expect(await usePythonProject().load(newProject, async () => true)).toBe(true)
})

test('what the student has let go of counts again once it is shown again', () => {
  const project = usePythonProject()
  const isUnsaved = (change: () => void) => [change(), project.isUnsaved()][1]
  expect(isUnsaved(project.letGo)).toBe(false)
  expect(isUnsaved(project.takeBack)).toBe(false)
  project.typed('mine')
  expect(isUnsaved(project.letGo)).toBe(false)
  expect(isUnsaved(project.takeBack)).toBe(true)
})

test('beside an older main process the browser keeps the notes of a project', () => {
  // It has no such store: what is written there is gone with the page.
  const store = () => Object.assign(new Map(), { path: '' })
  vi.stubGlobal('tavomiDesktop', { store })
  for (const note of [projectOwner, unsavedMark]) {
    note.write('7')
    expect(note.read()).toBe('7')
    note.forget()
    expect(note.read()).toBeUndefined()
  }
})
