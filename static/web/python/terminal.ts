import { newestLetters } from '#common/python-output'

/** A program's output as a terminal shows it, without its colours. */
export interface Terminal {
  lines: string[]
  /** Lines that have been forgotten: nobody reads all of a program that prints without end. */
  gone: number
  /** Where the next letter goes. A Chinese one takes two columns. */
  row: number
  column: number
  /** Columns of the line there. */
  width: number
  /** First line of the screen. */
  top: number
  /** Output that ended in the middle of a code. */
  rest: string
}

export const openTerminal = (): Terminal => ({
  lines: [''],
  gone: 0,
  row: 0,
  column: 0,
  width: 0,
  top: 0,
  rest: '',
})

/** Height of the terminal that programs run in. */
const rows = 330
/** Each line takes its time to be laid out: it counts as so many letters. */
const lineRoom = 20
const newestLines = newestLetters / lineRoom
/** Lines are shown, and forgotten, in such portions: a new line does not lay out all the others. */
const portion = 100

const wide =
  /[\u1100-\u115f\uac00-\ud7a3\uf900-\ufaff\ufe30-\ufe6f\uff00-\uff60\uffe0-\uffe6]|\p{Emoji_Presentation}/u

/** Asked for each letter of the output: most are decided without the pattern. */
function isWide(letter: string): boolean {
  const code = letter.codePointAt(0)!
  return code >= 0x1100 && ((code >= 0x2e80 && code < 0xa4d0) || wide.test(letter))
}

/** The columns of a text: a wide letter fills one, and leaves the next one empty. */
const columns = (text: string): string[] =>
  Array.from(text).flatMap(letter => (isWide(letter) ? [letter, ''] : letter))

function widthOf(text: string): number {
  if (/^[ -~]*$/.test(text)) return text.length
  let width = 0
  for (const letter of text) width += isWide(letter) ? 2 : 1
  return width
}

function goTo(terminal: Terminal, row: number, column: number): void {
  if (row !== terminal.row) {
    terminal.row = Math.max(terminal.top, row)
    while (terminal.lines.length <= terminal.row) terminal.lines.push('')
    terminal.top = Math.max(terminal.top, terminal.row - rows + 1)
    terminal.width = widthOf(terminal.lines[terminal.row]!)
  }
  terminal.column = Math.max(0, column)
}

function put(terminal: Terminal, text: string): void {
  if (!text) return
  const { lines, row, column, width } = terminal
  terminal.column += widthOf(text)
  terminal.width = Math.max(width, terminal.column)
  if (column >= width) lines[row] += ' '.repeat(column - width) + text
  else {
    const added = columns(text)
    lines[row] = columns(lines[row]!)
      .toSpliced(column, added.length, ...added)
      .join('')
  }
}

/** Cuts the line off at the cursor. */
function cut(terminal: Terminal): void {
  if (terminal.column >= terminal.width) return
  terminal.lines[terminal.row] = columns(terminal.lines[terminal.row]!).slice(0, terminal.column).join('')
  terminal.width = terminal.column
}

const signs: Record<string, (terminal: Terminal) => void> = {
  '\n': terminal => goTo(terminal, terminal.row + 1, terminal.column),
  '\r': terminal => goTo(terminal, terminal.row, 0),
  '\b': terminal => goTo(terminal, terminal.row, terminal.column - 1),
  '\t': terminal => put(terminal, ' '.repeat(8 - (terminal.column % 8))),
}

/** What is drawn by moving the cursor: progress bars, and on Windows every line now and then. */
const commands: Record<string, (terminal: Terminal, first: number, second: number) => void> = {
  A: (terminal, count) => goTo(terminal, terminal.row - (count || 1), terminal.column),
  B: (terminal, count) => goTo(terminal, terminal.row + (count || 1), terminal.column),
  C: (terminal, count) => goTo(terminal, terminal.row, terminal.column + (count || 1)),
  D: (terminal, count) => goTo(terminal, terminal.row, terminal.column - (count || 1)),
  G: (terminal, column) => goTo(terminal, terminal.row, column - 1),
  H: (terminal, row, column) => goTo(terminal, terminal.top + (row || 1) - 1, column - 1),
  J(terminal, what) {
    if (what) goTo(terminal, terminal.top, 0)
    cut(terminal)
    terminal.lines.length = terminal.row + 1
  },
  K(terminal, what) {
    const { row, column } = terminal
    if (what) goTo(terminal, row, 0)
    cut(terminal)
    goTo(terminal, row, column)
  },
  X(terminal, count) {
    const { row, column, width } = terminal
    put(terminal, ' '.repeat(Math.max(0, Math.min(count || 1, width - column))))
    goTo(terminal, row, column)
  },
}

const title = '\\][^\\u0007\\u001b]*(?:\\u0007|\\u001b\\\\)'
const command = '\\[([?>=!]?)([\\d;]*)[ -/]*([@-~])'
const codes = new RegExp(`\\u001b(?:${title}|${command}|[ -/]*[0-Z\\\\^-~])|[\\0-\\x1f\\x7f]`, 'g')
// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what a terminal obeys
const begunCode = /\u001b(?:\[[^@-~]{0,40}|\][^\u0007\u001b]{0,400}\u001b?|[ -/]*)$/

/** Adds a piece of a program's output. */
export function write(terminal: Terminal, output: string): void {
  const text = terminal.rest + output.split('\n').slice(-newestLines).join('\n')
  terminal.rest = begunCode.exec(text)?.[0] ?? ''
  const whole = text.slice(0, text.length - terminal.rest.length)
  let from = 0
  for (const { 0: code, 1: kind, 2: numbers = '', 3: name = '', index } of whole.matchAll(codes)) {
    put(terminal, whole.slice(from, index))
    from = index + code.length
    const [first = 0, second = 0] = numbers.split(';').map(Number)
    if (!kind) commands[name]?.(terminal, first, second)
    signs[code]?.(terminal)
  }
  put(terminal, whole.slice(from))
  forgetOldest(terminal)
}

function forgetOldest(terminal: Terminal): void {
  const { lines, row } = terminal
  if (lines[row]!.length > newestLetters) {
    lines[row] = lines[row]!.slice(-newestLetters)
    terminal.column = widthOf(lines[row]!)
    terminal.width = terminal.column
  }
  let room = newestLetters
  let first = lines.length
  while (first > 0 && room > 0) room -= Math.max(lineRoom, lines[--first]!.length)
  first -= first % portion
  lines.splice(0, first)
  terminal.gone += first
  terminal.row -= first
  terminal.top = Math.max(0, terminal.top - first)
}

/** What the output panel shows: finished lines in portions, and the line that may still grow. */
export interface ShownText {
  portions: { id: number; text: string }[]
  last: string
  /** Letters that have just come. */
  added: number
}

export function shownText({ lines, gone }: Terminal, added = 0): ShownText {
  const portions = []
  for (let first = 0; first < lines.length - 1; first += portion) {
    const text = lines.slice(first, Math.min(first + portion, lines.length - 1)).join('\n')
    // An empty line at the end would not be seen.
    portions.push({ id: gone + first, text: /(^|\n)$/.test(text) ? `${text}\n` : text })
  }
  return { portions, last: lines.at(-1)!, added }
}
