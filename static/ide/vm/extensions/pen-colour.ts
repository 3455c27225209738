import { clamp } from '../engine/values'

/** A colour as the pen's blocks change it, each part from 0 to 100. The colour itself goes round. */
export interface PenColour {
  color: number
  saturation: number
  brightness: number
  transparency: number
}

export type ColourPart = keyof PenColour

export const colourParts: readonly ColourPart[] = ['color', 'saturation', 'brightness', 'transparency']

export const blue: PenColour = { color: 200 / 3, saturation: 100, brightness: 100, transparency: 0 }

export function withPart(colour: PenColour, part: ColourPart, value: number): PenColour {
  const wrapped = value - 100 * Math.floor(value / 100)
  return { ...colour, [part]: part === 'color' ? wrapped || 0 : clamp(value, 0, 100) }
}

/** Red, green, blue and alpha from 0 to 1. */
export function toRgba({ color, saturation, brightness, transparency }: PenColour): number[] {
  const channel = (offset: number) => {
    const place = (offset + (color * 6) / 100) % 6
    return (brightness / 100) * (1 - (saturation / 100) * clamp(Math.min(place, 4 - place), 0, 1))
  }
  return [channel(5), channel(3), channel(1), 1 - transparency / 100]
}

/** @param rgb from 0 to 255 */
export function fromRgb(rgb: readonly [number, number, number]): PenColour {
  const [red, green, blue] = rgb
  const highest = Math.max(...rgb)
  const range = highest - Math.min(...rgb)
  let sixth = 0
  if (range > 0) {
    if (highest === red) sixth = (green - blue) / range
    else if (highest === green) sixth = 2 + (blue - red) / range
    else sixth = 4 + (red - green) / range
  }
  return {
    color: ((sixth + 6) % 6) * (100 / 6),
    saturation: highest > 0 ? (100 * range) / highest : 0,
    brightness: (100 * highest) / 255,
    transparency: 0,
  }
}

/** Older works mix the pure colour with black, up to 50, and with white from there on. */
export function withShade(colour: PenColour, shade: number): PenColour {
  const mixed = clamp(shade, 0, 100)
  return {
    ...colour,
    saturation: Math.min(100, 200 - 2 * mixed),
    brightness: Math.min(100, 2 * mixed),
  }
}

export const shadeOf = ({ saturation, brightness }: PenColour) => (brightness + 100 - saturation) / 2
