import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { BrowserProcess, BrowserStartError } from './browser-process'
import { Shell, type ShellOptions } from './shell'

/** Notes its start, then does what the test says. */
function standIn(folder: string, program: string): string {
  const file = join(folder, 'browser.cjs')
  const start = `#!${process.execPath}
    const fs = require('fs')
    const starts = ${JSON.stringify(join(folder, 'starts'))}
    fs.appendFileSync(starts, '.')`
  writeFileSync(file, `${start}\n${program}`, { mode: 0o755 })
  return file
}

const answers = `
  let text = ''
  fs.createReadStream('', { fd: 3 }).on('data', data => {
    const calls = (text += data).split('\\0')
    text = calls.pop()
    for (const { id } of calls.map(JSON.parse))
      fs.writeSync(4, JSON.stringify({ id, result: { userAgent: 'Stand-in' } }) + '\\0')
  }).on('end', () => process.exit())`

test('a browser that has updated itself ends once or twice before it can be driven', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-browser-'))
  const starts = () => readFileSync(join(folder, 'starts'), 'utf8').length
  const options = { profile: join(folder, 'profile'), headless: true, switches: [] }
  const history = join(options.profile, 'Default/History')
  mkdirSync(join(options.profile, 'Default'), { recursive: true })
  writeFileSync(history, 'http://127.0.0.1/?token=1')

  const renewed = standIn(folder, `if (fs.statSync(starts).size < 3) process.exit(0)\n${answers}`)
  const browser = await BrowserProcess.start({ ...options, executable: renewed })
  expect([browser.userAgent, starts(), existsSync(history)]).toEqual(['Stand-in', 3, false])
  browser.program.kill()

  // One that fails would fail again.
  const broken = standIn(folder, 'process.exit(1)')
  await expect(BrowserProcess.start({ ...options, executable: broken })).rejects.toThrow(BrowserStartError)
  expect(starts()).toBe(4)
  rmSync(folder, { recursive: true })
})

test('when a browser does not start, the next one is taken', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-browser-'))
  const executables = ['process.exit(1)', answers].map((program, index) => {
    mkdirSync(join(folder, String(index)))
    return standIn(join(folder, String(index)), program)
  })
  const shell = await Shell.start({
    ...{ executables, folder, pages: folder, headless: true, switches: [], ownSwitches: [] },
    ...{ trusted: [], folders: {}, stores: {}, capabilities: {} },
  } as unknown as ShellOptions)
  const { userAgent, options } = await shell.engine('ours')
  expect([userAgent, options.executable]).toEqual(['Stand-in', executables.at(-1)])
  await shell.end()
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
})
