import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import type { Scene } from './backdrops'

/** Drawings of 32 by 32 units. */
type Icons = Record<string, { body: string }>

let icons: Icons | undefined

/** The markup of one drawing. The collection is large, so it is read when the first one is wanted. */
function bodyOf(icon: string): string {
  icons ??= JSON.parse(
    readFileSync(
      createRequire(import.meta.url).resolve('@iconify-json/fluent-emoji-flat/icons.json'),
      'utf8',
    ),
  ).icons as Icons
  const found = icons[icon]
  if (!found) throw new Error(`No drawing: ${icon}`)
  return found.body
}

/** A picture that shows this part of a drawing. */
export const svg = (
  [x, y, width, height]: readonly [x: number, y: number, width: number, height: number],
  content: string,
) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="${x} ${y} ${width} ${height}">${content}</svg>`

/** A drawing with the middle of its lower edge here, to stand in a larger one. */
export const placeIcon = (icon: string, x: number, y: number, size: number, turned = 0) =>
  `<g transform="translate(${x} ${y}) rotate(${turned}) scale(${size / 32}) translate(-16 -32)">${bodyOf(icon)}</g>`

/** Width and height of a costume. */
export const costumeSize = 160

export function drawCostume(icon: string): string {
  return svg(
    [0, 0, costumeSize, costumeSize],
    `<g transform="scale(${costumeSize / 32})">${bodyOf(icon)}</g>`,
  )
}

/**
 * So far sky and hills go on beyond a scene, at each side and above and below: other stages are wider, or higher. With a
 * title or a size of its own it is a picture, and ends there.
 */
const beyond = [160, 140] as const

export function drawScene({ size, sky, ground, things, title }: Scene): string {
  const [width, height] = size ?? [960, 720]
  const [top, bottom] = sky
  const [aside, above] = size || title ? [0, 0] : beyond
  const box = [-aside, -above, width + 2 * aside, height + 2 * above] as const
  const parts = [
    `<defs><linearGradient id="sky" gradientUnits="userSpaceOnUse" x1="0" x2="0" y1="0" y2="${height}"><stop stop-color="${top}"/><stop offset="1" stop-color="${bottom}"/></linearGradient></defs>`,
    `<rect x="${box[0]}" y="${box[1]}" width="${box[2]}" height="${box[3]}" fill="url(#sky)"/>`,
  ]
  if (ground) {
    const [far, near] = ground
    const y = height * 0.62
    const [w, bend] = [width / 2, height * 0.08]
    // From one wave before the scene to one behind it.
    const hill = (y: number, bend: number, colour: string) =>
      `<path d="M${-w} ${y}q${w / 2} ${bend} ${w} 0t${w} 0t${w} 0t${w} 0V${height + above}H${-w}z" fill="${colour}"/>`
    parts.push(hill(y, bend, far), hill(y + bend, -bend, near))
  }
  for (const thing of things) parts.push(placeIcon(...thing))
  if (title)
    parts.push(
      `<text x="${width / 2}" y="${height * 0.17}" text-anchor="middle" font-family="sans-serif" font-weight="bold" font-size="${height * 0.11}" fill="#fff" stroke="#3a3f5c" stroke-width="14" stroke-linejoin="round" paint-order="stroke">${title}</text>`,
    )
  return svg(box, parts.join(''))
}
