import { execFileSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { entry } from './linux.js'

const place = mkdtempSync(join(tmpdir(), 'tavomi-linux-'))
const folder = join(place, '我的 软件/塔沃米优')
mkdirSync(folder, { recursive: true })
writeFileSync(join(folder, '塔沃米优'), '#!/bin/sh\necho started', { mode: 0o755 })
afterAll(() => rmSync(place, { recursive: true }))

test.for([
  ['the file', [join(folder, '塔沃米优.desktop')]],
  ['its folder', [folder]],
  ['its folder, cut up at the spaces', folder.split(' ')],
] as const)('a double click starts the client where the file manager names %s', ([, words]) => {
  const [, script] = /^Exec=\/bin\/sh -c '(.*)' %k$/m.exec(entry)!
  const output = execFileSync('/bin/sh', ['-c', script!.replaceAll('%%', '%'), ...words], {
    encoding: 'utf8',
  })
  expect(output).toBe('started\n')
})
