import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach, expect, test, vi } from 'vitest'
import { findInterpreter } from './interpreter'
import { asksSilently, gatherOutput, programEnd, programStart, runProgram } from './program'

const folder = mkdtempSync(join(tmpdir(), 'tavomi-program-'))
const interpreter = findInterpreter({
  os: process.platform,
  toolsFolder: folder,
  environment: process.env,
})!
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
  expect(programStart('win32', 'python.exe', 'a.py', {}, { textsInGbk: true }).env.PYTHONUTF8).toBeUndefined()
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

/** Runs a program to its end, and answers what it has printed. */
async function printed(name: string, program: string, os = process.platform, needs = {}): Promise<string> {
  const file = join(folder, name)
  writeFileSync(file, program)
  let heard = ''
  const hear = (text: string) => (heard += text)
  const start = programStart(os, interpreter, file, process.env, needs)
  await runProgram(start, folder, new AbortController().signal, hear).ended
  return heard.replaceAll('\r\n', '\n')
}

test('on Windows a question without words finds a line before it, and mistakes have the right one', async () => {
  // A module of the child's own that is named like one of Python's is in nobody's way.
  const namesake = join(folder, 'subprocess.py')
  writeFileSync(namesake, 'print("mine")')
  const program = '# input()\nint("五")'
  const output = await printed('asks.py', program, 'win32', { asksSilently: asksSilently(program) })
  rmSync(namesake)
  expect(output).toMatch(/^\nTraceback.+asks.py", line 2, in <module>\n {4}int\("五"\)\n/s)
  expect(readFileSync(join(folder, 'asks.py'), 'utf8')).toBe(program)
  expect(['a = input()', "input('')", 'input("")', "input('几?')"].map(asksSilently)).toEqual([
    true,
    true,
    true,
    false,
  ])
})

test('the end of an output is heard, however busy the computer is', async () => {
  const busy = setInterval(() => {
    const end = Date.now() + 120
    while (Date.now() < end);
  })
  const heard = await printed('long.py', 'for line in range(1000): print("第", line, "行")\n1 / 0')
  clearInterval(busy)
  const lines = heard.trimEnd().split('\n')
  expect([lines[999], lines.at(-1)]).toEqual(['第 999 行', 'ZeroDivisionError: division by zero'])
  expect(lines.filter(line => /^第 \d+ 行$/.test(line))).toHaveLength(1000)
})

test('a stopped program takes along what it has started', async () => {
  const file = join(folder, 'loop.py')
  writeFileSync(
    file,
    'import subprocess, sys, time\nchild = subprocess.Popen([sys.executable, "-c", "import time; time.sleep(60)"])\nprint(child.pid)\nprint("name " + input("?"))\ntime.sleep(60)',
  )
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
