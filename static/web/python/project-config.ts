import type { ProjectEntry } from '#main/python/project-folder'
import { splitName } from './file-names'

/** One open tab, as the project's settings remember it. */
export interface OpenFile {
  fileName: string
  relativeRoute: string
  select: boolean
}

/** What the file ".pyConf" holds. It travels with the project; keys that nobody here knows stay in it. */
export interface ProjectConfig {
  projectName: string
  openFiles?: OpenFile[]
  [other: string]: unknown
}

export type FileType = 'file' | 'image'

const types: Record<string, FileType> = {
  '.png': 'image',
  '.jpg': 'image',
  '.jpeg': 'image',
  '.py': 'file',
  '.txt': 'file',
  '.js': 'file',
}

/** How a file opens, or nothing for one that can't be shown. */
export function fileType(name: string): FileType | undefined {
  const ending = splitName(name)[1].toLowerCase()
  return Object.hasOwn(types, ending) ? types[ending] : undefined
}

/** All files, those of a folder where the folder stands. */
export function filesOf(entries: ProjectEntry[]): ProjectEntry[] {
  return entries.flatMap(entry => (entry.children ? filesOf(entry.children) : [entry]))
}

export function findEntry(entries: ProjectEntry[], route: string | undefined): ProjectEntry | undefined {
  for (const entry of entries) {
    const found = entry.route === route ? entry : findEntry(entry.children ?? [], route)
    if (found) return found
  }
}

function firstProgram(files: ProjectEntry[]): ProjectEntry | undefined {
  return files.find(({ name }) => splitName(name)[1] === '.py')
}

/**
 * The settings by which a project opens. What the student has closed stays closed, but tabs that name other files than
 * the project has give way to all of them, the first one shown. A project without settings opens its first program, if it has one.
 */
export function openingConfig(
  stored: Record<string, unknown> | undefined,
  files: ProjectEntry[],
  name: string,
): ProjectConfig {
  if (!stored) {
    const program = firstProgram(files)
    return program ? { projectName: name, openFiles: openFiles([program], program) } : { projectName: name }
  }
  const projectName = typeof stored.projectName === 'string' ? stored.projectName : ''
  const open = Array.isArray(stored.openFiles) ? (stored.openFiles as Partial<OpenFile>[]) : []
  const routes = new Set(files.map(({ route }) => route))
  const fits = open.length > 0 && open.every(file => routes.has(file?.relativeRoute ?? ''))
  return inOrder({
    ...stored,
    projectName,
    openFiles: fits ? (open as OpenFile[]) : openFiles(files, files[0]),
  })
}

/** The settings after a change of the open tabs. */
export function withTabs(
  config: ProjectConfig,
  tabs: { route: string }[],
  shown: { route: string } | undefined,
): ProjectConfig {
  return inOrder({ ...config, openFiles: openFiles(tabs, shown) })
}

function openFiles(tabs: { route: string }[], shown: { route: string } | undefined): OpenFile[] {
  return tabs.map(tab => ({
    fileName: nameOf(tab.route),
    relativeRoute: tab.route,
    select: tab.route === shown?.route,
  }))
}

function inOrder({ projectName, openFiles, ...others }: ProjectConfig): ProjectConfig {
  return { projectName, openFiles, ...others }
}

export function nameOf(route: string): string {
  return route.slice(route.lastIndexOf('/') + 1)
}

/** Route of the folder that holds an entry. */
export function folderOf(route: string): string {
  return route.slice(0, Math.max(0, route.lastIndexOf('/')))
}
