import { existsSync, readFileSync } from 'node:fs'
import { mkdir, open, readdir, readFile, writeFile } from 'node:fs/promises'
import { basename, dirname, join, resolve, sep } from 'node:path'
import { unzip } from 'fflate'
import { clearAway, renameHeld } from '#platform/disk/held-files'

/**
 * An installation is a folder with the versions in folders of their own, a start script, and `current.json`, which
 * names the version to start. Installing makes a new folder and writes that file last, so whatever breaks it leaves
 * the old version or the new one, whole.
 */
export interface Installation {
  folder: string
}

export interface Current {
  version: string
  /** Name of the folder below `versions/`. */
  folder: string
}

/** The installation that a running program belongs to; none for a clone of the repository. */
export function installationOf(programFolder: string): Installation | undefined {
  const folder = resolve(programFolder, '../..')
  return existsSync(join(folder, 'current.json')) ? { folder } : undefined
}

export function current({ folder }: Installation): Current {
  return JSON.parse(readFileSync(join(folder, 'current.json'), 'utf8'))
}

export function programFolder(installation: Installation): string {
  return join(installation.folder, 'versions', current(installation).folder)
}

/** Unpacks a package beside what runs and makes it the version of the next start. */
export async function install(
  installation: Installation,
  packageFile: string,
  version: string,
): Promise<void> {
  const versions = join(installation.folder, 'versions')
  // The same version can come again, to replace a damaged one.
  const folder = `${version}-${Date.now().toString(36)}`
  const target = join(versions, folder)
  try {
    await unpack(await readFile(packageFile), target)
    if (!existsSync(join(target, 'dist/main/main.js'))) throw new Error('The package holds no application')
    const { os } = JSON.parse(await readFile(join(target, 'package.json'), 'utf8'))
    if (!os.includes(process.platform)) throw new Error(`The package is for ${os}`)
    await writeWhole(
      join(installation.folder, 'current.json'),
      JSON.stringify({ version, folder } satisfies Current),
    )
  } catch (error) {
    await clearAway(target)
    throw error
  }
}
/** Takes away what no start needs any more. Call it when the current version runs. */
export async function removeOldVersions(installation: Installation): Promise<void> {
  const kept = current(installation).folder
  const versions = join(installation.folder, 'versions')
  for (const name of await readdir(versions)) if (name !== kept) await clearAway(join(versions, name))
}

/** Archives of ours note no rights. The first is started by the terminal on macOS. */
const programs = new Set(['spawn-helper', 'python3', 'avrdude'])

/** Extracts an archive into a folder; an entry that leads out of it fails the whole. */
export async function unpack(archive: Uint8Array, folder: string): Promise<void> {
  const files = await new Promise<Record<string, Uint8Array>>((done, fail) =>
    unzip(archive, (error, entries) => (error ? fail(error) : done(entries))),
  )
  const inside = resolve(folder) + sep
  const targets = Object.entries(files).map(([name, content]) => ({
    file: resolve(folder, name),
    name,
    content,
  }))
  const outside = targets.find(({ file }) => !`${file}${sep}`.startsWith(inside))
  if (outside) throw new Error(`The archive leads out of its folder: ${outside.name}`)
  await mkdir(folder, { recursive: true })
  for (const { file, name, content } of targets) {
    if (name.endsWith('/')) await mkdir(file, { recursive: true })
    else {
      await mkdir(dirname(file), { recursive: true })
      // Flushed: a power cut would leave empty files, and nothing that starts.
      await writeFile(file, content, { mode: programs.has(basename(file)) ? 0o755 : 0o644, flush: true })
    }
  }
}

/** Written beside, flushed and renamed: a reader finds the old text or the new one. */
export async function writeWhole(file: string, text: string): Promise<void> {
  const beside = `${file}.new`
  const handle = await open(beside, 'w')
  try {
    await handle.writeFile(text)
    await handle.sync()
  } finally {
    await handle.close()
  }
  await renameHeld(beside, file)
}
