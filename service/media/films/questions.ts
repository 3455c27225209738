import { placeIcon } from '../../materials/pictures'
import { at, between, pop, row, thought, words } from './film'

const mark = (x: number, y = 44, size = 120) => words('?', x, y, size, '#ff8a3c')
const arrow = (x: number, length = 90) =>
  `<path d="M${x} 0h${length}m-26-24l26 24-26 24" fill="none" stroke="#3d7bf2" stroke-width="16" stroke-linecap="round" stroke-linejoin="round"/>`

const block = (y: number, width: number, colour: string, hat = false) =>
  `<path transform="translate(-120 ${y})" d="M0 ${hat ? '8q50-40 100 0' : '8a8 8 0 0 1 8-8h22q6 0 8 7t8 7h24q6 0 8-7t8-7'}H${width - 8}a8 8 0 0 1 8 8v44a8 8 0 0 1-8 8H88q-6 0-8 7t-8 7H48q-6 0-8-7t-8-7H8a8 8 0 0 1-8-8z" fill="${colour}" stroke="#0002" stroke-width="3"/>`

const wall = at(
  0,
  0,
  [-2, -1, 0, 1]
    .map(line =>
      [0, 1, 2]
        .map(
          stone =>
            `<rect x="${stone * 46 - 70 + (line % 2 ? 14 : 0)}" y="${line * 38}" width="42" height="34" rx="6" fill="${(stone + line) % 2 ? '#d9694a' : '#e8815d'}"/>`,
        )
        .join(''),
    )
    .join(''),
)

/** What the cat thinks of when the lessons of the block IDE ask their questions, by the second of each stop. */
const thoughts: readonly [second: number, content: string][] = [
  [
    2,
    `${placeIcon('cat-face', -165, 50, 100)}${arrow(-92)}<g transform="translate(150 -30)">${block(0, 180, '#9aa6c4')}${words('?', -30, 49, 50, '#fff')}</g>`,
  ],
  [4, `${row(['bird', 'rabbit-face', 'honeybee', 'turtle'], 46, 88, 14)}`],
  [6, `${words('10 + 10 + 10 =', -50, 25, 54)}${mark(196, 34, 92)}`],
  [
    8,
    `${row(['rabbit-face', 'monkey-face', 'dog-face'], 46, 92, 12).replace(/^/, '<g transform="translate(-66 0)">')}</g>${placeIcon('fork-and-knife-with-plate', 176, 48, 96)}`,
  ],
  [
    10,
    `${placeIcon('cat-face', -170, 50, 100)}${arrow(-106, 62)}<g transform="translate(56 0)">${wall}</g>${mark(184, 38, 104)}`,
  ],
  [12, row(['evergreen-tree', 'beach-with-umbrella', 'rocket'], 54, 112, 26)],
  [
    14,
    `<g transform="translate(-46 -64)">${block(0, 250, '#12b34a', true)}${block(60, 200, '#2f8df5')}</g>${placeIcon('backhand-index-pointing-up', 130, 92, 88)}`,
  ],
  [
    16,
    `${placeIcon('triangular-flag', -178, 52, 104)}${placeIcon('cat-face', -62, 46, 88)}${arrow(8, 110)}<path d="M164-70V70" stroke="#3a3f5c" stroke-width="12" stroke-linecap="round" stroke-dasharray="2 26"/>`,
  ],
  [
    18,
    `${placeIcon('cat-face', -130, 52, 104)}${placeIcon('studio-microphone', 0, 56, 112)}${placeIcon('sparkles', 130, 50, 96)}`,
  ],
]

/** The seconds at which the cat stands still and thinks. */
export const stops = thoughts.map(([second]) => second)

/** The cat's thought at this second, if it has one. */
export function thinks(second: number, x: number, y: number, fromRight = false): string {
  const now = thoughts.find(([stop]) => second > stop - 0.85 && second < stop + 0.45)
  if (!now) return ''
  const [stop, content] = now
  const size = second < stop + 0.25 ? pop(second, stop - 0.85) : 1 - (second - stop - 0.25) / 0.2
  return thought(x, y, size, content, fromRight)
}

/** How much of its way the cat has gone, in stretches from stop to stop. */
export function gone(second: number): number {
  const stretch = Math.floor(second / 2)
  return stretch + between(second - stretch * 2, 0.15, 1.5)
}
