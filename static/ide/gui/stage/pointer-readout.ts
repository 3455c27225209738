import type { Size } from './pointer'

/** The pointer's place as the bar under the stage shows it. */
export type Readout = readonly [x: number, y: number] | readonly ['-', '-']

const outside: Readout = ['-', '-']

/** Whole stage units; nothing on the very edge and beyond it. */
export function readoutOf(x: number, y: number, { width, height }: Size): Readout {
  const [column, row] = [Math.floor(x), Math.ceil(y)]
  if (Math.abs(column) >= width / 2 || Math.abs(row) >= height / 2) return outside
  // Negative zero would be shown with its sign.
  return [column || 0, row || 0]
}
