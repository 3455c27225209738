/** One piece of a program's output, or a line about its end. Its class is its look. */
export interface OutputItem {
  /** Tells the items of a page apart. */
  id: number
  class: 'style__console_output' | 'style__report__errors'
  value: string
  /** The output as it came. */
  raw?: string
}

/** Nobody reads more than the newest characters of a program that prints without end. */
const newest = 200_000
/** What a piece takes of it at least, and each of its lines: all are laid out by themselves. */
const pieceRoom = 100
const lineRoom = 20

const start = '[\\u001b\\u009b][[\\]()#;?]*'
const title = '(?:[a-zA-Z\\d]*(?:;[-\\w/#&.:=?%@~]*)*)?\\u0007'
const command = '(?:\\d{1,4}(?:;\\d{0,4})*)?[\\dA-PR-TXZcf-nqrty=><~]'
const terminalCodePattern = new RegExp(`${start}(?:${title}|${command})`, 'g')

/** The text that a terminal would show, without the codes that colour it or move the cursor. */
export function stripTerminalCodes(output: string): string {
  let text = output
  const codes = text.match(terminalCodePattern) ?? []
  codes.forEach((code, index) => {
    const start = text.indexOf(code)
    if (start < 0) return
    // A window title is found only up to its first sign that is no letter, such as the "\" of a path.
    const cutTitle = code.includes(']') && !code.endsWith('\u0007')
    const end = cutTitle ? titleEnd(text, start + code.length, codes[index + 1]) : start + code.length
    text = text.slice(0, start) + text.slice(end)
  })
  return text
}

function titleEnd(text: string, from: number, next: string | undefined): number {
  const bell = text.indexOf('\u0007', from)
  if (bell >= 0 && bell < text.length - 1) return bell + 1
  const following = next === undefined ? -1 : text.indexOf(next, from)
  return following < 0 ? Math.max(from, text.length - 1) : following + next!.length
}

/** Adds output of a terminal that draws lines anew. Its last item holds the cleaned text. */
export function addWindowsChunk(items: OutputItem[], chunk: string): OutputItem[] {
  const added: OutputItem[] = [...items, outputItem(stripTerminalCodes(chunk), chunk)]
  if (/\r[^\n]/.test(chunk)) {
    // The line before it is final now: what the terminal had drawn behind it is taken back.
    const before = added[added.findIndex(({ raw }) => raw === chunk) - 1]
    const text = before?.raw && textBeforeLastReturn(before.raw)
    if (text) added[added.indexOf(before!)] = { ...before!, value: stripTerminalCodes(text) }
  }
  return newestItems(added)
}

/** Adds an item as it is. */
export function appendOutput(items: OutputItem[], item: OutputItem): OutputItem[] {
  return newestItems([...items, item])
}

function textBeforeLastReturn(text: string): string {
  return text.slice(0, Math.max(0, text.lastIndexOf('\r')))
}

let lastId = 0

export function outputItem(value: string, raw?: string): OutputItem {
  return { id: ++lastId, class: 'style__console_output', value, raw }
}

export function errorItem(value: string): OutputItem {
  return { id: ++lastId, class: 'style__report__errors', value }
}

function roomOf({ value }: OutputItem): number {
  return Math.max(pieceRoom, value.length, lineRoom * value.split('\n').length)
}

/** Only whole pieces go: a shorter one would be laid out anew. */
function newestItems(items: OutputItem[]): OutputItem[] {
  let room = newest
  let first = items.length
  while (first > 0 && room > 0) room -= roomOf(items[--first]!)
  return first > 0 ? items.slice(first) : items
}

/** What the panel shows of an item: the line ends of a terminal are two signs, and its bell is silent. */
export function shownText({ value }: OutputItem): string {
  return value.replaceAll('\r', '').replaceAll('\u0007', '')
}
