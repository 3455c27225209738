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

/** The built-in places are those of a map of this width. */
const builtInWidth = 1140

interface Fit {
  /** Pixels that the picture is wide on the page. */
  width: number
  /** Pixels on the page for one of those that the places count in. */
  scale: number
}

/** Lets the map fill the page. Places of a series count in its picture's own pixels. */
export function fitMap(
  { naturalWidth, naturalHeight }: Pick<HTMLImageElement, 'naturalWidth' | 'naturalHeight'>,
  { clientWidth, clientHeight }: Pick<HTMLElement, 'clientWidth' | 'clientHeight'>,
  ownPlaces: boolean,
): Fit {
  const width = naturalWidth * Math.max(clientWidth / naturalWidth, clientHeight / naturalHeight)
  return { width, scale: width / (ownPlaces ? naturalWidth : Math.max(naturalWidth, builtInWidth)) }
}

/** Half of a lesson's button, in the pixels of the places. */
const half = 27

/** Where the lessons have their middle. A window of another shape shows that, and not the picture's. */
export function middleOf(places: Place[]): Place {
  const middle = (values: number[]) => (Math.min(...values) + Math.max(...values)) / 2 + half
  return { x: middle(places.map(({ x }) => x)), y: middle(places.map(({ y }) => y)) }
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
