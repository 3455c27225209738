/** Of an extension's blocks: their ground, their menus and their outlines. */
export interface Colours {
  color1: string
  color2: string
  color3: string
}

const plain = (colour: string): Colours => ({ color1: colour, color2: colour, color3: colour })
const colours: Record<string, Colours> = {
  pen: { color1: '#DC301E', color2: '#B42818', color3: '#B42818' },
  videoSensing: plain('#ea8712'),
}
const otherColours = plain('#d856a2')

export const coloursOf = (extension: string): Colours =>
  Object.hasOwn(colours, extension) ? colours[extension]! : otherColours
