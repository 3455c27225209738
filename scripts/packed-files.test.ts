import { mkdirSync, mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join, relative } from 'node:path'
import { expect, test } from 'vitest'
import { allowTerminal, packedFiles } from './packed-files.js'

const helper = 'node_modules/node-pty/prebuilds/darwin-arm64/spawn-helper'
const everywhere = ['dist/main/main.js', 'static/Python3/lib/lib.o', 'static/arduino/avr/avrdude']

test('an installation brings what its system needs, the tools of the operator and a terminal that runs', () => {
  const root = mkdtempSync(join(tmpdir(), 'tavomi-clone-'))
  const others = ['static/arduino/ports.ts', 'dist/service/serve.js', 'dist/main/main.js.map']
  const pty = 'node_modules/node-pty/package.json'
  const windows = 'node_modules/node-pty/prebuilds/win32-x64/pty.node'
  for (const file of [...everywhere, ...others, pty, helper, windows]) {
    mkdirSync(dirname(join(root, file)), { recursive: true })
    writeFileSync(join(root, file), '{}', { mode: 0o644 })
  }
  const packed = (platform: string) =>
    packedFiles(root, platform)
      .map((file: string) => relative(root, file))
      .toSorted()
  expect(packed('darwin')).toEqual([...everywhere, pty, helper].toSorted())
  expect(packed('win32')).toEqual([...everywhere, pty, windows].toSorted())

  allowTerminal(root)
  expect(statSync(join(root, helper)).mode & 0o777).toBe(0o755)
  rmSync(root, { recursive: true })
})
