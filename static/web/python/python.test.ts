import { expect, test } from 'vitest'
import { nameProblem, newName, splitName, workTitle } from './entry-name'
import { draggedSize, foldPlace, placeInWindow, switchPlace } from './panel-place'
import { pictureSize } from './picture-size'
import { fileType, openingConfig, withTabs } from './project-config'
import { endItems } from './run-end'
import { decodeText, programText } from './source-text'
import { addWindowsChunk, type OutputItem, shownText, stripTerminalCodes } from './terminal-text'

const esc = '\u001b'
const bell = '\u0007'
const title = `${esc}]0;C:\\py\\python.exe${bell}`
const trace = 'Traceback (most recent call last):\r\n  File "a.py", line 2, in <module>\r\n'

test.each([
  ['colours', `${esc}[1;31mred${esc}[0m and ${esc}[?25hplain`, 'red and plain'],
  ['a window title and a line', `${title}${esc}[?25hhello\r\n`, 'hello\r\n'],
  ['a window title alone', title, bell],
  ['a window title and text without codes', `${title}hello`, 'hello'],
  ['a whole window title', `${esc}]0;game${bell}hello`, 'hello'],
])('a terminal shows no codes: %s', (_name, output, text) => {
  expect(stripTerminalCodes(output)).toBe(text)
})

/** The panel after a run: the lines about its end are marked by "!" when they are red. */
function panel(chunks: string[], exitCode: number, lines = 3): string[] {
  const items = chunks.reduce(addWindowsChunk, [] as OutputItem[])
  return [...items, ...endItems(exitCode, items.at(-1)?.value ?? '', lines)].map(
    item => (item.class === 'style__report__errors' ? '!' : '') + shownText(item),
  )
}

test.each<[string, string[], number, string[]]>([
  ['that ends well', ['几?', '5\r\n2.0\r\n'], 0, ['几?', '5\n2.0\n', '程序运行结束']],
  ['that was ended by force', [], 137, ['程序运行结束']],
  [
    'with an error',
    [`${trace}ZeroDivisionError: division by zero\r\n`],
    1,
    [
      'Traceback (most recent call last):\n  File "a.py", line 2, in <module>\nZeroDivisionError: division by zero\n',
      '!除数为零',
      '!报错位置大概出现在运行文件的2行',
    ],
  ],
  ['with an error of its own', ['line 9\r\nMyError'], 1, ['line 9\nMyError']],
  ['that says nothing about its failure', [], 1, []],
  ['whose terminal draws a line anew', ['几?\r12', '\r几?123'], 0, ['几?', '几?123', '程序运行结束']],
])('the panel of a program %s', (_name, chunks, exitCode, shown) => {
  expect(panel(chunks, exitCode)).toEqual(shown)
})

test.each([
  ['letters', '', 90_000, 'bcd'],
  // Each takes its time to be laid out.
  ['lines', '\r\n', 6000, 'cd'],
])('only the newest %s of the output stay', (_of, end, times, left) => {
  const pieces = [...'abcd'].map(letter => (letter + end).repeat(times))
  const items = pieces.reduce(addWindowsChunk, [] as OutputItem[])
  expect(items.map(({ value }) => value[0]).join('')).toBe(left)
})

const file = (route: string) => ({ name: route.split('/').at(-1)!, route })
const open = (...routes: string[]) =>
  routes.map(route => ({
    fileName: file(route.replace('*', '')).name,
    relativeRoute: route.replace('*', ''),
    select: route.endsWith('*'),
  }))

const files = [file('data.csv'), file('lib/b.py'), file('a.py')]
test.each([
  [
    'without settings opens its first program',
    undefined,
    { projectName: '迷宫', openFiles: open('lib/b.py*') },
  ],
  [
    'whose tabs name its files keeps their order',
    { mine: 1, openFiles: open('a.py', 'lib/b.py*', 'data.csv'), projectName: 'x' },
    { projectName: 'x', openFiles: open('a.py', 'lib/b.py*', 'data.csv'), mine: 1 },
  ],
  [
    'with other tabs opens everything',
    { projectName: 'x', openFiles: open('a.py*', 'gone.py', 'data.csv') },
    { projectName: 'x', openFiles: open('data.csv*', 'lib/b.py', 'a.py') },
  ],
  [
    'with damaged settings opens everything',
    { projectName: 5, openFiles: 'a' },
    { projectName: '', openFiles: open('data.csv*', 'lib/b.py', 'a.py') },
  ],
])('a project %s', (_name, stored, config) => {
  expect(JSON.stringify(openingConfig(stored, files, '迷宫'))).toBe(JSON.stringify(config))
})

