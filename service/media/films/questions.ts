/*
 * Holds what the cat thinks of at each question and derives its walk from the same stops.
 * `thoughts` lists, for each film, the second of a stop and a small SVG picture laid out around
 * the middle of the thought bubble. `thinks` shows the picture around its stop, while `gone`
 * spreads the way over the time between stops, so moving a stop shifts both together. The stops
 * have to rise within a film and match the seconds of the lesson's questions, which the test
 * beside this checks.
 */
import { placeIcon } from '../../materials/pictures'
import { at, between, filmLength, pop, row, thought, words } from './film'

const mark = (x: number, y = 44, size = 120) => words('?', x, y, size, '#ff8a3c')
/**
 * Begins at `x` and has its tip at `x + length`, at the height of the middle: `arrow(-106, 62)`
 * points to -44.
 */
const arrow = (x: number, length = 90) =>
  `<path d="M${x} 0h${length}m-26-24l26 24-26 24" fill="none" stroke="#3d7bf2" stroke-width="16" stroke-linecap="round" stroke-linejoin="round"/>`

/**
 * The left edge is at -120 whatever the width, so stacked blocks line up. Without a hat the body
 * is 60 high; its bump reaches 14 further down, as deep as the notch on top.
 */
const block = (y: number, width: number, colour: string, hat = false) =>
  `<path transform="translate(-120 ${y})" d="M0 ${hat ? '8q50-40 100 0' : '8a8 8 0 0 1 8-8h22q6 0 8 7t8 7h24q6 0 8-7t8-7'}H${width - 8}a8 8 0 0 1 8 8v44a8 8 0 0 1-8 8H88q-6 0-8 7t-8 7H48q-6 0-8-7t-8-7H8a8 8 0 0 1-8-8z" fill="${colour}" stroke="#0002" stroke-width="3"/>`

/**
 * Rows run from -2 to 1 to lie around the middle. In the odd ones the stones are shifted by 14;
 * for row -1 the remainder is -1, which still counts as true.
 */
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

/**
 * The wall is built around its own middle, so it needs a group to move it to the right of the
 * arrow.
 */
const intoWall = `${placeIcon('cat-face', -170, 50, 100)}${arrow(-106, 62)}<g transform="translate(56 0)">${wall}</g>${mark(184, 38, 104)}`

/**
 * The second block sits at 60 and is drawn later, so it covers the lower edge of the hat block,
 * which ends at 68, and the two look joined.
 */
const practice = `<g transform="translate(-46 -64)">${block(0, 250, '#12b34a', true)}${block(60, 200, '#2f8df5')}</g>${placeIcon('backhand-index-pointing-up', 130, 92, 88)}`

const pressed = (icon: string) =>
  `${placeIcon(icon, -110, 52, 116)}${placeIcon('backhand-index-pointing-up', -70, 92, 76)}`

/**
 * Up and down are orange, right and left grey, which sets the two pairs apart.
 */
const signs = (['↑', '→', '↓', '←'] as const)
  .map((sign, index) => words(sign, index * 84 - 66, 26, 72, index % 2 ? '#9aa6c4' : '#ff8a3c'))
  .join('')

/**
 * Five petals, 72 degrees apart, make the full turn. Only the first is solid; the pale ones show
 * where its repetitions go.
 */
const petals = Array.from(
  { length: 5 },
  (_, index) =>
    `<ellipse cy="-44" rx="20" ry="38" transform="rotate(${index * 72})" fill="#ff8fb0" fill-opacity="${index ? 0.35 : 1}"/>`,
).join('')

