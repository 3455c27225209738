import { accessSync, constants, statSync } from 'node:fs'
import { delimiter, join } from 'node:path'

export interface Platform {
  os: NodeJS.Platform
  /** Folder of the tools that come with the application. */
  toolsFolder: string
  environment: Record<string, string | undefined>
}

/** Where the Python interpreter may be, best first: the setting, the one that comes along, the PATH. */
export function interpreterPlaces({ os, toolsFolder, environment }: Platform): string[] {
  if (environment.TAVOMI_PYTHON) return [environment.TAVOMI_PYTHON]
  const shipped = {
    darwin: join(toolsFolder, 'Python3/bin/python3'),
    win32: join(toolsFolder, 'Python3', 'python.exe'),
  }[os as string]
  const name = os === 'win32' ? 'python.exe' : 'python3'
  const onPath = (environment.PATH ?? '')
    .split(delimiter)
    .filter(Boolean)
    .map(folder => join(folder, name))
  return [...(shipped ? [shipped] : []), ...onPath]
}

export function findInterpreter(platform: Platform): string | undefined {
  return interpreterPlaces(platform).find(runnable)
}

function runnable(file: string): boolean {
  try {
    accessSync(file, constants.X_OK)
    return statSync(file).isFile()
  } catch {
    return false
  }
}
