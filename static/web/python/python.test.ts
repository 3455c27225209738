/*
 * Checks the editor's pure helpers against fixed examples: terminal output, explained failures,
 * opening settings, file names, decoding, pasted indentation and the place of the output panel.
 * Nearly all tests are tables whose rows hold the input and the expected result, and small
 * builders such as `printed`, `trace` and `open` keep those rows short. The rows are the contract:
 * a helper that is changed has to satisfy the old rows together with the new one.
 */
import { expect, test } from 'vitest'
import { decodeText } from './decode-text'
import { endLines } from './error-texts'
import { moduleProblem, nameProblem, newName, splitName } from './file-names'
import { indentLike } from './indentation'
import { draggedSize, foldPlace, placeInWindow, switchPlace } from './output-place'
import { fileType, openingConfig, withTabs } from './project-config'
import { workTitle } from './project-name'
import { openTerminal, shownText, write } from './terminal'

const esc = '\u001b'
/**
 * Ends the window title in the Windows row; in the colours row it stands alone and must print
 * nothing.
 */
const bell = '\u0007'

/** What the panel shows of a program that prints these pieces. */
function printed(...pieces: string[]): string {
  // `write` changes the terminal in place, so each call needs a fresh one. Cursor and
  // half-received codes carry over from piece to piece.
  const terminal = openTerminal()
  for (const piece of pieces) write(terminal, piece)
  const { portions, last } = shownText(terminal)
  // An output that ends with a line break leaves `last` empty, which is why such rows expect a
  // closing newline.
  return [...portions.map(({ text }) => text), last].join('\n')
}

// Widths count in columns: 你 takes two, so "ab" written after `\r` covers it alone and 好吗 stays.
// Likewise 你好 fills four columns and the tab adds four spaces up to the stop at eight, where "a"
// needs seven.
test.each<[string, string[], string]>([
  ['pieces of one line', ['1', '2 ', '3\r\n4'], '12 3\n4'],
  ['a question and its answer', ['几?', '5\r\n', '2.0\r\n'], '几?5\n2.0\n'],
  ['a line that is written anew', ['10%\r20%', '\r100%\r\n', '完\r\n'], '100%\n完\n'],
  ['a shorter text over a longer one', ['你好吗\rab', '\r\n'], 'ab好吗\n'],
  ['a key that is taken back', ['12\b \b3'], '13'],
  ['columns', ['a\tb\r\n你好\tc'], 'a       b\n你好    c'],
  ['colours', [`${esc}[1;31mred${esc}[0m and ${esc}[?25hplain${bell}`], 'red and plain'],
  ['a code in two pieces', [`a${esc}[3`, '1mb'], 'ab'],
  [
    'a Windows terminal, which names its window',
    [`${esc}[2J${esc}[m${esc}[H你好\r\n${esc}]0;C:\\py\\python.exe${bell}${esc}[?25h`, 'a\r\n'],
    '你好\na\n',
  ],
  ['a Windows terminal, which draws a line anew', [`a\r\nbcd${esc}[2;1Hx${esc}[K\r\n`], 'a\nx\n'],
  ['lines above, and a wiped screen', [`1\r\n2\r\n${esc}[2A3${esc}[H${esc}[2J4`], '4'],
])('the panel shows %s as a terminal does', (_name, pieces, text) => {
  expect(printed(...pieces)).toBe(text)
})

// Letters: 360,000 go in and at most 200,000 stay; c and d fill 180,000, so some of b has to
// survive. Lines: each is two characters with its break, so c and d alone make 24,000, over the
// 20,200 allowed, and b is gone altogether.
test.each([
  ['letters', '', 90_000, 200_000, 'bcd'],
  // Each takes its time to be laid out.
  ['lines', '\r\n', 6000, 20_200, 'cd'],
])('only the newest %s of the output stay', (_of, end, times, most, left) => {
  const text = printed(...[...'abcd'].map(letter => (letter + end).repeat(times)))
  expect(text.length).toBeLessThanOrEqual(most)
  expect([...new Set(text.trim().replaceAll('\n', ''))].join('')).toBe(left)
})

