import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { keepUploadsTo, upload, uploadArguments, uploaderPlaces } from './uploader'

const tools = join('app', 'arduino')
const avr = (name: string) => join(tools, 'avr', name)

test.for<[NodeJS.Platform, Record<string, string>, program: string, configuration: string | undefined]>([
  ['win32', {}, avr('avrdude.exe'), avr('avrdude_win.conf')],
  ['darwin', {}, avr('avrdude'), avr('avrdude.conf')],
  ['linux', {}, avr('avrdude'), avr('avrdude.conf')],
  ['linux', { TAVOMI_AVRDUDE: '/opt/avrdude' }, '/opt/avrdude', undefined],
])('on %s with %o the uploader is known', ([os, environment, program, configuration]) => {
  const [first] = uploaderPlaces({ os, tools, environment })
  expect(first).toEqual(configuration ? { program, configuration } : { program })
  const own = configuration ? ['-C', configuration] : []
  const file = join('my files', 'a.hex')
  expect(uploadArguments(first!, 'COM3', file)).toEqual([
    ...own,
    ...'-p atmega328p -P COM3 -b 115200 -c arduino -D -U'.split(' '),
    `flash:w:${file}:i`,
  ])
})

test('the one on the PATH comes last, with its own configuration', () => {
  const places = uploaderPlaces({ os: 'linux', tools, environment: { PATH: '/usr/bin' } })
  expect(places.at(-1)).toEqual({ program: join('/usr/bin', 'avrdude') })
})

test('an upload ends when its port has gone', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-uploader-'))
  const program = join(folder, 'waits')
  writeFileSync(program, '#!/bin/sh\nexec sleep 60', { mode: 0o755 })
  const exitCode = await upload({ program }, 'COM3', 'a.hex', () => setTimeout(keepUploadsTo, 0, ['COM4']))
  expect(exitCode).not.toBe(0)
  rmSync(folder, { recursive: true })
})
