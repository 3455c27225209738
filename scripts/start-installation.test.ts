/*
 * Runs the real start script in a process of its own, in throwaway folders whose main program
 * prints its folder and version, so that the output tells which one was started. The table calls
 * `started` while the tests are being collected; its rows then compare strings.
 */
import { execFileSync } from 'node:child_process'
import { cpSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'

/** What starts when this version is installed, and that update of it lies in the user's folder. */
function started(own: string, updated?: string, isWhole = true): string {
  const place = mkdtempSync(join(tmpdir(), 'tavomi-start-'))
  const write = (path: string, text: string) => {
    mkdirSync(dirname(join(place, path)), { recursive: true })
    writeFileSync(join(place, path), text)
  }
  const install = (where: string, version: string, isWhole = true) => {
    write(`${where}/current.json`, JSON.stringify({ version, folder: 'a' }))
    // Without this file, `current.json` names a program that is not there.
    if (isWhole) write(`${where}/versions/a/dist/main/main.js`, `console.log('${where} ${version}')`)
  }
  install('own', own)
  if (updated) install('updates', updated, isWhole)
  // The script looks for `current.json` beside itself, hence the copy; `.mjs` makes it a module
  // without a package.json.
  cpSync(join(import.meta.dirname, 'start-installation.js'), join(place, 'own/start.mjs'))
  const env = { ...process.env, TAVOMI_UPDATES: join(place, 'updates') }
  const output = execFileSync(process.execPath, [join(place, 'own/start.mjs')], { env, encoding: 'utf8' })
  rmSync(place, { recursive: true })
  return output.trim()
}

// 1.10.0 against 1.9.0 needs comparison by number: as plain text, 1.1 would come before 1.9.
test.for([
  ['without an update', started('1.9.0'), 'own 1.9.0'],
  ['after an update', started('1.9.0', '1.10.0'), 'updates 1.10.0'],
  ['after a repair', started('1.9.0', '1.9.0'), 'updates 1.9.0'],
  ['after a newer application has been put in its place', started('1.10.0', '1.9.0'), 'own 1.10.0'],
  ['when somebody has cleared the updates away', started('1.9.0', '1.10.0', false), 'own 1.9.0'],
])('%s the newest whole version starts', ([, found, wanted]) => expect(found).toBe(wanted))
