import type { Verdict } from './answers'

/** For each left place the right place that its line leads to. */
export type Lines = (number | undefined)[]

/** An end of a line. */
export interface LineEnd {
  isRight: boolean
  place: number
}

/**
 * Draws a line between two places. A right place whose line came from elsewhere gives that one up, in exchange for what
 * the left place had before, if anything.
 */
function join(lines: Lines, left: number, right: number): Lines {
  const before = lines[left]
  return lines.map((line, place) => (place === left ? right : line === right ? before : line))
}

/** An end is touched: the second one of two on different sides draws the line. */
export function connect(
  lines: Lines,
  pending: LineEnd | undefined,
  touched: LineEnd,
): { lines: Lines; pending: LineEnd | undefined } {
  if (!pending || pending.isRight === touched.isRight) return { lines, pending: touched }
  const [left, right] = touched.isRight ? [pending, touched] : [touched, pending]
  return { lines: join(lines, left.place, right.place), pending: undefined }
}

/**
 * Judges finished lines.
 * @param left the pair that each left place shows a picture of, from 0 on; `right` likewise
 */
export function judgeLines(lines: Lines, left: number[], right: number[]): Verdict {
  const pairs = lines.map((line, place) => [left[place]!, right[line!]!] as const)
  return {
    right: pairs.every(([one, other]) => one === other),
    answers: pairs.map(([one, other]) => `${one + 1}连${other + 1}`),
  }
}