test('a project without programs and settings remembers no tabs until one opens', () => {
  const config = openingConfig(undefined, [file('data.csv')], 'python项目')
  expect(JSON.stringify(config)).toBe('{"projectName":"python项目"}')
  const tab = file('newFile.py')
  expect(JSON.stringify(withTabs(config, [tab], tab))).toBe(
    '{"projectName":"python项目","openFiles":[{"fileName":"newFile.py","relativeRoute":"newFile.py","select":true}]}',
  )
})

test.each([
  ['main', 'main.py', 'main'],
  ['main.txt', 'main.txt', 'main.txt'],
  ['lib.py', 'lib.py', 'lib'],
  ['游戏', '游戏.py', '游戏'],
])('"%s" makes the file %s and the folder %s', (typed, asFile, asFolder) => {
  expect(nameProblem(typed, true)).toBeUndefined()
  expect([newName(typed, 'file'), newName(typed, 'folder')]).toEqual([asFile, asFolder])
})

test.each([
  ['a'.repeat(30), true, undefined],
  ['a'.repeat(31), true, '名称不能超过30个字符'],
  ['a-b', true, '不能包含特殊字符，只能输入中英文数字'],
  ['../a', true, '不能包含特殊字符，只能输入中英文数字'],
  ['demo.txt', false, '不能包含特殊字符，只能输入中英文数字'],
  ['demo_2', false, undefined],
  ['con.py', true, '电脑不能用这个名称，请换一个'],
  ['程序.', true, '电脑不能用这个名称，请换一个'],
  ['nul', false, '电脑不能用这个名称，请换一个'],
])('the name %s, with dots: %s', (name, dots, problem) => {
  expect(nameProblem(name, dots)).toBe(problem)
})

test('endings and titles', () => {
  expect(splitName('a.b.py')).toEqual(['a.b', '.py'])
  expect(splitName('python项目')).toEqual(['python项目', ''])
  expect(workTitle('my.python.csp')).toBe('mython')
  expect(['a.py', 'a.png', 'a.PNG', 'a.csv', 'py'].map(fileType)).toEqual([
    'file',
    'image',
    undefined,
    undefined,
    undefined,
  ])
})

test.each([
  [2000, 500, 1000, 250],
  [500, 1600, 250, 800],
  [300, 200, 300, 200],
])('a picture of %i x %i shows at %i x %i', (width, height, shownWidth, shownHeight) => {
  expect(pictureSize({ width, height }, { width: 1000, height: 800 })).toEqual({
    width: shownWidth,
    height: shownHeight,
  })
})

test('a text is read in its own encoding', () => {
  expect(decodeText(new TextEncoder().encode('你好'))).toBe('你好')
  expect(decodeText(Uint8Array.of(0xc4, 0xe3, 0xba, 0xc3))).toBe('你好')
})

test.each([
  ['a = input()', 'win32', "print('')\na = input()"],
  ["a = input('')", 'win32', "print('')\na = input('')"],
  ["a = input('几?')", 'win32', "a = input('几?')"],
  ['a = input()', 'linux', 'a = input()'],
])('%s runs on %s as %j', (text, os, run) => {
  expect(programText(text, os)).toBe(run)
})

test.each([
  ['side', 2000, 640],
  ['side', 100, 469],
  ['side', -300, 369],
  ['below', 2000, 640],
  ['below', -50, 300],
] as const)('the panel %s, dragged by %i pixels, takes %i', (place, moved, size) => {
  const start = place === 'side' ? 369 : 300
  expect(draggedSize(place, start, moved, { width: 1280, height: 800 })).toBe(size)
})

test('the panel finds its place again', () => {
  expect(switchPlace(switchPlace('below'))).toBe('below')
  expect([foldPlace('below'), foldPlace('side'), foldPlace('folded')]).toEqual(['side', 'folded', 'side'])
  expect([placeInWindow('side', 999), placeInWindow('folded', 1000), placeInWindow('below', 500)]).toEqual([
    'folded',
    'side',
    'below',
  ])
})
