/*
 * Pairs the keys of the remote control with their codes and makes dropdown options of them.
 */
import type { Option } from '#common/blocks/row'

/** The keys of the infrared remote control with the codes that they send. */
const codes: [key: string, code: number][] = [
  ['CH-', 162],
  ['CH', 98],
  ['CH+', 226],
  ['PREV', 34],
  ['NEXT', 2],
  ['PLAY/PAUSE', 194],
  ['+', 168],
  ['-', 224],
  ['EQ', 144],
  ['100+', 152],
  ['200+', 176],
  ['A', 12],
  ['B', 140],
  ['C', 76],
  ['D', 204],
  ['E', 172],
  ['F', 92],
  ['UP', 44],
  ['DOWN', 156],
  ['LEFT', 108],
  ['RIGHT', 28],
  ['SET', 236],
  ['R0', 104],
  ['R1', 48],
  ['R2', 24],
  ['R3', 122],
  ['R4', 16],
  ['R5', 56],
  ['R6', 90],
  ['R7', 66],
  ['R8', 74],
  ['R9', 82],
]

/**
 * The code is stored as decimal text: the key CH- is shown by that name and stored as "162".
 */
export const remoteKeys: Option[] = codes.map(([text, code]) => ({ text, value: `${code}` }))
