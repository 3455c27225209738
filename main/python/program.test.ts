import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach, expect, test, vi } from 'vitest'
import { findInterpreter } from './interpreter'
import { gatherOutput, programEnd, programStart, runProgram } from './program'

const folder = mkdtempSync(join(tmpdir(), 'tavomi-program-'))
afterAll(() => rmSync(folder, { recursive: true }))
afterEach(() => void vi.useRealTimers())

/** Empty for a process that has ended, also when nobody has asked for its exit code yet. */
function commandOf(process: number): string {
  const file = `/proc/${process}/cmdline`
  return existsSync(file) ? readFileSync(file, 'utf8') : ''
}

test.each([
  ['win32', { command: ['taskkill', '/pid', '12', '/t', '/f'] }],
  ['darwin', { group: -12 }],
  ['linux', { group: -12 }],
] as const)('on %s a program ends by %j', (os, end) => {
  expect(programEnd(os, 12)).toEqual(end)
})

test('on Windows programs find the interpreter that runs them', () => {
  const start = (os: NodeJS.Platform) => programStart(os, '/py/python.exe', 'a.py', { Path: 'C:' })
  expect(start('win32')).toMatchObject({ command: '/py/python.exe', args: ['a.py'], env: { Path: '/py:C:' } })
  expect(start('linux')).toMatchObject({ args: ['a.py'], env: { Path: 'C:' } })
  // There, texts would be GBK.
  expect(start('win32').env.PYTHONUTF8).toBe('1')
  expect(programStart('win32', 'python.exe', 'a.py', {}, true).env.PYTHONUTF8).toBeUndefined()
})

test('output comes in pieces that belong together; of a flood first its end, then all that is kept', () => {
  vi.useFakeTimers()
  const heard: string[] = []
  const output = gatherOutput((text, anew) => heard.push(anew ? `!${text}` : text))
  output.add('Traceback')
  vi.advanceTimersByTime(25)
  output.add(' …')
  vi.advanceTimersByTime(30)
  expect(heard).toEqual(['Traceback …'])
  for (let index = 0; index < 11; index++) {
    output.add('1')
    vi.advanceTimersByTime(10)
  }
  expect(heard[1]).toBe('1'.repeat(10))
  output.flush()
  heard.length = 0
  for (const letter of 'abcdefghijk') {
    output.add(letter.repeat(20_000))
    vi.advanceTimersByTime(10)
  }
  expect(heard).toEqual(['j'.repeat(4000)])
  output.flush()
  output.flush()
  const kept = [...'bcdefghijk'].map(letter => letter.repeat(20_000)).join('')
  expect(heard.slice(1)).toEqual([`!${kept}`])
})

test('a stopped program takes along what it has started', async () => {
  const file = join(folder, 'loop.py')
  writeFileSync(
    file,
    'import subprocess, sys, time\nchild = subprocess.Popen([sys.executable, "-c", "import time; time.sleep(60)"])\nprint(child.pid)\nprint("name " + input("?"))\ntime.sleep(60)',
  )
  const interpreter = findInterpreter({
    os: process.platform,
    toolsFolder: folder,
    environment: process.env,
  })!
  const stop = new AbortController()
  let heard = ''
  const program = runProgram(
    programStart(process.platform, interpreter, file, process.env),
    folder,
    stop.signal,
    text => (heard += text),
  )
  await expect.poll(() => heard).toContain('?')
  program.type('小米\r')
  await expect.poll(() => heard).toContain('name 小米')
  const child = Number.parseInt(heard, 10)
  expect(commandOf(child)).toContain('sleep(60)')
  stop.abort()
  await program.ended
  await expect.poll(() => commandOf(child)).toBe('')
})
