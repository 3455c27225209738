/*
 * Runs a real interpreter on a project in a temporary folder, to show that a module written in GBK
 * can be imported and that `replace` resolves only after the running program has ended.
 */
import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import type { PageContext } from '#platform/shell/page-context'

test('a program runs with all that it imports, and ends before another project opens', async () => {
  const userData = mkdtempSync(join(tmpdir(), 'tavomi-python-'))
  // The project folder's path is fixed when its module loads, so the variable has to be set before
  // the imports below.
  vi.stubEnv('TAVOMI_FOLDER', userData)
  const { python } = await import('./python')
  const { pythonProject, pythonProjectFolder } = await import('./python-project')
  mkdirSync(pythonProjectFolder, { recursive: true })
  writeFileSync(
    join(pythonProjectFolder, 'a.py'),
    'import moon, time\nprint("runs", flush=True)\ntime.sleep(60)',
  )

  // As an older Chinese Windows writes it.
  writeFileSync(
    join(pythonProjectFolder, 'moon.py'),
    Buffer.concat([Buffer.from('print("'), Buffer.of(0xd4, 0xc2), Buffer.from('")')]),
  )
  let heard = ''
  let ended = false
  const page = { signal: new AbortController().signal } as PageContext
  const run = python(page).run(1, 'a.py', text => (heard += text))
  void run.then(() => (ended = true))
  // Once this text is there the program sleeps for 60 seconds, so it cannot have ended by itself
  // when `ended` is checked.
  await expect.poll(() => heard).toMatch(/月\s+runs/)
  await pythonProject().load({ type: 1, res: 'print(1)', fileName: 'b.py' })
  await pythonProject().replace()
  expect([ended, readdirSync(pythonProjectFolder)]).toEqual([true, ['b.py']])
  rmSync(userData, { recursive: true })
})
