import { drawCat } from '../places/cat'
import { smallMaze } from '../places/maze'
import { drawPlace } from '../places/place'
import { places } from '../places/places'
import { at, between, confetti, type Film, pop, swing, thought, words } from './film'
import { walkMaze } from './mazes'

const code = (text: string, y: number, colour: string) =>
  `<text x="-196" y="${y}" font-family="Noto Sans Mono CJK SC" font-weight="700" font-size="30" fill="${colour}">${text}</text>`

/** Letters come one after the other, as somebody types them. */
const typed = (text: string, second: number, from: number) =>
  text.slice(0, Math.max(0, Math.round((second - from) * 16)))

/** A computer with a friendly face below its program. */
function computer(second: number, lines: readonly string[]): string {
  const blink = second % 2.6 > 2.45 ? 0.1 : 1
  const eye = (x: number) => `<ellipse cx="${x}" cy="26" rx="9" ry="${12 * blink}" fill="#8ff0d0"/>`
  return at(
    880,
    360,
    `<path d="M-40 150h80l20 76H-60z" fill="#b9c4e6"/><rect x="-110" y="218" width="220" height="20" rx="10" fill="#9aa8d4"/><rect x="-250" y="-170" width="500" height="330" rx="30" fill="#dfe6fa"/><rect x="-226" y="-146" width="452" height="270" rx="16" fill="#263056"/>${lines.map((line, index) => code(line, -96 + index * 44, ['#ffd76b', '#8fd0ff', '#fff'][index % 3]!)).join('')}<g transform="translate(0 44)">${eye(-34)}${eye(34)}<path d="M-16 46q16 14 32 0" fill="none" stroke="#8ff0d0" stroke-width="7" stroke-linecap="round"/></g>`,
  )
}

/** What somebody says, from one second to another. */
function says(
  second: number,
  from: number,
  to: number,
  x: number,
  y: number,
  text: string,
  side = 1,
): string {
  if (second < from || second > to + 0.2) return ''
  const size = second < to ? pop(second, from) : 1 - (second - to) / 0.2
  const wide = 90 + text.length * 46
  return at(
    x,
    y,
    `<path d="M${-30 * side} 40l${-34 * side} 60 ${84 * side}-56z" fill="#fff"/><rect x="${-wide / 2}" y="-56" width="${wide}" height="112" rx="50" fill="#fff"/>${words(text, 0, 17, 46)}`,
    Math.max(0, size),
  )
}

const room = (second: number, cat: number, step: number, lines: readonly string[]) =>
  `${drawPlace(places.room)}${computer(second, lines)}${drawCat(cat, 655, 250, { step, tail: swing(second, 0.7) })}`

/** Both get to know each other: the program asks for a name. */
function greets(second: number): string {
  const comes = between(second, 0.2, 1.4)
  const lines = [typed("print('你好！')", second, 0.9), typed("input('你叫什么名字？')", second, 2.1)]
  return `${room(second, 60 + 300 * comes, comes > 0 && comes < 1 ? comes * 2.2 : 0, lines)}${says(second, 1.9, 2.9, 800, 110, '你好！', -1)}${says(second, 3.1, 4.6, 800, 110, '你叫什么名字？', -1)}`
}

/** Three steps stand in the program; the cat cannot know the other four. */
function looks(second: number): string {
  const steps = Math.min(3, Math.max(0, (second - 6) * 1.15))
  const sign = (index: number, arrow: string) => {
    const now = steps > index && steps < index + 1
    return at(
      0,
      index * 84,
      `<rect x="-36" y="-36" width="72" height="72" rx="18" fill="${now ? '#ff9a3c' : '#fff'}"/>${words(arrow, 0, 20, 54, now ? '#fff' : '#3d7bf2')}`,
      pop(second, 5.1 + index * 0.2),
    )
  }
  // Covers are cut at the sides.
  const list = at(
    112,
    108,
    ['→', '→', '↓', '?', '?', '?', '?'].map((arrow, index) => sign(index, arrow)).join(''),
  )
  return `${walkMaze(smallMaze, '右右下下右右下', steps, second)}${list}`
}

/** The computer has thought of a number, and does not yet say that a guess was too small. */
function guesses(second: number): string {
  return `${room(second, 360, 0, ['if guess &gt; number:', "  print('大了一点')"])}${thought(840, 92, second < 10.2 ? 0 : second < 14.3 ? pop(second, 10.2) * 0.62 : 0, words('1 … 20', 0, 28, 84))}${says(second, 11, 12.1, 420, 330, '15？')}${says(second, 12.2, 13.1, 600, 190, '大了一点')}${says(second, 13.1, 14.6, 420, 330, '3？')}`
}

/** With the whole way in its program the cat finds the star. */
const finds = (second: number) =>
  `${walkMaze(smallMaze, '右右下下右右下', Math.min(7, (second - 14.9) * 2.1), second)}${confetti(second, 18.3)}`

/** The three tasks of the Python lesson, each shown before the film stops for it. */
export const python: Film = second => {
  if (second < 4.9) return greets(second)
  if (second < 9.9) return looks(second)
  if (second < 14.9) return guesses(second)
  return finds(second)
}
