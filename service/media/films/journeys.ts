/*
 * Builds the films in which the cat walks, or swims, through a place and stops for questions.
 * `journey` turns a place and its company into a function of the second alone: nothing is
 * remembered between pictures, so any second can be drawn by itself. The way walked comes from
 * `gone` and the thoughts from `thinks`, which read the same list of stops, and the company gets
 * the same `walked` and `moves` as the cat to keep in step with it.
 */
import { placeIcon } from '../../materials/pictures'
import { type CatPose, drawCat } from '../places/cat'
import { drawPlace, type Place } from '../places/place'
import { places, star } from '../places/places'
import { at, between, confetti, type Film, pop, swing } from './film'
import { type AskingFilm, gone, thinks } from './questions'

/** Someone on the cat's way. */
type Company = (second: number, walked: number, moves: boolean) => string

/** How far the cat gets from one stop to the next. */
const stretch = 330

/**
 * Stands in for missing company, so that `journey` can call both sides without asking.
 */
const noBody: Company = () => ''

interface Journey {
  place: Place
  /** Before and behind the cat. */
  before?: Company
  behind?: Company
  /**
   * Spread last into the cat's pose, so it may replace `step` and `tail`; what it leaves out stays
   * as `journey` sets it.
   */
  pose?(second: number): CatPose
  /** Above the ground, for whoever swims. */
  height?(second: number): number
}

/** The cat travels through a place from question to question, and there is a feast at the end. */
function journey(name: AskingFilm, { place, before = noBody, behind = noBody, pose, height }: Journey): Film {
  return second => {
    // In the meadow the first leg counts 1 of 10, so at second 2 the cat has come 330 far; at the
    // end of any film it is 3300.
    const walked = gone(name, second) * stretch
    // Looks 0.05 seconds ahead: below 0.7 units, or 14 a second, the legs rest, so the cat does
    // not creep at the soft ends of a leg.
    const moves = gone(name, second + 0.05) * stretch - walked > 0.7
    // The latest question, at second 18 in the meadow, has its thought gone by 18.45, just before
    // the feast.
    const feast = between(second, 18.5, 18.9)
    const hop = feast * Math.abs(swing(second, 1.1)) * 60
    const cat = drawCat(430, 652 - hop - (height?.(second) ?? 0), 250, {
      step: moves ? walked / 150 : 0,
      tail: swing(second, 0.7),
      ...pose?.(second),
    })
    // Later drawings cover earlier ones, so this order puts the cat between its company and the
    // thought over both.
    return `${drawPlace(place, walked)}${behind(second, walked, moves)}${cat}${before(second, walked, moves)}${thinks(name, second, 880, 220)}${confetti(second, 18.5)}`
  }
}

const noteColours = ['#ffe27a', '#ffc4dc']

/** Notes rise from a singer and fade. */
const notes = (x: number, y: number, second: number, shift = 0) =>
  [0, 1]
    .map(index => {
      // Runs from 0 to 1 in about 2.2 seconds and starts again. The two notes are half a round
      // apart: while one is new, the other is 85 up and half faded.
      const part = (second * 0.45 + shift + index / 2) % 1
      const note = `<g opacity="${(1 - part).toFixed(2)}"><ellipse rx="11" ry="8.5" transform="rotate(-20)"/><path d="M9-3v-40q16 4 16 20" fill="none" stroke-width="5" stroke-linecap="round"/></g>`
      return `<g fill="${noteColours[index]}" stroke="${noteColours[index]}">${at(x + 26 * swing(part, 1.5), y - part * 170, note)}</g>`
    })
    .join('')

const singers: readonly [icon: string, x: number, y: number, size: number][] = [
  ['tropical-fish', 160, 260, 120],
  ['blowfish', 690, 560, 110],
  ['octopus', 940, 600, 150],
  ['fish', 1160, 540, 110],
]
const choir: Company = second =>
  singers
    .map(([icon, x, y, size], index) => {
      // Without its sign the swing has two beats a round, so each singer bobs 1.8 times a second,
      // a little apart from its neighbour.
      const beat = Math.abs(swing(second, 0.9, index / 8))
      return (
        at(x, Math.round(y - 14 * beat), placeIcon(icon, 0, 0, size)) +
        notes(x, y - size, second, index * 0.23)
      )
    })
    .join('')

