import { accessSync, constants } from 'node:fs'
import { homedir } from 'node:os'
import { delimiter, join } from 'node:path'

const names = ['google-chrome', 'google-chrome-stable', 'chromium', 'chromium-browser', 'microsoft-edge']

const applications = ['Google Chrome', 'Microsoft Edge', 'Chromium']

const places: Partial<Record<NodeJS.Platform, string[]>> = {
  darwin: ['/Applications', join(homedir(), 'Applications')].flatMap(folder =>
    applications.map(name => join(folder, `${name}.app/Contents/MacOS`, name)),
  ),
  win32: [process.env.PROGRAMFILES, process.env['PROGRAMFILES(X86)'], process.env.LOCALAPPDATA].flatMap(
    folder =>
      folder
        ? [
            join(folder, 'Google/Chrome/Application/chrome.exe'),
            join(folder, 'Microsoft/Edge/Application/msedge.exe'),
          ]
        : [],
  ),
}

function runnable(file: string): boolean {
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}

/** The student's browsers, best first: the setting `TAVOMI_BROWSER` alone, else those on the PATH and in the usual places. */
export function findBrowsers(): string[] {
  const chosen = process.env.TAVOMI_BROWSER
  if (chosen) return [chosen].filter(runnable)
  const onPath = (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap(folder => names.map(name => join(folder, name)))
  return [...onPath, ...(places[process.platform] ?? [])].filter(runnable)
}

export const findBrowser = (): string | undefined => findBrowsers()[0]
