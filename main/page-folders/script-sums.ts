/*
 * Finds scripts that differ from the sums in the manifest, and counts the files and bytes of a
 * folder. Both ways go through filesOf, which lists files at any depth and rejects when the folder
 * cannot be read: damagedScripts then goes on as if it were empty, while folderReport answers
 * null.
 */
import { createHash } from 'node:crypto'
import { readdir, readFile, stat } from 'node:fs/promises'
import { basename, join } from 'node:path'

/** Beside the folders; the build writes it. */
export const manifestName = 'staticInfo.json'

export interface FolderReport {
  fileCount: number
  size: number
}

async function filesOf(folder: string): Promise<string[]> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true })
  return entries.filter(entry => entry.isFile()).map(entry => join(entry.parentPath, entry.name))
}

/** The scripts below `folders` whose sum is not the manifest's. Scripts that it does not name are passed over. */
export async function damagedScripts(manifest: string, folders: string[]): Promise<string[]> {
  // Without a readable manifest there is nothing to compare with, so the result is an empty list
  // and not an error.
  const sums = await readFile(manifest, 'utf8')
    .then(text => JSON.parse(text).md5 as Record<string, string>)
    .catch(() => undefined)
  if (!sums) return []
  const damaged: string[] = []
  for (const folder of folders)
    for (const file of await filesOf(folder).catch(() => [])) {
      // Sums go by the bare file name: 'web/scripts/old.js' is looked up as 'old.js'.
      const expected = file.endsWith('.js') && Object.hasOwn(sums, basename(file)) && sums[basename(file)]
      if (!expected) continue
      // Hashed as decoded text, just as scriptSums does when the manifest is renewed; both must
      // read alike for the sums to match.
      const text = await readFile(file, 'utf8').catch(() => undefined)
      if (text !== undefined && md5(text) !== expected) damaged.push(file)
    }
  return damaged
}

export async function folderReport(folder: string): Promise<FolderReport | null> {
  try {
    const sizes = await Promise.all((await filesOf(folder)).map(async file => (await stat(file)).size))
    return { fileCount: sizes.length, size: sizes.reduce((sum, size) => sum + size, 0) }
  } catch {
    return null
  }
}

export function md5(content: string | Uint8Array): string {
  return createHash('md5').update(content).digest('hex')
}