/** What the cat thinks of when a lesson of the block IDE asks its questions, by the second of each stop. */
export const thoughts = {
  meadow: [
    [
      2,
      `${placeIcon('cat-face', -165, 50, 100)}${arrow(-92)}<g transform="translate(150 -30)">${block(0, 180, '#9aa6c4')}${words('?', -30, 49, 50, '#fff')}</g>`,
    ],
    [4, row(['bird', 'rabbit-face', 'honeybee', 'turtle'], 46, 88, 14)],
    [6, `${words('10 + 10 + 10 =', -50, 25, 54)}${mark(196, 34, 92)}`],
    [
      8,
      `<g transform="translate(-66 0)">${row(['rabbit-face', 'monkey-face', 'dog-face'], 46, 92, 12)}</g>${placeIcon('fork-and-knife-with-plate', 176, 48, 96)}`,
    ],
    [10, intoWall],
    [12, row(['evergreen-tree', 'beach-with-umbrella', 'rocket'], 54, 112, 26)],
    [14, practice],
    [
      16,
      `${placeIcon('triangular-flag', -178, 52, 104)}${placeIcon('cat-face', -62, 46, 88)}${arrow(8, 110)}<path d="M164-70V70" stroke="#3a3f5c" stroke-width="12" stroke-linecap="round" stroke-dasharray="2 26"/>`,
    ],
    [
      18,
      `${placeIcon('cat-face', -130, 52, 104)}${placeIcon('studio-microphone', 0, 56, 112)}${placeIcon('sparkles', 130, 50, 96)}`,
    ],
  ],
  sea: [
    [3, `${pressed('fish')}${arrow(-10)}${mark(150)}`],
    [7, row(['musical-notes', 'speech-balloon', 'alarm-clock'], 50, 104, 24)],
    [11, row(['trumpet', 'spiral-shell', 'drum', 'coral'], 46, 88, 14)],
    [15, `${pressed('fish')}${arrow(-10)}${placeIcon('musical-notes', 158, 52, 104)}`],
  ],
  maze: [
    [3, `<g transform="translate(-140 0)">${wall}</g>${placeIcon('eyes', 20, 48, 100)}${mark(150)}`],
    [7, `${words('20 - 20 =', -50, 28, 66)}${mark(170, 40, 104)}`],
    [11, intoWall],
    [15, `${placeIcon('cat-face', -170, 48, 96)}${signs}`],
  ],
  orchard: [
    [
      3,
      `${placeIcon('red-apple', -160, 44, 88)}${arrow(-96, 70)}${placeIcon('basket', 40, 54, 110)}${mark(170)}`,
    ],
    [7, `${words('3 + 2 =', -50, 28, 72)}${mark(140, 42, 108)}`],
    [11, row(['red-apple', 'rock', 'pear', 'honeybee'], 46, 88, 14)],
    [
      15,
      `${placeIcon('red-apple', -160, 44, 88)}${arrow(-96, 70)}${placeIcon('basket', 40, 54, 110)}${words('+1', 170, 30, 84, '#12b34a')}`,
    ],
  ],
  studio: [
    [
      3,
      `${placeIcon('paintbrush', -40, 40, 104)}<path d="M-200 40q50-34 110-4" fill="none" stroke="#ff7fa6" stroke-width="18" stroke-linecap="round"/>${mark(140)}`,
    ],
    [
      7,
      `<g transform="translate(-110 0)">${petals}<circle r="15" fill="#ffd04d"/></g>${words('×', 20, 28, 80)}${mark(130)}`,
    ],
    [11, row(['sunflower', 'rainbow', 'snowflake'], 50, 104, 24)],
    [
      15,
      `<g fill="none" stroke-width="14" stroke-linecap="round" transform="translate(-60 0)"><path d="M60-60V60H-60V-60" stroke="#c3cbe6" stroke-dasharray="2 26"/><path d="M-60-60H60" stroke="#3d7bf2"/></g>${placeIcon('paintbrush', 96, -2, 96)}`,
    ],
  ],
  track: [
    [3, `${placeIcon('cat-face', -160, 48, 96)}${mark(-30)}${placeIcon('dog-face', 120, 48, 96)}`],
    [7, row(['megaphone', 'ear', 'dog-face'], 50, 104, 24)],
    [11, practice],
    [
      15,
      `${placeIcon('cat-face', -180, 46, 92)}${placeIcon('megaphone', -64, 46, 88)}${placeIcon('dog-face', 52, 46, 92)}${arrow(118, 80)}`,
    ],
  ],
  night: [
    [
      3,
      `${placeIcon('cat-face', -150, 50, 100)}${arrow(-80, 80)}${placeIcon('cat-face', 70, 50, 100)}${mark(180)}`,
    ],
    [7, `${words('1 + 3 =', -50, 28, 72)}${mark(140, 42, 108)}`],
    [
      11,
      `${placeIcon('cat-face', -130, 52, 104)}${placeIcon('studio-microphone', 0, 56, 112)}${placeIcon('sparkles', 130, 50, 96)}`,
    ],
    [
      15,
      `${placeIcon('cat-face', -150, 46, 88)}${placeIcon('glowing-star', 0, 58, 118)}${placeIcon('cat-face', 150, 46, 88)}`,
    ],
  ],
} satisfies Record<string, readonly (readonly [second: number, content: string])[]>

/** A film in which the cat goes from question to question. */
export type AskingFilm = keyof typeof thoughts

/** The cat's thought at this second, if it has one. */
export function thinks(film: AskingFilm, second: number, x: number, y: number, fromRight = false): string {
  // A thought is there for 1.3 seconds around its stop. Stops lie at least 2 seconds apart, so two
  // thoughts never meet and the first that fits is the only one.
  const now = thoughts[film].find(([stop]) => second > stop - 0.85 && second < stop + 0.45)
  if (!now) return ''
  const [stop, content] = now
  // It pops up within 0.4 seconds, stays through the stop and shrinks in the last 0.2. For a stop
  // at 7 it begins at 6.15, is settled at 6.55, has half its size at 7.35 and is gone at 7.45.
  const size = second < stop + 0.25 ? pop(second, stop - 0.85) : 1 - (second - stop - 0.25) / 0.2
  return thought(x, y, size, content, fromRight)
}

/** How much of its way the cat has gone, of 10. It stands still only when it is asked. */
export function gone(film: AskingFilm, second: number): number {
  // The start and the end of the film count as stops too, so there is a leg before the first
  // question and one after the last, and the sum below always has something to add.
  const stops = [0, ...thoughts[film].map(([stop]) => stop), filmLength]
  // Each leg counts half its seconds, so all legs together make 10 for a film of 20 seconds; the
  // gate in the meadow and the pace in the maze rely on that. Legs behind the cat count in full,
  // those ahead as 0. In the sea, with stops at 3, 7, 11 and 15, the legs are 1.5, 2, 2, 2 and
  // 2.5, and the cat stands at 1.5 from second 2.5 to 3.15.
  return stops
    .slice(1)
    .map((stop, leg) => ((stop - stops[leg]!) / 2) * between(second, stops[leg]! + 0.15, stop - 0.5))
    .reduce((sum, stretch) => sum + stretch)
}
