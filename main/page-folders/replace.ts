import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { inTurn } from '#common/in-turn'
import { clearAway, replaceHeld, restoreHeld, writeWhole } from '#platform/disk/held-files'
import { unpack } from '#platform/updater/installed-versions'
import { manifestName, md5 } from './script-sums'

export const pageFolders = ['web', 'ide'] as const
export type PageFolder = (typeof pageFolders)[number]

/** An update that takes the place of another one must not clear away what that is just putting in place. */
const oneByOne = inTurn()

/** Puts a package in a folder's place. The new content is whole before the old one goes. */
export const replaceFolder = (...given: Parameters<typeof replace>): Promise<void> =>
  oneByOne(() => replace(...given))

async function replace(
  staticFolder: string,
  name: PageFolder,
  packageFile: string,
  sum: string,
): Promise<void> {
  const archive = await readFile(packageFile).catch(() => undefined)
  if (!archive) throw new Error('读取md5失败')
  if (md5(archive) !== sum) throw new Error('校验md5失败')
  const folder = join(staticFolder, name)
  const fresh = `${folder}.new`
  const old = `${folder}.old`
  for (const left of [fresh, old]) await rm(left, { recursive: true, force: true, maxRetries: 5 })
  try {
    await unpack(archive, fresh)
    const before = await scriptSums(folder)
    await replaceHeld(folder, fresh, old)
    await renewManifest(join(staticFolder, manifestName), before, await scriptSums(folder))
  } finally {
    await clearAway(fresh)
  }
  for (const left of [old, packageFile]) await clearAway(left)
}

export async function restoreFolders(staticFolder: string): Promise<void> {
  for (const name of pageFolders) {
    const folder = join(staticFolder, name)
    await restoreHeld(folder, `${folder}.old`)
  }
}

async function scriptSums(folder: string): Promise<Record<string, string>> {
  await mkdir(folder, { recursive: true })
  const scripts = (await readdir(folder, { recursive: true })).filter(name => name.endsWith('.js'))
  const sums = await Promise.all(
    scripts.map(async name => [basename(name), md5(await readFile(join(folder, name), 'utf8'))]),
  )
  return Object.fromEntries(sums)
}

/** The file check would take the new scripts for damaged ones. */
async function renewManifest(
  file: string,
  before: Record<string, string>,
  after: Record<string, string>,
): Promise<void> {
  const manifest = await readFile(file, 'utf8').then(JSON.parse, () => ({ md5: {}, staticInfo: {} }))
  for (const name of Object.keys(before)) delete manifest.md5[name]
  Object.assign(manifest.md5, after)
  await writeWhole(file, JSON.stringify(manifest))
}

/** Kept beside the folders until it is in place, so that a broken installation need not load it again. */
export async function savePackage(
  staticFolder: string,
  name: PageFolder,
  content: Uint8Array,
): Promise<string> {
  const file = packagePath(staticFolder, name)
  await writeFile(file, content)
  return file
}

export function packagePath(staticFolder: string, name: PageFolder): string {
  return join(staticFolder, `${name}.zip`)
}
