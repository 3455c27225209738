import type { Colours } from '../../materials/backdrops'

export const [width, height] = [1280, 720]

/** After this much every layer begins anew, so that one can travel on and on. */
export const round = 1600

/** What stands at one distance. */
export interface Layer {
  /** How far it moves while the ground moves by 1. */
  speed: number
  art: string
}

/** Where a lesson, its cover and its film take place. */
export interface Place {
  sky: Colours
  /** From the back to the front. */
  layers: Layer[]
}

/** Draws the place as it looks after a walk of this length. */
export function drawPlace({ sky: [top, bottom], layers }: Place, walked = 0): string {
  const parts = layers.map(({ speed, art }) => {
    // By whole points: a film of it is half as large.
    const left = -Math.round((walked * speed) % round)
    const copy = (x: number) => `<g transform="translate(${x})">${art}</g>`
    return copy(left) + (speed && left + round < width ? copy(left + round) : '')
  })
  return `<defs><linearGradient id="sky" x2="0" y2="1"><stop stop-color="${top}"/><stop offset="1" stop-color="${bottom}"/></linearGradient></defs><rect width="${width}" height="${height}" fill="url(#sky)"/>${parts.join('')}`
}

/**
 * A ridge that goes up and down and ends as it begins. The next copy covers the overlap, without which a small picture
 * shows a line there.
 */
export const hills = (y: number, rise: number, colour: string, waves = 2) => {
  const half = round / waves / 2
  return `<path d="M0 ${y}q${half / 2} ${-rise} ${half} 0${`t${half} 0`.repeat(waves * 2 - 1)}h8V${height}H0z" fill="${colour}"/>`
}
