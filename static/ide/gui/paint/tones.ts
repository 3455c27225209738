import paper from 'paper/dist/paper-core'

/** A colour as its sliders show it: the hue in degrees, the others from 0 to 1. */
export interface Tones {
  hue: number
  saturation: number
  brightness: number
}

export function tonesOf(color: string): Tones {
  // Unconverted, the library answers the saturation of another colour model.
  const { hue, saturation, brightness } = new paper.Color(color).convert('hsb')
  return { hue, saturation, brightness }
}

export const colorOf = (tones: Tones): string => new paper.Color(tones as unknown as paper.Color).toCSS(true)