const apples: Company = second => {
  const fruit = ['red-apple', 'tangerine', 'pear', 'red-apple', 'peach']
  return Array.from({ length: 5 }, (_, index) => {
    // Squared below, so that the fruit speeds up as it falls: halfway through its time it has only
    // come from 90 to 225, of 630 in the end.
    const part = (second * 0.55 + index / 5) % 1
    return placeIcon(fruit[index]!, 140 + index * 260, Math.round(90 + part * part * 540), 70)
  }).join('')
}

const friends: readonly [face: string, fur: [string, string], x: number][] = [
  ['dog-face', ['#e5b27d', '#a9713f'], 150],
  ['mouse-face', ['#d5dae3', '#9aa5b8'], 700],
]
const runners: Company = (second, walked, moves) =>
  friends
    .map(([face, fur, x], index) => {
      // The friends share the cat's `walked`, so they stop at its questions. The half round
      // between them lets one drift ahead while the other falls back.
      return drawCat(x + 26 * swing(second, 0.25, index / 2), 596, 190, {
        face,
        fur,
        step: moves ? walked / 130 + index / 3 : 0,
        tail: swing(second, 0.8, index / 2),
      })
    })
    .join('')

/** One more copy of the cat joins after each question, until the star is well guarded. */
const copies: Company = (second, walked, moves) =>
  [130, 720, 960, 1180]
    .map((x, index) => {
      // 3.4, 7.4, 11.4 and 15.4 lie 0.4 seconds after the stops of the night in `thoughts`, and
      // have to move along with them.
      const size = pop(second, 3.4 + index * 4)
      if (!size) return ''
      return drawCat(x, 640, 170 * size, {
        step: moves ? walked / 120 + index / 4 : 0,
        tail: swing(second, 0.8, index / 4),
      })
    })
    .join('')

const brush: Company = second => {
  const [x, y] = [640, 560 + 40 * swing(second, 0.5)]
  return placeIcon('paintbrush', x, y, 130, 8 * swing(second, 1))
}

const butterfly: Company = second =>
  placeIcon('butterfly', 720 + 60 * swing(second, 0.2), 500 + 30 * swing(second, 0.45), 54)

/** The gate stands where the last stretch ends; the cat goes through between its posts. */
const gate = (walked: number) => 240 + 10 * stretch - walked
/**
 * The gate comes in two halves because the cat is drawn between them: this one belongs in
 * `behind`, `nearPost` in `before`.
 */
const farPost: Company = (_, walked) =>
  at(gate(walked), 0, `<path d="M40 600V330" stroke="#e9eefc" stroke-width="16" stroke-linecap="round"/>`)
const nearPost: Company = (_, walked) =>
  at(
    gate(walked),
    0,
    `<path d="M-50 672V330" stroke="#fff" stroke-width="18" stroke-linecap="round"/><path d="M-62 300l116-14v72l-116 14z" fill="#4f7ff0"/>${star([-4, 330, 50])}${placeIcon('chequered-flag', -34, 310, 84)}`,
  )

export const journeys = {
  meadow: journey('meadow', {
    place: places.meadow,
    behind: (...now) => butterfly(...now) + farPost(...now),
    before: nearPost,
  }),
  orchard: journey('orchard', {
    place: places.orchard,
    behind: apples,
    before: () => placeIcon('basket', 620, 660, 130),
  }),
  sea: journey('sea', {
    place: places.sea,
    behind: choir,
    pose: () => ({ helmet: true, lean: -4 }),
    height: second => Math.round(70 + 22 * swing(second, 0.35)),
  }),
  studio: journey('studio', { place: places.studio, before: brush }),
  track: journey('track', { place: places.track, behind: runners }),
  night: journey('night', {
    place: places.night,
    behind: copies,
    // The star is drawn around 0, 0 and put in place by `at`, so that it turns about its own
    // middle.
    before: second => at(640, 420 + 14 * swing(second, 0.4), star([0, 0, 110]), 1, 6 * swing(second, 0.3)),
  }),
}