/**
 * The empty last element ends the text with a line break, so the error's own line can follow
 * directly.
 */
const trace = (...calls: string[]) => ['Traceback (most recent call last):', ...calls, ''].join('\n')
const call = (line: number, file = '/py/Project/a.py') =>
  `  File "${file}", line ${line}, in <module>\n    x()`
const earlier = `${trace(call(3))}KeyError: 'a'\n`

// "!" marks a line shown as an error. The reported line is the innermost one in the student's own
// file: with calls at 3, 1 and then 320 in a library, it is 1. An error name without a traceback,
// or an unknown error, explains nothing.
test.each<[string, string, number, string[]]>([
  ['ends well', '', 0, ['程序运行结束']],
  ['was ended by force', '', 137, ['程序运行结束']],
  ['says nothing about its failure', 'ValueError in line 2', 1, []],
  [
    'divides by zero',
    `${trace(call(2))}ZeroDivisionError: division by zero\n`,
    1,
    ['!除数为零', '!报错位置大概出现在运行文件的2行'],
  ],
  [
    'has printed about other errors',
    `KeyError in line 1\n${earlier}\nDuring handling of the above exception, another exception occurred:\n\n${trace(
      call(2),
    )}ValueError: a TypeError, line 1\nline 3`,
    1,
    ['!无效参数', '!报错位置大概出现在运行文件的2行'],
  ],
  [
    'fails in a function, which calls a library',
    `${trace(call(3), call(1), call(320, '/lib/random.py'))}ValueError: empty range\n`,
    1,
    ['!无效参数', '!报错位置大概出现在运行文件的1行'],
  ],
  [
    'does not begin',
    '  File "C:\\py\\Project\\a.py", line 2\n    print("a"\n         ^\nSyntaxError: \'(\' was never closed\n',
    1,
    ['!语法错误', '!报错位置大概出现在运行文件的2行'],
  ],
  ['has an error of its own', `${trace(call(9))}game.MyError\n`, 1, []],
])('a program that %s is explained', (_name, output, exitCode, shown) => {
  const lines = endLines(exitCode, output, 'a.py', 3)
  expect(lines.map(({ text, isError }) => (isError ? '!' : '') + text)).toEqual(shown)
})

const file = (route: string) => ({ name: route.split('/').at(-1)!, route })
/**
 * A trailing `*` marks the selected tab and is cut from the route: `lib/b.py*` gives the name
 * `b.py`, the route `lib/b.py` and `select: true`.
 */
const open = (...routes: string[]) =>
  routes.map(route => ({
    fileName: file(route.replace('*', '')).name,
    relativeRoute: route.replace('*', ''),
    select: route.endsWith('*'),
  }))

/**
 * The order matters: `data.csv` is selected when everything opens, yet `lib/b.py` is the first
 * program.
 */
const files = [file('data.csv'), file('lib/b.py'), file('a.py')]
// One route that no longer exists discards all remembered tabs, the selection included.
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
    'some of whose tabs were closed keeps the others',
    { projectName: 'x', openFiles: open('lib/b.py', 'a.py*') },
    { projectName: 'x', openFiles: open('lib/b.py', 'a.py*') },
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
  // Compared as strings because `toEqual` would ignore the order of the keys.
  expect(JSON.stringify(openingConfig(stored, files, '迷宫'))).toBe(JSON.stringify(config))
})

// The store's `reload` takes missing `openFiles` as its sign to create an empty program.
test('a project without programs and settings remembers no tabs until one opens', () => {
  const config = openingConfig(undefined, [file('data.csv')], 'python项目')
  expect(JSON.stringify(config)).toBe('{"projectName":"python项目"}')
  const tab = file('newFile.py')
  expect(JSON.stringify(withTabs(config, [tab], tab))).toBe(
    '{"projectName":"python项目","openFiles":[{"fileName":"newFile.py","relativeRoute":"newFile.py","select":true}]}',
  )
})

