import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { strToU8, zipSync } from 'fflate'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { install, programFolder } from '#platform/updater/installation'
import { replaceFolder, savePackage } from './page-folders/replace'
import { md5 } from './page-folders/script-sums'
import { projectFolder } from './python/project-folder'

/** As on Windows, a scanner holds what is to be renamed for a moment, and what was put aside for longer. */
const scanner = vi.hoisted(() => ({ holds: 0 }))
vi.mock('node:fs/promises', async load => {
  const files = await load<typeof import('node:fs/promises')>()
  const busy = (path: unknown) => Object.assign(new Error(`EBUSY: ${path}`), { code: 'EBUSY' })
  const rename: typeof files.rename = async (from, to) => {
    if (scanner.holds-- > 0) throw busy(from)
    return files.rename(from, to)
  }
  const rm: typeof files.rm = async (path, options) => {
    if (String(path).endsWith('.old') && existsSync(path)) throw busy(path)
    return files.rm(path, options)
  }
  return { ...files, rename, rm }
})

const folder = mkdtempSync(join(tmpdir(), 'tavomi-held-'))
afterAll(() => rmSync(folder, { recursive: true }))
beforeEach(() => void (scanner.holds = 2))

test('a text of the Python project is written, and another project opens', async () => {
  const project = projectFolder(join(folder, 'Project'))
  await project.scan()
  await project.create('a.py', 'file')
  await project.write('a.py', 'print(1)')
  expect(new TextDecoder().decode(await project.read('a.py'))).toBe('print(1)')
  scanner.holds = 2
  await project.load({ type: 1, res: 'print(2)', fileName: 'b.py' })
  await project.replace()
  expect((await project.scan()).entries).toEqual([{ name: 'b.py', route: 'b.py' }])
})

test('an update is installed', async () => {
  const packageFile = join(folder, 'package.zip')
  writeFileSync(
    packageFile,
    zipSync({
      'dist/main/main.js': strToU8('new'),
      'package.json': strToU8(JSON.stringify({ os: [process.platform] })),
    }),
  )
  await install({ folder }, packageFile, '2.0.0')
  expect(existsSync(join(programFolder({ folder }), 'dist/main/main.js'))).toBe(true)
})

test('a page folder is replaced', async () => {
  mkdirSync(join(folder, 'web'))
  writeFileSync(join(folder, 'web/a.js'), 'old')
  const archive = zipSync({ 'a.js': strToU8('new') })
  await replaceFolder(folder, 'web', await savePackage(folder, 'web', archive), md5(archive))
  expect(readFileSync(join(folder, 'web/a.js'), 'utf8')).toBe('new')
})
