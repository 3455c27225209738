import { spawn } from 'node:child_process'
import { once } from 'node:events'
import {
  linkSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join, posix, win32 } from 'node:path'
import { unzipSync } from 'fflate'
import { afterAll, beforeEach, expect, onTestFinished, test } from 'vitest'
import { type ProjectEntry, projectFolder, staysInside } from './project-folder'

const outside = mkdtempSync(join(tmpdir(), 'tavomi-project-'))
const folder = join(outside, 'Project')
const project = projectFolder(folder)
const bytes = (text: string) => new TextEncoder().encode(text)
afterAll(() => rmSync(outside, { recursive: true }))
beforeEach(() => rmSync(folder, { recursive: true, force: true }))

async function routes(): Promise<string[]> {
  const flat = ({ route, children }: ProjectEntry): string[] =>
    children ? [`${route}/`, ...children.flatMap(flat)] : [route]
  return (await project.scan()).entries.flatMap(flat)
}

test('each call sees what the calls before it have done', async () => {
  const { state, ...found } = await project.scan()
  expect(found).toEqual({ entries: [], config: undefined, missing: true })
  project.create('第10课.py', 'file')
  project.create('第2课.py', 'file')
  project.create('lib/deep', 'folder')
  project.create('lib/game.py', 'file')
  project.write('lib/game.py', 'print("你好")')
  project.writeConfig({ projectName: '迷宫', mine: 1 })
  project.rename('lib', 'tools')
  expect(await routes()).toEqual(['第2课.py', '第10课.py', 'tools/', 'tools/deep/', 'tools/game.py'])
  expect(await project.scan()).toMatchObject({ config: { projectName: '迷宫', mine: 1 }, missing: false })
  expect(readFileSync(join(folder, 'tools/game.py'), 'utf8')).toBe('print("你好")')
  expect(readFileSync(join(folder, '.pyConf'), 'utf8')).toBe('{"projectName":"迷宫","mine":1}')

  await expect(project.create('第2课.py', 'file')).rejects.toMatchObject({ code: 'EEXIST' })
  await expect(project.rename('第2课.py', 'tools')).rejects.toMatchObject({ code: 'EEXIST' })
  // As on a disk for which a.py and A.py are one file.
  await project.create('a.py', 'file')
  linkSync(join(folder, 'a.py'), join(folder, 'A.py'))
  await project.rename('a.py', 'A.py')
  for (const name of ['a.py', 'A.py']) rmSync(join(folder, name), { force: true })
  await project.remove('第2课.py')
  // A text that is late for its file does not bring it back.
  await expect(project.write('第2课.py', '1')).rejects.toThrow()
  await project.remove('tools')
  await project.remove('第10课.py')
  expect(await project.scan()).toEqual({ entries: [], config: undefined, missing: false, state })
})

test('the folder has another state once something in it is not as it was, but for its settings', async () => {
  const state = async () => (await project.scan()).state
  await project.create('lib/a.txt', 'file')
  const seen = [await state()]
  await project.writeConfig({ projectName: '迷宫' })
  expect(await state()).toBe(seen[0])
  const changes = [
    () => writeFileSync(join(folder, 'lib/a.txt'), '1'),
    () => utimesSync(join(folder, 'lib/a.txt'), 1, 1),
    () => mkdirSync(join(folder, 'new')),
    () => rmSync(join(folder, 'lib/a.txt')),
  ]
  for (const change of changes) {
    change()
    seen.push(await state())
  }
  expect(new Set(seen).size).toBe(changes.length + 1)
})

test('a project is read and packed while a program makes files and deletes them', async () => {
  await project.create('game.py', 'file')
  // As a database does at every change.
  const journal =
    "for(;;){fs.mkdirSync('now');fs.writeFileSync('now/a','a');fs.rmSync('now',{recursive:true})}"
  const program = spawn(process.execPath, ['-e', journal], { cwd: folder })
  onTestFinished(async () => {
    program.kill()
    await once(program, 'exit')
  })
  await expect.poll(async () => (await project.scan()).entries.length).toBe(2)
  for (let times = 0; times < 50; times++) {
    expect(await routes()).toContain('game.py')
    expect(Object.keys(unzipSync(await project.pack()))).toContain('Project/game.py')
  }
})

test('imported files take the place of their namesakes, and bring no settings', async () => {
  await project.scan()
  writeFileSync(join(folder, 'a.py'), 'old')
  await project.importFiles('', [
    { route: 'a.py', bytes: bytes('new') },
    { route: '.pyConf', bytes: bytes('{}') },
  ])
  await project.importFiles('lib', [{ route: 'deep/.pyConf', bytes: bytes('{}') }])
  await project.importFiles('lib', [{ route: 'deep/b.py', bytes: bytes('b') }])
  expect(await routes()).toEqual(['a.py', 'lib/', 'lib/deep/', 'lib/deep/b.py'])
  expect(new TextDecoder().decode(await project.read('a.py'))).toBe('new')
  await expect(project.importFiles('', [{ route: 'lib', bytes: bytes('') }])).rejects.toThrow()
})

test.each([
  ['a.py', true, true],
  ['lib/第 1 课.py', true, true],
  ['..a/b', true, true],
  ['', false, false],
  ['..', false, false],
  ['../Project/a.py', false, false],
  ['lib/../../a.py', false, false],
  ['lib/./a.py', false, false],
  ['/etc/passwd', false, false],
  ['a\0.py', false, false],
  ['lib\\..\\..\\a.py', true, false],
])('the route %j stays inside: %s, on Windows %s', (route, here, onWindows) => {
  expect([staysInside(route, posix), staysInside(route, win32)]).toEqual([here, onWindows])
})

test('no call leaves the project, not over a link either', async () => {
  await project.scan()
  writeFileSync(join(outside, 'secret.py'), 'secret')
  mkdirSync(join(folder, 'lib'))
  symlinkSync(outside, join(folder, 'lib/out'))
  symlinkSync(join(outside, 'secret.py'), join(folder, 'link.py'))
  for (const route of ['../secret.py', 'lib/out/secret.py', 'link.py']) {
    await expect(project.read(route)).rejects.toThrow('The route leads')
    await expect(project.write(route, '')).rejects.toThrow('The route leads')
    await expect(project.remove(route)).rejects.toThrow('The route leads')
    await expect(project.rename('lib', route)).rejects.toThrow('The route leads')
    await expect(project.importFiles('', [{ route, bytes: bytes('') }])).rejects.toThrow('The route leads')
  }
  expect(await routes()).toEqual(['lib/'])
  expect(readFileSync(join(outside, 'secret.py'), 'utf8')).toBe('secret')
})
