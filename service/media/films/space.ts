/*
 * Paints one moment of a flight in which the ship stays at the same x while rocks and stars come
 * towards it. A single table of times steers both the stones and the ship's height, so the two
 * cannot get out of step. The axis and the thought follow times of their own.
 */
import { placeIcon } from '../../materials/pictures'
import { drawCat } from '../places/cat'
import { drawPlace } from '../places/place'
import { places } from '../places/places'
import { at, between, confetti, type Film, pop, swing, thought, words } from './film'

/** When a rock comes along, and whether the ship gives way above it. */
const rocks: readonly [second: number, above: boolean][] = [
  [3, false],
  [7.4, true],
  [11, false],
  [14, true],
  [17, false],
]

const [middle, way] = [420, 120]

/** The ship gives way to each rock in good time, and comes back. */
function shipAt(second: number): number {
  // The first span brings the ship out and the second takes it back, so a rock at 3 counts from
  // 1.9 to 4.3 only. Rocks less than 2.4 seconds apart would have their moves added up.
  const moves = rocks.map(
    ([rock, above]) =>
      (above ? -way : way) *
      (between(second, rock - 1.1, rock - 0.3) - between(second, rock + 0.5, rock + 1.3)),
  )
  return middle + moves.reduce((sum, move) => sum + move) + 10 * swing(second, 0.6)
}

/** Higher up is a larger y: the lesson asks about it. */
const axis = `<path d="M0 560V90m-22 30l22-34 22 34" fill="none" stroke="#ffe27a" stroke-width="10" stroke-linecap="round" stroke-linejoin="round"/>${[200, 300, 400, 500].map(y => `<path d="M-12 ${y}h24" stroke="#ffe27a" stroke-width="8" stroke-linecap="round"/>`).join('')}${words('y', 46, 122, 56, '#ffe27a')}`

export const space: Film = second => {
  const y = shipAt(second)
  const flames = 1 + 0.25 * swing(second, 5)
  // The ship leans by half of what its height will change in the next 0.1 seconds, so its nose
  // follows the way it goes.
  const ship = at(
    420,
    y,
    `<g transform="translate(-150 30) scale(${flames.toFixed(2)} 1)"><path d="M0-34q-90 14-110 34 20 20 110 34z" fill="#ff8a3c"/><path d="M0-20q-50 8-64 20 14 12 64 20z" fill="#ffe27a"/></g>
${drawCat(-6, 18, 190, { helmet: true, tail: swing(second, 0.8) })}
<path d="M-120 66l-60 60 90-16zM-120-6l-44-40 80 16z" fill="#e8573f"/><path d="M-160 30q20-52 110-46h150q90 8 120 46-30 42-120 48H-50q-90 4-110-48z" fill="#fff"/><path d="M130-12q60 12 90 42-30 36-90 44z" fill="#ff6d57"/><path d="M-150 44q60 30 280 18 60-4 88-28-30 38-118 44H-50q-80 2-100-34z" fill="#cfd8f3"/><g fill="#4c7dff"><circle cx="-60" cy="32" r="16"/><circle cx="0" cy="32" r="16"/><circle cx="60" cy="32" r="16"/></g>`,
    1,
    (shipAt(second + 0.1) - y) * 0.5,
  )
  const stones = rocks
    .map(([rock, above]) => {
      // At its own second the stone is at 420, exactly where the ship is. It comes into view about
      // 2.5 seconds earlier.
      const x = 420 + (rock - second) * 420
      if (x < -200 || x > 1480) return ''
      // When the ship rises to 300 the stone passes at 570; when it sinks to 540, at 170.
      const fall = above ? middle + 150 : middle - 250
      return at(x, fall, `${placeIcon('rock', 0, 80, 170)}`, 1, second * 90)
    })
    .join('')
  const shown = between(second, 3.2, 3.7) * (1 - between(second, 8.6, 9))
  const asks = second > 5 && second < 6.6 ? (second < 6.3 ? pop(second, 5) : 1 - (second - 6.3) / 0.3) : 0
  return `${drawPlace(places.space, second * 190)}<g opacity="${shown.toFixed(2)}"><g transform="translate(110 0)">${axis}</g></g>${stones}${ship}${thought(
    870,
    190,
    asks,
    `${placeIcon('rocket', -120, 54, 110)}<path d="M0 56V-50m-28 30L0-54l28 34" fill="none" stroke="#3d7bf2" stroke-width="16" stroke-linecap="round" stroke-linejoin="round"/>${words('?', 110, 46, 124, '#ff8a3c')}`,
  )}${confetti(second, 18.2)}`
}
