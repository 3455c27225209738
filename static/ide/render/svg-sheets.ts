import { svgNamespace } from './svg'

/** To the browser each SVG image is a page of its own, and a new one takes the longer the more there are. */
const mostInSheet = 40
/** Pictures can hold photos, and a sheet is one text for the browser. */
const mostLetters = 4_000_000

/** A clean picture on its way into an image. */
export interface SvgSource {
  text: string
  readonly size: readonly [width: number, height: number]
  /** Beside others it, or they, would look different. */
  readonly standsAlone: boolean
}

/** Where a loaded picture lies: it begins so far from the left of the image. */
export interface PlacedSvg {
  readonly image: HTMLImageElement
  readonly left: number
}

interface Waiting {
  source: SvgSource
  done(placed: PlacedSvg | Promise<PlacedSvg>): void
}

const waiting: Waiting[] = []
let isLoading = false

/** Loads a picture together with all that are asked for meanwhile: what comes while a sheet loads goes into the next. */
export function loadSvg(source: SvgSource): Promise<PlacedSvg> {
  if (source.standsAlone) return loadAlone(source)
  return new Promise(done => {
    waiting.push({ source, done })
    if (!isLoading) void loadWaiting()
  })
}

async function loadWaiting(): Promise<void> {
  isLoading = true
  while (waiting.length) await loadSheet(nextSheet())
  isLoading = false
}

function nextSheet(): Waiting[] {
  let letters = 0
  const end = waiting.findIndex(({ source }, index) => {
    letters += source.text.length
    return index > 0 && (index >= mostInSheet || letters > mostLetters)
  })
  return waiting.splice(0, end < 0 ? waiting.length : end)
}

/** The pictures stand side by side, each at a whole number of pixels. */
async function loadSheet(sheet: readonly Waiting[]): Promise<void> {
  if (sheet.length === 1) {
    const [{ source, done }] = sheet as [Waiting]
    const loaded = loadAlone(source)
    done(loaded)
    await loaded.catch(() => {})
    return
  }
  let width = 0
  const lefts = sheet.map(({ source }) => {
    const left = width
    width += Math.ceil(source.size[0]) + 1
    return left
  })
  const height = Math.ceil(Math.max(...sheet.map(({ source }) => source.size[1])))
  const pictures = sheet.map(
    ({ source }, index) => `<g transform="translate(${lefts[index]})">${source.text}</g>`,
  )
  const text = `<svg xmlns="${svgNamespace}" width="${width}" height="${height}">${pictures.join('')}</svg>`
  try {
    const image = await loadImage(text)
    for (const [index, { done }] of sheet.entries()) done({ image, left: lefts[index]! })
  } catch {
    // One of them is at fault, and the others shall be seen.
    for (const { source, done } of sheet) done(loadAlone(source))
  }
}

const loadAlone = async ({ text }: SvgSource): Promise<PlacedSvg> => ({
  image: await loadImage(text),
  left: 0,
})

function loadImage(text: string): Promise<HTMLImageElement> {
  return new Promise((done, fail) => {
    const image = new Image()
    image.onload = () => done(image)
    image.onerror = () => fail(new Error('The browser cannot show this SVG picture'))
    image.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(text)}`
  })
}
