import { homedir } from 'node:os'
import { join, resolve } from 'node:path'

const places: Partial<Record<NodeJS.Platform, string>> = {
  win32: process.env.APPDATA,
  darwin: join(homedir(), 'Library/Application Support'),
}

/** Settings, courseware, the Python project and the browser's profile lie here. The setting `TAVOMI_FOLDER` moves it. */
export const userDataFolder = resolve(
  process.env.TAVOMI_FOLDER ||
    join(places[process.platform] ?? process.env.XDG_CONFIG_HOME ?? join(homedir(), '.config'), 'tavomi'),
)

/** Downloaded files of the lessons. Pages find them under `/courseware/`. */
export const coursewareFolder = join(userDataFolder, 'courseware')
