export interface Place {
  x: number
  y: number
}

/** Left and top of the lessons on the built-in map, from the first on. */
const builtIn = [
  [432, 600],
  [342, 570],
  [252, 538],
  [190, 476],
  [160, 405],
  [224, 364],
  [310, 355],
  [386, 338],
  [484, 320],
  [562, 360],
  [678, 360],
  [760, 416],
  [832, 440],
  [910, 409],
  [976, 380],
  [960, 307],
  [891, 255],
  [813, 230],
  [726, 205],
  [636, 171],
  [454, 169],
  [376, 198],
  [302, 244],
  [215, 256],
] as const

/** Where the lesson of that number stands; a lesson without a place has no button. */
export function placeOf(number: number, coords: Record<string, Place> | undefined): Place | undefined {
  if (coords) return coords[number]
  const place = builtIn[number - 1]
  return place && { x: place[0], y: place[1] }
}

/** The service sends the places of a series as JSON text: a record or a list, either by the lesson's number. */
export function readPlaces(text: unknown): Record<string, Place> | undefined {
  if (typeof text !== 'string' || !text) return undefined
  try {
    return JSON.parse(text) ?? undefined
  } catch {
    return undefined
  }
}
