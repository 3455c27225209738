import type { Colours } from '../../materials/backdrops'
import { placeIcon } from '../../materials/pictures'

/** How the cat of our lessons stands, walks or swims. */
export interface CatPose {
  /** Where it is in a step, from 0 to 1. */
  step?: number
  /** Degrees that it leans forward. */
  lean?: number
  /** Swing of the tail, from -1 to 1. */
  tail?: number
  /** A friend of the same build has another face and fur, light and dark. */
  face?: string
  fur?: Colours
  /** It breathes in here, under the sea and among the stars. */
  helmet?: boolean
}

const leg = (x: number, swing: number, colour: string) => {
  const foot = x + Math.sin(swing) * 5
  const lifted = Math.max(0, Math.cos(swing)) * 3
  return `<path d="M${x}-13L${foot.toFixed(2)} ${(-2.6 - lifted).toFixed(2)}h1.6" stroke="${colour}" stroke-width="5.4"/>`
}

/** The cat of covers, films and stage, with its feet here and 46 units high: the face is that of its costume. */
export function drawCat(x: number, y: number, size: number, pose: CatPose = {}): string {
  const { step = 0, lean = 0, tail = 0, face = 'cat-face', helmet } = pose
  const [light, dark] = pose.fur ?? ['#ffb02e', '#ff822d']
  const turn = step * 2 * Math.PI
  const walks = step !== 0
  const bounce = walks ? -Math.abs(Math.sin(turn)) * 1.6 : 0
  const [back, front] = walks ? [turn, turn + Math.PI] : [0.2, -0.2]
  const end = 8 * tail
  return `<g transform="translate(${x.toFixed(1)} ${y.toFixed(1)}) rotate(${lean.toFixed(1)}) scale(${size / 46})" fill="none" stroke-linecap="round" stroke-linejoin="round">
${leg(-13, front, dark)}${leg(9, back, dark)}
<g transform="translate(0 ${bounce.toFixed(2)})"><path d="M-17-18c-11 0-13-9-9-14q2-4 ${(-1 + end / 2).toFixed(1)}-9" stroke="${dark}" stroke-width="4.6"/>
<rect x="-21" y="-26" width="36" height="19" rx="9.5" fill="${light}"/><path d="M-12-25.500v5M-5-25.700v6" stroke="${dark}" stroke-width="3"/><path d="M-12-8.200h20" stroke="#ffd993" stroke-width="2.4"/></g>
${leg(-16, back, light)}${leg(6, front, light)}
<g transform="translate(0 ${(bounce * 0.6).toFixed(2)})">${placeIcon(face, 11, -12, 33)}${
    helmet
      ? '<circle cx="10" cy="-29" r="24" fill="#dff6ff" fill-opacity=".1" stroke="#fff" stroke-width="1.6"/><path d="M-8-36a20 20 0 0 1 9-11" stroke="#fff" stroke-width="2.6"/>'
      : ''
  }</g></g>`
}
