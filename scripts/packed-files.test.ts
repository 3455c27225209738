/*
 * Lays out a small clone in a temporary folder, asks for the packed places of each system and
 * compares whole sorted lists, so that a file too many fails like one too few. The same folder
 * then serves to check the helper's right to run.
 */
import { mkdirSync, mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'
import { allowTerminal, packedFiles } from './packed-files.js'

const helper = 'node_modules/node-pty/prebuilds/darwin-arm64/spawn-helper'

test('an installation brings what its system needs, the tools of the operator and a terminal that runs', () => {
  const root = mkdtempSync(join(tmpdir(), 'tavomi-clone-'))
  const everywhere = ['dist/main/main.js', 'node_modules/node-pty/package.json']
  // The first two lie in no packed folder; the others fall to their ending or to the `build`
  // folder.
  const others = [
    'static/arduino/ports.ts',
    'dist/service/serve.js',
    'dist/main/main.js.map',
    'node_modules/node-pty/typings/node-pty.d.ts',
    // Compiled here, it would need a Linux as new as this one.
    'node_modules/node-pty/build/Release/pty.node',
  ]
  const windows = 'node_modules/node-pty/prebuilds/win32-x64/pty.node'
  const tools = [
    'tools/deployment.json',
    'tools/darwin/Python3/lib/lib.o',
    'tools/win32/arduino/avr/avrdude.exe',
  ]
  for (const file of [...everywhere, ...others, ...tools, helper, windows]) {
    mkdirSync(dirname(join(root, file)), { recursive: true })
    // `{}` because node-pty's package.json is parsed for dependencies; 0o644 so that the helper
    // starts without the right to run.
    writeFileSync(join(root, file), '{}', { mode: 0o644 })
  }
  const packed = (system: string) =>
    packedFiles(root, system)
      .map(({ place }: { place: string }) => place)
      .toSorted()
  // `lib.o` stays, as the operator's tools pass no filter of endings.
  expect(packed('darwin')).toEqual(
    ['deployment.json', ...everywhere, helper, 'static/Python3/lib/lib.o'].toSorted(),
  )
  expect(packed('win32')).toEqual(
    ['deployment.json', ...everywhere, windows, 'static/arduino/avr/avrdude.exe'].toSorted(),
  )
  expect(packed('linux')).toEqual(['deployment.json', ...everywhere].toSorted())

  allowTerminal(root)
  expect(statSync(join(root, helper)).mode & 0o777).toBe(0o755)
  rmSync(root, { recursive: true })
})
