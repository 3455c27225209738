import { existsSync, mkdirSync, readFileSync, rmdirSync, rmSync } from 'node:fs'
import { mkdir, readdir, readFile, stat, writeFile } from 'node:fs/promises'
import { uptime } from 'node:os'
import { basename, dirname, join, resolve, sep } from 'node:path'
import { unzip } from 'fflate'
import { clearAway, writeWhole } from '#platform/disk/held-files'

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

/** False where only another account of the computer may write. A full disk has a message of its own. */
export function mayReplace({ folder }: Installation): boolean {
  const trial = join(folder, 'versions', `trial-${process.pid}`)
  try {
    mkdirSync(trial)
  } catch (error) {
    return !['EACCES', 'EPERM', 'EROFS'].includes((error as NodeJS.ErrnoException).code!)
  }
  try {
    rmdirSync(trial)
  } catch {
    // A virus scanner looks at it first.
    void clearAway(trial)
  }
  return true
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
    // Until it is the current one, another account that starts would take it for an old one.
    await noteUse(target)
    await unpack(await readFile(packageFile), target)
    if (!existsSync(join(target, 'dist/main/main.js'))) throw new Error('The package holds no application')
    const { os } = JSON.parse(await readFile(join(target, 'package.json'), 'utf8'))
    if (!os.includes(process.platform)) throw new Error(`The package is for ${os}`)
    await writeWhole(
      join(installation.folder, 'current.json'),
      JSON.stringify({ version, folder } satisfies Current),
    )
    await clearAway(join(target, users))
  } catch (error) {
    await clearVersion(target)
    throw error
  }
}

/** Holds a file for each process that runs a version, named after its id. */
const users = 'running'

async function noteUse(version: string): Promise<void> {
  const note = join(version, users, String(process.pid))
  await mkdir(dirname(note), { recursive: true })
  await writeFile(note, '')
  process.once('exit', () => {
    try {
      rmSync(note, { force: true })
    } catch {
      // Something holds it. It counts until the computer starts again.
    }
  })
}

function isRunning(id: number): boolean {
  try {
    return process.kill(id, 0)
  } catch (error) {
    // One of another account is there, but not ours to reach.
    return (error as NodeJS.ErrnoException).code === 'EPERM'
  }
}

const day = 24 * 60 * 60 * 1000

/** Another program may have the id of a process that was cut off. The clock may have been wrong by some hours. */
async function isFromBefore(note: string): Promise<boolean> {
  const started = Date.now() - uptime() * 1000
  const { mtimeMs = Date.now() } = (await stat(note).catch(() => undefined)) ?? {}
  return mtimeMs < started - day
}

async function isUsed(version: string): Promise<boolean> {
  for (const id of await readdir(join(version, users)).catch(() => []))
    if (isRunning(Number(id)) && !(await isFromBefore(join(version, users, id)))) return true
  return false
}

/** Known as the uninstaller knows them: a family may keep things of its own beside them. */
const isVersion = (folder: string) => [users, 'dist/main'].some(name => existsSync(join(folder, name)))

/** What something still holds must be known as a version at the next start: the folder of its users goes last. */
async function clearVersion(folder: string): Promise<void> {
  await mkdir(join(folder, users), { recursive: true }).catch(() => {})
  const rest = async () => (await readdir(folder).catch(() => [])).filter(name => name !== users)
  for (const name of await rest()) await clearAway(join(folder, name))
  if (!(await rest()).length) await clearAway(folder)
}

/**
 * Takes away what no start needs any more. Another account of the computer may still use an old version.
 * @param running the program folder of this process, which is noted down as used
 */
export async function removeOldVersions(installation: Installation, running: string): Promise<void> {
  const versions = join(installation.folder, 'versions')
  const own = basename(running)
  const isHere = existsSync(join(versions, own))
  // Who may write nothing here removes nothing either.
  if (isHere) await noteUse(join(versions, own)).catch(() => {})
  // A newer program from elsewhere runs: no start will take any of these again.
  const kept = isHere ? [own, current(installation).folder] : []
  for (const name of await readdir(versions).catch(() => [])) {
    const folder = join(versions, name)
    if (!kept.includes(name) && isVersion(folder) && !(await isUsed(folder))) await clearVersion(folder)
  }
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
