/*
 * Paints one moment of a film as SVG text, from the place at the back to the confetti in front.
 * Everything is worked out from the given second and nothing is kept between moments. The parts
 * share only the time, so when one span moves, the spans that follow on from it have to be moved
 * by hand as well.
 */
import { drawCat } from '../places/cat'
import { drawPlace } from '../places/place'
import { places } from '../places/places'
import { at, between, confetti, type Film, pop, swing, thought } from './film'

/** The robot of the lessons: a small car with a face. */
function robot(x: number, y: number, rolled: number, lean: number, awake: number): string {
  // The hub lies 34 above the ground, as much as the radius, so the wheel just touches it.
  const wheel = (left: number) =>
    at(
      left,
      -34,
      '<circle r="34" fill="#3a3f5c"/><circle r="17" fill="#ffd04d"/><path d="M-17 0h34M0-17v34" stroke="#e0a21f" stroke-width="6"/>',
      1,
      rolled,
    )
  const eye = (left: number) =>
    `<ellipse cx="${left}" cy="-178" rx="12" ry="${(2 + 12 * awake).toFixed(1)}" fill="#8ff0d0"/>`
  return at(
    x,
    y,
    `<path d="M0-250v-34" stroke="#8d9ac8" stroke-width="9"/><circle cy="-292" r="14" fill="${awake > 0.5 ? '#ff7f6b' : '#b9c4e6'}"/><rect x="-92" y="-252" width="184" height="140" rx="44" fill="#fff"/><rect x="-68" y="-226" width="136" height="88" rx="30" fill="#2d3a68"/>${eye(-30)}${eye(30)}<path d="M-14-156q14 ${(10 * awake).toFixed(1)} 28 0" fill="none" stroke="#8ff0d0" stroke-width="6" stroke-linecap="round"/><rect x="-120" y="-118" width="240" height="84" rx="34" fill="#4f8df7"/><path d="M-120-84h240" stroke="#fff" stroke-opacity=".5" stroke-width="8"/>${wheel(-70)}${wheel(70)}`,
    1,
    lean,
  )
}

/** Sound on its way to both sides. */
const beep = (x: number, y: number, second: number, from: number, to: number) =>
  second < from || second > to
    ? ''
    : [0, 1, 2]
        .map(ring => {
          // The three rings run a third of a round apart. Half a second after the start they are
          // at 0.8, 0.13 and 0.47, so their radii are 118, 44.7 and 81.3.
          const part = ((second - from) * 1.6 + ring / 3) % 1
          return `<circle cx="${x}" cy="${y}" r="${(30 + part * 110).toFixed(1)}" fill="none" stroke="#ff8a3c" stroke-width="9" opacity="${(1 - part).toFixed(2)}"/>`
        })
        .join('')

const block = (colour: string) =>
  `<path d="M-60-24h18q6 0 8 8t8 7h16q6 0 8-7t8-8H60v48H6q-6 0-8 8t-8 7h-16q-6 0-8-7t-8-8h-18z" fill="${colour}"/>`

/** Blocks fly from the cat into the robot, which wakes up. */
const sends = (second: number) =>
  ['#12b34a', '#d856a2', '#0089ff']
    .map((colour, index) => {
      // The blocks set off at 1.5, 2.05 and 2.6, each before the last has landed. The third lands
      // at 3.6, just when the robot is fully awake.
      const part = between(second, 1.5 + index * 0.55, 2.5 + index * 0.55)
      if (part <= 0 || part >= 1) return ''
      return at(
        440 + part * 420,
        440 - Math.sin(part * Math.PI) * 180,
        block(colour),
        1 - part * 0.4,
        part * 30,
      )
    })
    .join('')

const lights = (second: number) => {
  const on = between(second, 11.6, 12.2)
  const cone = (x: number, colour: string, shift: number) =>
    `<path transform="rotate(${(16 * swing(second, 0.35, shift)).toFixed(1)} ${x} 0)" d="M${x} -20L${x - 170} 720h340z" fill="${colour}" opacity="${(0.26 * on).toFixed(2)}"/>`
  const ball = `<path d="M0-240V-64" stroke="#8d9ac8" stroke-width="6"/><circle r="66" fill="#cfd8f3"/><g stroke="#fff" stroke-width="5" fill="none"><path d="M-62-22H62M-62 22H62"/><ellipse rx="${(30 + 14 * swing(second, 0.5)).toFixed(1)}" ry="66"/></g>`
  // Until the lights come on, the ball hangs at -90 with a radius of 66, wholly above the picture.
  // It comes down to 100.
  return `<rect width="1280" height="720" fill="#1d1f5c" opacity="${(0.45 * on).toFixed(2)}"/>${cone(260, '#ff8fb0', 0)}${cone(640, '#ffe27a', 0.3)}${cone(1020, '#7fd8ff', 0.6)}${at(640, -90 + 190 * on, ball)}`
}

/** The cat writes the robot a program: it sounds, it drives, and in the end both dance. */
export const robotFilm: Film = second => {
  const comes = between(second, 0.1, 1.2)
  const awake = between(second, 3.2, 3.6)
  const drives = between(second, 6.4, 11.4)
  const dances = between(second, 12, 12.4)
  const beat = Math.abs(swing(second, 1))
  // One whole sine wave: a quarter of the way the robot is 260 to the right, at three quarters 260
  // to the left, and it ends where it began.
  const lap = Math.sin(drives * Math.PI * 2) * 260
  const x = 880 + lap * (1 - dances)
  const cat = drawCat(80 + 260 * comes, 660 - dances * beat * 50, 240, {
    step: comes > 0 && comes < 1 ? comes * 2 : 0,
    tail: swing(second, dances ? 1 : 0.6),
    lean: dances * 7 * swing(second, 0.5),
  })
  // The thought shrinks within 0.2 seconds, so at 6.4 it has half its size. The maximum keeps it
  // at 0 from then on.
  const asks = second < 4.9 ? 0 : second < 6.3 ? pop(second, 4.9) : Math.max(0, 1 - (second - 6.3) / 0.2)
  const plan = `<g transform="translate(-140 0)">${block('#12b34a')}</g><g transform="translate(0 0)">${block('#d856a2')}</g><g transform="translate(140 0)">${block('#0089ff')}</g>`
  // The wheels turn 1.7 degrees for each unit driven, since a radius of 34 needs about 1.69 to
  // roll without sliding.
  return `${drawPlace(places.workshop)}${lights(second)}${sends(second)}${robot(x, 655 - dances * (1 - beat) * 30, lap * 1.7, dances * 9 * swing(second, 0.5, 0.25), awake)}${beep(x, 350, second, 3.7, 5)}${cat}${thought(640, 190, asks, plan)}${confetti(second, 17.5)}`
}
