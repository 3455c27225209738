import { access, lstat, mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import nodePath, { dirname, join } from 'node:path'

export interface ProjectEntry {
  name: string
  /** Path inside the project with "/" between its parts; that of the project itself is empty. */
  route: string
  /** Only folders have them. */
  children?: ProjectEntry[]
}

export interface ScannedProject {
  entries: ProjectEntry[]
  /** The record of the project's settings; undefined when there is none that can be read. */
  config?: Record<string, unknown>
  /** There was no folder. An empty one is there now. */
  missing: boolean
}

export const configName = '.pyConf'
const byName = new Intl.Collator('zh-CN', { numeric: true }).compare

/**
 * The student's Python project, a folder of files. Every call waits for the ones before it and sees what they have
 * done. Files are written beside and renamed, so that a crash leaves the old text or the new one.
 */
export function projectFolder(folder: string) {
  let last: Promise<unknown> = Promise.resolve()
  function inTurn<Value>(work: () => Promise<Value>): Promise<Value> {
    const done = last.then(work)
    last = done.catch(() => {})
    return done
  }

  async function store(file: string, content: string | Uint8Array): Promise<void> {
    const beside = `${folder}.new`
    await writeFile(beside, content)
    await rename(beside, file)
  }

  return {
    scan: (): Promise<ScannedProject> =>
      inTurn(async () => {
        const missing = (await mkdir(folder, { recursive: true })) !== undefined
        const config = await readFile(join(folder, configName), 'utf8').then(parseRecord, () => undefined)
        return { entries: await entriesOf(folder, ''), config, missing }
      }),

    read: (route: string): Promise<Uint8Array> => inTurn(async () => readFile(await locate(folder, route))),

    /** Gives a file a new text. One that is no longer there does not come back. */
    write: (route: string, text: string): Promise<void> =>
      inTurn(async () => {
        const file = await locate(folder, route)
        await access(file)
        await store(file, text)
      }),

    writeConfig: (config: object): Promise<void> =>
      inTurn(() => store(join(folder, configName), JSON.stringify(config))),

    /** Fails with the code "EEXIST" when the name is taken. */
    create: (route: string, kind: 'file' | 'folder'): Promise<void> =>
      inTurn(async () => {
        const path = await locate(folder, route)
        await mkdir(dirname(path), { recursive: true })
        if (kind === 'folder') await mkdir(path)
        else await writeFile(path, '', { flag: 'wx' })
      }),

    /** Fails with the code "EEXIST" when the new route is taken. */
    rename: (route: string, newRoute: string): Promise<void> =>
      inTurn(async () => {
        const [from, to] = [await locate(folder, route), await locate(folder, newRoute)]
        if (await exists(to)) throw Object.assign(new Error('The name is taken'), { code: 'EEXIST' })
        await rename(from, to)
      }),

    /** With the last entry the project's settings go too. */
    remove: (route: string): Promise<void> =>
      inTurn(async () => {
        await rm(await locate(folder, route), { recursive: true })
        if ((await readdir(folder)).join() === configName) await rm(join(folder, configName))
      }),

    /** Puts files below a folder of the project, in place of those of the same names. */
    importFiles: (target: string, files: { route: string; bytes: Uint8Array }[]): Promise<void> =>
      inTurn(async () => {
        const wanted = files.filter(({ route }) => nodePath.posix.basename(route) !== configName)
        const paths = await Promise.all(
          wanted.map(({ route }) => locate(folder, target ? `${target}/${route}` : route)),
        )
        for (const [index, { bytes }] of wanted.entries()) {
          await mkdir(dirname(paths[index]!), { recursive: true })
          await store(paths[index]!, bytes)
        }
      }),
  }
}

/** The path of a route. One that leads out of the folder, by its parts or by a link, is refused. */
export async function locate(folder: string, route: string): Promise<string> {
  if (!staysInside(route)) throw new Error('The route leads out of the project')
  let path = folder
  for (const part of route.split('/')) {
    path = join(path, part)
    const found = await lstat(path).catch(() => undefined)
    if (found?.isSymbolicLink()) throw new Error('The route leads over a link')
  }
  return path
}

/** Whether a route names something below its folder, by the rules of the system that `path` stands for. */
export function staysInside(
  route: string,
  path: Pick<typeof nodePath, 'join' | 'relative' | 'sep'> = nodePath,
) {
  const start = path.join(path.sep, 'project')
  const inside = path.relative(start, path.join(start, route)).split(path.sep)
  return route !== '' && !route.includes('\0') && !inside.includes('..') && inside.join('/') === route
}

async function entriesOf(folder: string, route: string): Promise<ProjectEntry[]> {
  const found = await readdir(folder, { withFileTypes: true })
  // Neither links nor the project's settings are for the student.
  const shown = found.filter(entry => (entry.isFile() || entry.isDirectory()) && entry.name !== configName)
  return Promise.all(
    shown
      .sort((one, other) => byName(one.name, other.name))
      .map(async entry => {
        const own = { name: entry.name, route: route + entry.name }
        if (entry.isFile()) return own
        return { ...own, children: await entriesOf(join(folder, entry.name), `${own.route}/`) }
      }),
  )
}

function parseRecord(text: string): Record<string, unknown> | undefined {
  try {
    const record = JSON.parse(text)
    return record && typeof record === 'object' && !Array.isArray(record) ? record : undefined
  } catch {
    return undefined
  }
}

function exists(path: string): Promise<boolean> {
  return access(path).then(
    () => true,
    () => false,
  )
}
