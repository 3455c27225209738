/*
 * Runs selfTest against shell scripts that stand in for Python, so that each ending can be chosen.
 * The scripts lie in one temporary folder, where selfTest also writes its test.py, and reach it by
 * way of findInterpreter. The cases follow its order of steps: writing the file, starting the
 * terminal, waiting for the exit code. The last test checks only which place is looked at first on
 * each system.
 */
import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { findInterpreter, interpreterPlaces } from './interpreter'
import { selfTest } from './self-test'

const folder = mkdtempSync(join(tmpdir(), 'tavomi-python-'))
afterAll(() => rmSync(folder, { recursive: true }))

function interpreter(script: string): string {
  // Turns the script into a file name: `exit 1` becomes `python-exit-1`.
  const file = join(folder, `python-${script.replaceAll(/\W/g, '-')}`)
  writeFileSync(file, `#!/bin/sh\n${script}\n`)
  chmodSync(file, 0o755)
  return file
}

const found = (TAVOMI_PYTHON: string) =>
  findInterpreter({ os: 'linux', toolsFolder: '/static', environment: { TAVOMI_PYTHON } })

// Codes 0 and 1 both pass, since selfTest refuses only those above 1. With `exec`, sleep takes the
// shell's place, so the kill after 300 ms hits it directly.
test.each([
  ['that ends well', 'grep -q "print(1)" "$1"', undefined],
  ['that ends with 1', 'exit 1', undefined],
  ['that ends with 2', 'exit 2', '2'],
  ['that never ends', 'exec sleep 20', 'Error: No end after 300 ms'],
])('an interpreter %s', async (_name, script, errorInfo) => {
  const failure = await selfTest(found(interpreter(script)), folder, script.includes('sleep') ? 300 : 10_000)
  expect(failure).toEqual(
    errorInfo && { step: 'exit', errorInfo, showInfo: 'python环境异常，请联系您的服务老师' },
  )
  expect(readFileSync(join(folder, 'test.py'), 'utf8')).toBe('print(1)')
})

test('a missing interpreter and a folder that takes no file', async () => {
  expect(await selfTest(found(join(folder, 'absent')), folder)).toMatchObject({
    step: 'start',
    showInfo: 'python环境异常，请联系您的服务老师',
  })
  // The file is written first, so python3 is never started here.
  expect(await selfTest('python3', join(folder, 'absent'))).toMatchObject({
    step: 'file',
    showInfo: '检测到软件异常，请退出塔沃米优重新进入',
  })
})

test('a terminal without its native part', async () => {
  // Takes effect because selfTest imports node-pty only when it is called.
  vi.doMock('node-pty', () => {
    throw new Error('Failed to load native module')
  })
  expect(await selfTest(found(interpreter('exit 0')), folder)).toMatchObject({
    step: 'start',
    showInfo: 'python环境异常，请联系您的服务老师',
  })
  vi.doUnmock('node-pty')
})

test.each([
  ['darwin', '/static/Python3/bin/python3'],
  ['win32', '/static/Python3/python.exe'],
  ['linux', '/usr/bin/python3'],
] as const)('on %s the interpreter is %s', (os, place) => {
  expect(interpreterPlaces({ os, toolsFolder: '/static', environment: { PATH: '/usr/bin' } })[0]).toBe(place)
})
