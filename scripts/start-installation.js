// Starts the newest version that an installation has. An update changes the name of the one to start, never what runs.
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'

function versionIn(place) {
  try {
    const { version, folder } = JSON.parse(readFileSync(join(place, 'current.json'), 'utf8'))
    return { version, program: join(place, 'versions', folder, 'dist/main/main.js') }
  } catch {
    // No update has come yet.
    return undefined
  }
}

const own = versionIn(import.meta.dirname)
// Where the application itself must stay as it is, updates lie elsewhere. One of the same version has repaired it.
const updated = process.env.TAVOMI_UPDATES && versionIn(process.env.TAVOMI_UPDATES)
const isNewest =
  updated &&
  existsSync(updated.program) &&
  updated.version.localeCompare(own.version, undefined, { numeric: true }) >= 0
await import(pathToFileURL((isNewest ? updated : own).program).href)
