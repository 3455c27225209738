/*
 * Puts a shell script called `apt-get` first on the PATH, which records its calls and fails by
 * plan; the record then shows which steps `installDebian` repeated.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { installDebian } from './setup.js'

test('another installation is waited for, and another failure is not', () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-apt-'))
  const calls = () => readFileSync(join(folder, 'calls'), 'utf8').trim().split('\n')
  // Each of its steps finds a lock at first.
  writeFileSync(
    join(folder, 'apt-get'),
    `#!/bin/sh
echo "$*" >> '${folder}/calls'
test "$4" = missing && echo 'E: Unable to locate package missing' >&2 && exit 100
test "$(grep -cFx -e "$*" '${folder}/calls')" -gt 1 && exit
echo "E: Could not get lock /var/lib/apt/lists/lock. It is held by process 1 (apt-get)" >&2
exit 100`,
    { mode: 0o755 },
  )
  // The old PATH stays behind the folder, since the script needs `grep`.
  vi.stubEnv('PATH', `${folder}:${process.env.PATH}`)
  vi.spyOn(console, 'error').mockImplementation(() => {})
  expect(installDebian('tool')).toBe(true)
  // A call writes its line before counting: the first finds one and reports the lock, the second
  // finds two and succeeds.
  expect(calls()).toEqual(['-qq update', '-qq update', '-qq install -y tool', '-qq install -y tool'])
  expect(installDebian('missing')).toBe(false)
  vi.unstubAllEnvs()
  rmSync(folder, { recursive: true })
})
