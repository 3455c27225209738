/*
 * Tests the uploader and the driver's installer without a board: small shell scripts in a
 * temporary folder play the programs, and their output, exit code or endless waiting stands for
 * what the real ones do.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { installDriver } from './driver'
import { keepUploadsTo, upload, uploaderPlaces } from './uploader'

const tools = join('app', 'arduino')
const avr = (name: string) => join(tools, 'avr', name)

test.for<[NodeJS.Platform, Record<string, string>, program: string, configuration: string | undefined]>([
  ['win32', {}, avr('avrdude.exe'), avr('avrdude_win.conf')],
  ['darwin', {}, avr('avrdude'), avr('avrdude.conf')],
  ['linux', {}, avr('avrdude'), avr('avrdude.conf')],
  ['linux', { TAVOMI_AVRDUDE: '/opt/avrdude' }, '/opt/avrdude', undefined],
])('on %s with %o the uploader is known', ([os, environment, program, configuration]) => {
  // Only the best place is checked: the setting comes before the shipped program and brings no
  // configuration.
  const [first] = uploaderPlaces({ os, tools, environment })
  expect(first).toEqual(configuration ? { program, configuration } : { program })
})

test('the one on the PATH comes last, with its own configuration', () => {
  const places = uploaderPlaces({ os: 'linux', tools, environment: { PATH: '/usr/bin' } })
  expect(places.at(-1)).toEqual({ program: join('/usr/bin', 'avrdude') })
})

let folder = ''
beforeEach(() => (folder = mkdtempSync(join(tmpdir(), 'tavomi-'))))
afterEach(() => rmSync(folder, { recursive: true }))

function program(name: string, script: string): string {
  writeFileSync(join(folder, name), `#!/bin/sh\n${script}`, { mode: 0o755 })
  return join(folder, name)
}

test('an upload ends when its port has gone', async () => {
  // `exec` makes the sleep take the shell's place, so the kill hits the process that holds the
  // pipes. Otherwise they would stay open, and `close` would come only after the 60 seconds.
  const waits = { program: program('waits', 'exec sleep 60') }
  const file = join(folder, 'a.hex')
  // The first piece heard is the command line, before the upload is registered as current; the
  // timeout lets that happen first. The killed child has no exit code, so the result is -1.
  expect(await upload(waits, 'COM3', file, () => setTimeout(keepUploadsTo, 0, ['COM4']))).not.toBe(0)
})

const complains = 'echo "avrdude: stk500_recv(): programmer is not responding" >&2'

test('a board that misses the first attempt gets its program at the second', async () => {
  // One complaint splits the output into two parts, and the uploader is stopped only at more than
  // two.
  const writes = { program: program('writes', `${complains}; sleep 0.2; echo "avrdude done." >&2`) }
  expect(await upload(writes, 'COM3', join(folder, 'a.hex'), () => {})).toBe(0)
})

test('an upload to a silent board ends at its second silence, and the port is free for the next one', async () => {
  // The second complaint makes three parts, which stops it long before the sleep ends.
  const says = `${complains}; sleep 0.2; ${complains}; exec sleep 60`
  const silent = { program: program('silent', says) }
  let heard = ''
  const code = await upload(silent, 'COM3', join(folder, 'a.hex'), (_kind, piece) => (heard += piece))
  expect(code).not.toBe(0)
  expect(heard).toContain('programmer is not responding')
})

test('the uploader finds its files without a path, in which it cannot read the name of a child', async () => {
  const home = join(folder, '李雷')
  mkdirSync(home)
  // Each file holds its own name without a line break, so the script's output shows which files it
  // found in its working folder, run together with the arguments.
  for (const file of ['avrdude.conf', '李雷/a.hex']) writeFileSync(join(folder, file), file)
  const uploader = {
    program: program('says', 'cat avrdude.conf a.hex; echo "$@"'),
    configuration: join(folder, 'avrdude.conf'),
  }
  let heard = ''
  await upload(uploader, 'COM3', join(home, 'a.hex'), (kind, piece) => {
    if (kind === 'message') heard += piece
  })
  expect(heard).toContain(
    'avrdude.conf李雷/a.hex-C avrdude.conf -p atmega328p -P COM3 -b 115200 -c arduino -D -U flash:w:a.hex:i',
  )
})

test('what Windows says against the driver is heard', async () => {
  // Only the second printf writes to stderr, the stream that installDriver reports; the first must
  // not show up.
  program('cmd', "printf '\\262\\331\\327\\367 '; printf '\\310\\241\\317\\373 %s' \"$*\" >&2")
  const path = process.env.PATH
  process.env.PATH = `${folder}:${path}`
  const complaint = await installDriver(folder)
  process.env.PATH = path
  expect(complaint).toBe('取消 /c SETUP.EXE')
})
