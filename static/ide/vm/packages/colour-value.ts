import { toNumber, toText } from '../engine/values'

/** The colour that a block got: "#rrggbb", or the same as a number. */
export function colourOf(value: unknown): [red: number, green: number, blue: number] {
  const text = toText(value)
  const number = text.startsWith('#') ? Number.parseInt(text.slice(1), 16) || 0 : toNumber(value)
  return [(number >> 16) & 255, (number >> 8) & 255, number & 255]
}
