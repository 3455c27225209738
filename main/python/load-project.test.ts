/*
 * Tests how a project is loaded, replaced and packed on disk, and how a title becomes a file name.
 * The project tests share one `project` and its folder, which beforeEach resets. load() only
 * prepares new content, here from text (type 1), archive bytes (type 3) or an address (type 5),
 * and replace() then puts it in the folder's place.
 */
import {
  existsSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { strToU8, unzipSync, type Zippable, zipSync } from 'fflate'
import { afterAll, beforeEach, expect, test } from 'vitest'
import { cleanName } from './load-request'
import { projectFolder } from './project-folder'

const outside = mkdtempSync(join(tmpdir(), 'tavomi-load-'))
const folder = join(outside, 'Project')
const project = projectFolder(folder)
const text = strToU8
afterAll(() => rmSync(outside, { recursive: true }))
beforeEach(async () => {
  rmSync(folder, { recursive: true, force: true })
  // The folder has just been deleted; scan() has to make it again, or writing old.py would fail.
  await project.scan()
  writeFileSync(join(folder, 'old.py'), 'old')
})

const held = () => readdirSync(folder, { recursive: true, encoding: 'utf8' }).toSorted()

// Each row gives an archive and what the folder holds afterwards. A lone outer folder is dropped,
// so 'Project/a.py' arrives as 'a.py', while 'lib' beside another entry keeps its place.
test.each<[string, Zippable, string[]]>([
  [
    'as ours are packed',
    { Project: { 'a.py': text('a'), '.pyConf': text('{}'), 'lib/': new Uint8Array() } },
    ['.pyConf', 'a.py', 'lib'],
  ],
  ['with several entries', { 'a.py': text('a'), lib: { 'b.py': text('b') } }, ['a.py', 'lib', 'lib/b.py']],
  ['with a single file', { 'a.py': text('a') }, ['a.py']],
])('an archive %s', async (_name, content, files) => {
  expect(await project.load({ type: 3, res: zipSync(content), title: 'x.csp' })).toBe(true)
  // Loading alone must not change the open project.
  expect(held()).toEqual(['old.py'])
  await project.replace()
  expect(held()).toEqual(files)
})

// A zip entry made on Unix (os 3) carries its file mode in the upper 16 bits of the attributes,
// and 0o120777 is the mode of a symbolic link. The shift sets the sign bit, so `>>> 0` makes the
// number unsigned again.
test.each<[string, Uint8Array]>([
  ['is damaged', text('<html>')],
  ['leads out of its folder', zipSync({ 'a.py': text(''), '../b.py': text('') })],
  ['names absolute paths', zipSync({ 'a.py': text(''), '/b.py': text('') })],
  ['holds a link', zipSync({ a: [text('/etc'), { os: 3, attrs: (0o120777 << 16) >>> 0 }], b: text('') })],
])('an archive that %s leaves the open project as it is', async (_name, res) => {
  await expect(project.load({ type: 3, res, title: 'x.csp' })).rejects.toThrow()
  // A refused load must leave nothing behind that this call could put in place.
  await project.replace()
  expect(held()).toEqual(['old.py'])
})

test('what is packed comes back, with empty folders and Chinese names', async () => {
  await project.create('空/里', 'folder')
  await project.writeConfig({ projectName: '迷宫' })
  const archive = await project.pack()
  // Folders have entries of their own, ending in a slash; without them the empty '空/里' would be
  // lost.
  expect(Object.keys(unzipSync(archive)).toSorted()).toEqual(
    ['Project/', 'Project/.pyConf', 'Project/old.py', 'Project/空/', 'Project/空/里/'].toSorted(),
  )
  // Another project takes over first, so what is found at the end can only have come out of the
  // archive.
  await project.load({ type: 1, res: 'print(1)', fileName: 'newFile.py' })
  await project.replace()
  expect(held()).toEqual(['newFile.py'])
  await project.load({ type: 3, res: archive, title: 'x.csp' })
  await project.replace()
  expect(held()).toEqual(['.pyConf', 'old.py', '空', '空/里'])
})

test('of two projects that are fetched at once the later one opens', async () => {
  // Replies are held here until the test calls them, which lets it answer the requests in the
  // order it wants.
  const answers: (() => void)[] = []
  const server = createServer((request, reply) => {
    if (request.url === '/missing') reply.writeHead(404).end('<html>')
    else answers.push(() => reply.end(request.url))
  }).listen(0)
  await new Promise(done => server.once('listening', done))
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const slow = project.load({ type: 5, res: `${origin}/slow`, title: 'slow' })
  // Waiting for the first request makes sure that answers[0] belongs to 'slow' and answers[1] to
  // 'later'.
  await expect.poll(() => answers.length).toBe(1)
  const later = project.load({ type: 5, res: `${origin}/later`, title: 'later.py' })
  await expect.poll(() => answers.length).toBe(2)
  answers[1]!()
  expect(await later).toBe(true)
  answers[0]!()
  // An overtaken load resolves to false instead of rejecting, and its late content must not
  // displace later.py.
  expect(await slow).toBe(false)
  await project.replace()
  expect(held()).toEqual(['later.py'])
  expect(readFileSync(join(folder, 'later.py'), 'utf8')).toBe('/later')
  await expect(project.load({ type: 5, res: `${origin}/missing`, title: 'x' })).rejects.toThrow('404')

  // The next one is asked for while one takes its place.
  await project.load({ type: 1, res: '', fileName: 'first.py' })
  // This request is still unanswered during the next replace(), which must put first.py in place
  // and leave the pending load intact.
  const next = project.load({ type: 5, res: `${origin}/next`, title: 'next.py' })
  await project.replace()
  expect(held()).toEqual(['first.py'])
  // '/missing' was answered directly and never held, so this is the third entry, answers[2].
  await expect.poll(() => answers.length).toBe(3)
  answers[2]!()
  expect(await next).toBe(true)
  await project.replace()
  expect(held()).toEqual(['next.py'])
  server.close()
})

test('a replacement that was broken off gives the old project back', async () => {
  renameSync(folder, `${folder}.old`)
  // scan() itself has to bring the folder back from its '.old' name.
  expect(await project.scan()).toMatchObject({ entries: [{ name: 'old.py' }], missing: false })
  expect(existsSync(`${folder}.old`)).toBe(false)
})

// The rows expect the last part of a path, split at either kind of slash, without characters such
// as '<' and ':' or a dot at the end. If nothing usable is left, a fixed name steps in. 'con' is a
// reserved device name on Windows even with an ending, hence the underscore.
test.each([
  ['../../迷宫.csp', '迷宫.csp'],
  ['C:\\a\\b.py', 'b.py'],
  ['a<b>:c', 'abc'],
  ['..', 'python项目'],
  ['', 'python项目'],
  ['con.py', '_con.py'],
  ['第一课.', '第一课'],
])('the title %j makes the name %s', (title, name) => {
  expect(cleanName(title)).toBe(name)
})
