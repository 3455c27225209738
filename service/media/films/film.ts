import { placeIcon } from '../../materials/pictures'
import { height, width } from '../places/place'

/** Every film of a lesson is this long, in seconds: the lesson's questions stop it on the way. */
export const filmLength = 20

/** What a film shows at this second, as the inside of an SVG picture of 1280 by 720. */
export type Film = (second: number) => string

/** From 0 to 1 while the time goes from one second to the other, softly at both ends. */
export function between(second: number, from: number, to: number): number {
  const part = Math.min(1, Math.max(0, (second - from) / (to - from)))
  return part * part * (3 - 2 * part)
}

/** Grows a little too far and settles, as something that pops up does. */
export function pop(second: number, from: number): number {
  const part = Math.min(1, Math.max(0, (second - from) / 0.4))
  return part === 0 ? 0 : 1 + 2.2 * (part - 1) ** 3 + 1.2 * (part - 1) ** 2
}

export const swing = (second: number, times = 1, shift = 0) =>
  Math.sin((second * times + shift) * 2 * Math.PI)

export const at = (x: number, y: number, content: string, scale = 1, turned = 0) =>
  `<g transform="translate(${x.toFixed(1)} ${y.toFixed(1)}) rotate(${turned.toFixed(1)}) scale(${scale.toFixed(3)})">${content}</g>`

/** Words are short, and the same on every machine that draws the film. */
export const words = (text: string, x: number, y: number, size: number, colour = '#3a3f5c') =>
  `<text x="${x}" y="${y}" text-anchor="middle" font-family="Noto Sans CJK SC" font-weight="900" font-size="${size}" fill="${colour}">${text}</text>`

/** Drawings in a row, with its middle here. */
export const row = (icons: readonly string[], y = 46, size = 92, gap = 16) =>
  icons
    .map((icon, index) => placeIcon(icon, (index - (icons.length - 1) / 2) * (size + gap), y, size))
    .join('')

/** A thought of whoever is below, at its left or right: the content lies around the middle. */
export function thought(x: number, y: number, size: number, content: string, fromRight = false): string {
  if (size <= 0) return ''
  const side = fromRight ? -1 : 1
  const dot = (left: number, top: number, radius: number) =>
    `<circle cx="${side * left}" cy="${top}" r="${radius}"/>`
  return at(
    x,
    y,
    `<g fill="#3a3f5c" fill-opacity=".14" transform="translate(0 8)"><rect x="-260" y="-105" width="520" height="210" rx="100"/></g><g fill="#fff"><rect x="-260" y="-105" width="520" height="210" rx="100"/>${dot(-190, 118, 24)}${dot(-232, 158, 13)}</g>${content}`,
    size,
  )
}

/** Coloured paper falls from above. */
export function confetti(second: number, from: number): string {
  if (second < from) return ''
  const colours = ['#ff7f8f', '#ffd04d', '#5fc9f2', '#8fdc7a', '#b28cff']
  return Array.from({ length: 46 }, (_, index) => {
    const speed = 260 + ((index * 61) % 200)
    const x = ((index * 283) % width) + 24 * swing(second, 0.8, index / 7)
    const y = (second - from) * speed - 30 - ((index * 97) % 420)
    return y > height
      ? ''
      : at(
          x,
          y,
          `<rect x="-9" y="-6" width="18" height="12" rx="3" fill="${colours[index % 5]}"/>`,
          1,
          index * 40 + second * 200,
        )
  }).join('')
}
