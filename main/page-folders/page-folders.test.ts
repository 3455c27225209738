/*
 * Tests the replacement of page folders and the comparison of scripts with the manifest, on real
 * files in a temporary folder. beforeEach builds a new 'web' folder and a manifest beside it. The
 * path helpers are functions because `folder` changes from test to test.
 */
import { existsSync, mkdirSync, mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { strToU8, zipSync } from 'fflate'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { replaceFolder, restoreFolders, savePackage } from './replace'
import { damagedScripts, folderReport, md5 } from './script-sums'

let folder = ''
const web = () => join(folder, 'web')
const manifest = () => join(folder, 'staticInfo.json')
/**
 * 'ide' is not created here; damagedScripts has to take a folder it cannot list as an empty one.
 */
const damaged = () => damagedScripts(manifest(), [web(), join(folder, 'ide')])

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'tavomi-pages-'))
  mkdirSync(join(web(), 'scripts'), { recursive: true })
  writeFileSync(join(web(), 'scripts/old.js'), 'old')
  writeFileSync(join(web(), 'data.json'), '{}')
  // 'x' is not the sum of data.json, so a comparison that went beyond scripts would report it as
  // damaged.
  writeFileSync(manifest(), JSON.stringify({ md5: { 'old.js': md5('old'), 'data.json': 'x' } }))
})
afterEach(() => rmSync(folder, { recursive: true, force: true }))

test('a changed script is found; data and unnamed scripts are not compared', async () => {
  writeFileSync(join(web(), 'unnamed.js'), 'x')
  expect(await damaged()).toEqual([])
  writeFileSync(join(web(), 'scripts/old.js'), 'o1d')
  expect(await damaged()).toEqual([join(web(), 'scripts/old.js')])
  // 'o1d', '{}' and 'x' have 3 + 2 + 1 = 6 bytes; the 'scripts' folder itself is not counted.
  expect(await folderReport(web())).toEqual({ fileCount: 3, size: 6 })
  expect(await folderReport(join(folder, 'ide'))).toBeNull()
})

test('a package takes the place of the whole folder, or changes nothing', async () => {
  const archive = zipSync({ 'scripts/new.js': strToU8('new') })
  const file = await savePackage(folder, 'web', archive)
  await expect(replaceFolder(folder, 'web', file, md5('other'))).rejects.toThrow('校验md5失败')
  const outside = zipSync({ '../../escaped.js': strToU8('x') })
  writeFileSync(file, outside)
  // The sum fits this time, so the refusal has to come from unpacking, which happens before the
  // old folder is touched.
  await expect(replaceFolder(folder, 'web', file, md5(outside))).rejects.toThrow()
  expect(readFileSync(join(web(), 'scripts/old.js'), 'utf8')).toBe('old')

  // Writes over the refused archive at the same path, so `file` still holds.
  await savePackage(folder, 'web', archive)
  await replaceFolder(folder, 'web', file, md5(archive))
  expect([existsSync(join(web(), 'scripts/old.js')), existsSync(file)]).toEqual([false, false])
  expect(JSON.parse(readFileSync(manifest(), 'utf8')).md5).toMatchObject({ 'new.js': md5('new') })
  expect(await damaged()).toEqual([])
})

test('who changes to another source while a package is being put in place still has the folder', async () => {
  const archive = zipSync({ 'scripts/new.js': strToU8('new') })
  const file = await savePackage(folder, 'web', archive)
  // Both are queued at once. The first deletes web.zip at its end, so the second fails on reading
  // it, before it would remove or move a folder.
  const both = [1, 2].map(() => replaceFolder(folder, 'web', file, md5(archive)))
  // The second begins when the package has gone to its place.
  await expect(both[1]).rejects.toThrow('读取md5失败')
  await both[0]
  expect(readFileSync(join(web(), 'scripts/new.js'), 'utf8')).toBe('new')
  expect(await damaged()).toEqual([])
})

test('a replacement that was cut short is put right', async () => {
  // The old folder has been moved aside and no new one has taken its name yet.
  renameSync(web(), `${web()}.old`)
  await restoreFolders(folder)
  expect(readFileSync(join(web(), 'scripts/old.js'), 'utf8')).toBe('old')
})