// Only a known ending counts as one: `.0` and `.turtle` still get `.py`, `.csv` stays. A folder
// loses `.py` but keeps `.txt`.
test.each([
  ['main', 'main.py', 'main'],
  ['main.txt', 'main.txt', 'main.txt'],
  ['lib.py', 'lib.py', 'lib'],
  ['游戏', '游戏.py', '游戏'],
  ['猜数字2.0', '猜数字2.0.py', '猜数字2.0'],
  ['2.turtle', '2.turtle.py', '2.turtle'],
  ['成绩.csv', '成绩.csv', '成绩.csv'],
])('"%s" makes the file %s and the folder %s', (typed, asFile, asFolder) => {
  expect(nameProblem(typed, true)).toBeUndefined()
  expect([newName(typed, 'file'), newName(typed, 'folder')]).toEqual([asFile, asFolder])
})

// The second column tells whether dots are allowed. Windows reserves `con` and `nul`, also with an
// ending.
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

// Python looks in the program's folder first, so a `turtle.py` there would hide the library; a
// plain folder of that name would not.
test('no program takes the place of a module that others import', () => {
  expect(moduleProblem(newName('turtle', 'file'))).toContain('turtle')
  for (const name of [newName('turtle', 'folder'), 'turtle.png', 'turtle2.py', '2.turtle.py'])
    expect(moduleProblem(name)).toBeUndefined()
})

test('endings and titles', () => {
  expect(splitName('a.b.py')).toEqual(['a.b', '.py'])
  expect(splitName('python项目')).toEqual(['python项目', ''])
  expect(['第1课.python基础.csp', 'a.py.csp', '3.2 循环', '3.2 循环.py'].map(workTitle)).toEqual([
    '第1课.python基础',
    'a',
    '3.2 循环',
    '3.2 循环',
  ])
  expect(['a.py', 'a.png', 'IMG_1.JPG', 'a.csv', 'py'].map(fileType)).toEqual([
    'file',
    'image',
    'image',
    undefined,
    undefined,
  ])
})

test('a text is read in its own encoding', () => {
  expect(decodeText(new TextEncoder().encode('你好'))).toBe('你好')
  // 你好 in GBK, which is not valid UTF-8.
  expect(decodeText(Uint8Array.of(0xc4, 0xe3, 0xba, 0xc3))).toBe('你好')
})

// A tab reaches to the next stop of four, so behind two spaces it is worth two. Behind code the
// text stays as it is, and so it does when the program mixes tabs and spaces.
test.each([
  ['', 'for i in a:\n\tprint(i)\n\t\tb = "\t"', '', 'for i in a:\n    print(i)\n        b = "\t"'],
  ['', '\tb = 1\n\u00a0 \tc = 2', '  ', '  b = 1\n    c = 2'],
  ['', '\t# 注释', 'a = 1', '\t# 注释'],
  ['if a:\n\t', '    b = 1\n      c = 2\n\td = "    "', '\t', '\tb = 1\n\t  c = 2\n\td = "    "'],
  ['if a:\n\t', 'if a:\n  if b:\n    c = 2', '', 'if a:\n\tif b:\n\t\tc = 2'],
  ['if a:\n\t', '  if b:\n    c = 2\n  d = 3', '', '\tif b:\n\t\tc = 2\n\td = 3'],
  ['if a:\n\tb\n    c', '    d\n\te', '', '    d\n\te'],
])('into %j is pasted %j behind %j', (program, pasted, before, text) => {
  expect(indentLike(program, pasted, before)).toBe(text)
})

// 369 + 100 gives 469; 369 - 300 would be 69 and is raised to 369. In this window both places end
// at 640.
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

// Folding is no plain toggle: from below it leads to the side first. Under a width of 1000 the
// side panel folds, while the one below stays.
test('the panel finds its place again', () => {
  expect(switchPlace(switchPlace('below'))).toBe('below')
  expect([foldPlace('below'), foldPlace('side'), foldPlace('folded')]).toEqual(['side', 'folded', 'side'])
  expect([placeInWindow('side', 999), placeInWindow('folded', 1000), placeInWindow('below', 500)]).toEqual([
    'folded',
    'side',
    'below',
  ])
})
