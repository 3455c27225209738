/*
 * Checks how a browser is started, passed over or given up, with small Node programs in the
 * browser's place. `standIn` writes such a program, which adds a dot to the file `starts` at each
 * run, so the file's length is the number of starts. The program in `answers` speaks the pipe
 * protocol and ends in the open declaration `closing, refused`; text put after it picks a call to
 * refuse, or one at which the window goes away. The first test drives `BrowserProcess` directly,
 * the later ones go through a shell.
 */
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import {
  BrowserForbiddenError,
  BrowserOutdatedError,
  BrowserProcess,
  BrowserStartError,
} from './browser-process'
import { pageOrigin } from './page-server'
import { Shell, type ShellOptions } from './shell'

/** Notes its start, then does what the test says. */
function standIn(folder: string, program: string): string {
  const file = join(folder, 'browser.cjs')
  const start = `#!${process.execPath}
    const fs = require('fs')
    const starts = ${JSON.stringify(join(folder, 'starts'))}
    fs.appendFileSync(starts, '.')`
  // The mode counts only when the file is created. A later program in the same folder replaces the
  // text and keeps the mode, and the count of starts goes on.
  writeFileSync(file, `${start}\n${program}`, { mode: 0o755 })
  return file
}

/** Can be driven, as far as one window needs it. */
const answers = `
  const say = message => fs.writeSync(4, JSON.stringify(message) + '\\0')
  let text = ''
  fs.createReadStream('', { fd: 3 }).on('data', data => {
    const calls = (text += data).split('\\0')
    text = calls.pop()
    for (const { id, sessionId, method, params } of calls.map(JSON.parse)) {
      const targetInfo = { type: 'page', targetId: '1', url: params?.url }
      if (method === closing) {
        say({ method: 'Target.detachedFromTarget', params: { sessionId } })
        say({ method: 'Target.targetDestroyed', params: targetInfo })
        continue
      }
      if (method === 'Target.createTarget') say({ method: 'Target.targetCreated', params: { targetInfo } })
      if (method === 'Target.attachToTarget') attach(targetInfo)
      const result = { userAgent, sessionId: '2', result: { value: true } }
      say({ id, sessionId, ...(method === refused ? { error: { message: 'Not allowed' } } : { result }) })
      if (method === 'Browser.close') process.exit()
    }
  }).on('end', () => process.exit())
  const attach = targetInfo => say({ method: 'Target.attachedToTarget', params: { sessionId: '2', targetInfo } })
  var userAgent = 'Stand-in'
  var closing, refused`

/** A rule of the computer keeps everybody from its pages. */
const forbidsPages = `${answers} = 'Target.attachToTarget'`

test('a browser that has updated itself ends once or twice before it can be driven', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-browser-'))
  const starts = () => readFileSync(join(folder, 'starts'), 'utf8').length
  const options = { profile: join(folder, 'profile'), headless: true, switches: [], oldest: 103 }
  const history = join(options.profile, 'Default/History')
  mkdirSync(join(options.profile, 'Default'), { recursive: true })
  writeFileSync(history, 'http://127.0.0.1/?token=1')

  // The dot is added before this check: the first two starts see sizes 1 and 2 and end with code
  // 0, the third sees 3 and stays.
  const renewed = standIn(folder, `if (fs.statSync(starts).size < 3) process.exit(0)\n${answers}`)
  const browser = await BrowserProcess.start({ ...options, executable: renewed })
  // This user agent names no Chrome version, which gives NaN, and NaN is not less than 103, so the
  // browser does not count as too old.
  expect([browser.userAgent, starts(), existsSync(history)]).toEqual(['Stand-in', 3, false])
  browser.program.kill()

  // One that fails would fail again.
  const broken = standIn(folder, 'process.exit(1)')
  await expect(BrowserProcess.start({ ...options, executable: broken })).rejects.toThrow(BrowserStartError)
  expect(starts()).toBe(4)

  // Nor does one get ready that ends well each time.
  const forbidden = standIn(folder, 'process.exit()')
  // The first reading, 0, puts the deadline at 10,000 milliseconds and the next, 11,000, is past
  // it, so the error comes after one start instead of ten seconds of them.
  const clock = vi.spyOn(performance, 'now').mockReturnValueOnce(0).mockReturnValue(11_000)
  await expect(BrowserProcess.start({ ...options, executable: forbidden })).rejects.toThrow(
    BrowserForbiddenError,
  )
  clock.mockRestore()
  rmSync(folder, { recursive: true })
})

/** Opens a window as a start with these browsers does. */
async function start(folder: string, executables: string[]) {
  // The list of browsers is copied, because the choice among them sorts it and takes out those
  // that fail, in place.
  const shell = await Shell.start({
    ...{
      executables: [...executables],
      folder,
      pages: folder,
      headless: true,
      switches: [],
      ownSwitches: [],
      oldestBrowser: 103,
    },
    ...{ trusted: [], folders: {}, stores: {}, capabilities: {}, products: '' },
  } as unknown as ShellOptions)
  const events: unknown[] = []
  shell.events.on('notOpened', error => events.push(error))
  shell.events.on('lost', what => events.push(what))
  const window = shell.openWindow({ name: 'main', address: pageOrigin, size: [100, 100] })
  await window.answer()
  const isOpen = window.open
  await shell.end()
  return { isOpen, events }
}

// Each browser fails at a different point: at its start, when the page is attached to, and at its
// version, 102 against an oldest of 103.
test.for([
  ['does not start', 'process.exit(1)', BrowserStartError],
  ['lets nobody at its pages', forbidsPages, BrowserForbiddenError],
  ['is too old for the pages', `${answers}; userAgent = 'Mozilla/5.0 Chrome/102.0.1'`, BrowserOutdatedError],
] as const)('when a browser %s, the next one is taken, at once from then on', async ([, program, error]) => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-browser-'))
  const [bad, good] = [program, answers].map((program, index) => {
    mkdirSync(join(folder, String(index)))
    return standIn(join(folder, String(index)), program)
  }) as [string, string]
  const starts = () => [0, 1].map(index => readFileSync(join(folder, String(index), 'starts'), 'utf8').length)
  // The first round tries the bad browser and then the good one. The second has a new shell on the
  // same folder, where the one that worked is remembered, so only the good one's count goes up.
  for (const expected of [
    [1, 1],
    [1, 2],
  ]) {
    expect(await start(folder, [bad, good])).toEqual({ isOpen: true, events: [] })
    expect(starts()).toEqual(expected)
  }
  expect(await start(folder, [bad])).toEqual({ isOpen: false, events: [expect.any(error)] })
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
})

test('a window that is closed while it opens has not failed', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-browser-'))
  // At this call the program reports the page as detached and destroyed and gives no answer.
  // Neither a failed opening nor a lost window may be reported then.
  const browser = standIn(folder, `${answers}; closing = 'Page.enable'`)
  expect(await start(folder, [browser])).toEqual({ isOpen: false, events: [] })
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
})
