import { type Box, measureSvg, svgNamespace } from './svg'
import { TextWrapper } from './text-wrapper'

const bubbleWidth = 170
const leastBubbleWidth = 50
const bubblePadding = 10
const subtitlePadding = 20
const cornerRadius = 16
/** Around the outline, for its shadow; below it there is room for the tail too. */
const margin = 2
const tailHeight = 12
/** Texts whose sizes are remembered. */
const mostSizes = 1000

const shadow = 'rgba(0, 0, 0, 0.15)'

function makeText(fontSize: string, fill: string): SVGTextElement {
  const element = document.createElementNS(svgNamespace, 'text')
  const style = { 'alignment-baseline': 'text-before-edge', 'font-size': fontSize, fill }
  for (const [name, value] of Object.entries(style)) element.setAttribute(name, value)
  element.setAttribute('font-family', 'Helvetica')
  return element
}

type Tail = 'say' | 'think' | 'none'

/** The path of a box with round corners and, on its lower edge, a tail at the left or at the right. */
export function outline(width: number, height: number, tail: Tail, pointsLeft: boolean): string {
  const r = cornerRadius
  const near = tailHeight + r
  const far = near + 8
  const tails: Record<Tail, [left: string[], right: string[]]> = {
    say: [
      [`L 32 ${height}`, 'c -5 8 -15 12 -18 12', 'a 2 2 0 0 1 -2 -2', 'c 0 -2 4 -6 4 -10'],
      [`L ${width - 16} ${height}`, 'c 0 4 4 8 4 10', 'a 2 2 0 0 1 -2 2', 'c -3 0 -13 -4 -18 -12'],
    ],
    think: [
      [`L ${far} ${height}`, `A 4 4 0 0 1 ${far - 4} ${height + 4}`, `A 4 4 0 0 1 ${near} ${height}`],
      [
        `L ${width - near} ${height}`,
        `A 4 4 0 0 1 ${width - near - 4} ${height + 4}`,
        `A 4 4 0 0 1 ${width - far} ${height}`,
      ],
    ],
    none: [[], []],
  }
  return [
    `M 0 ${r}`,
    `A ${r} ${r} 0 0 1 ${r} 0`,
    `L ${width - r} 0`,
    `A ${r} ${r} 0 0 1 ${width} ${r}`,
    `L ${width} ${height - r}`,
    `A ${r} ${r} 0 0 1 ${width - r} ${height}`,
    ...tails[tail][pointsLeft ? 0 : 1],
    `L ${r} ${height}`,
    `A ${r} ${r} 0 0 1 0 ${height - r}`,
    'Z',
  ].join(' ')
}

function thoughtDot(x: number, y: number, radius: number): string {
  const ellipse = `<ellipse cx="${x}" cy="${y}" rx="${radius}" ry="${radius}"`
  return (
    `<g>${ellipse} fill="${shadow}" stroke="${shadow}" stroke-width="4"/>` +
    `${ellipse} fill="white" stroke="none"/></g>`
  )
}

function sayBubble(width: number, height: number, pointsLeft: boolean): string {
  const path = outline(width, height, 'say', pointsLeft)
  return (
    `<g><path d="${path}" stroke="${shadow}" stroke-width="4" fill="${shadow}" stroke-linejoin="round"/>` +
    `<path d="${path}" stroke="none" fill="white"/></g>`
  )
}

function thinkBubble(width: number, height: number, pointsLeft: boolean): string {
  const path = outline(width, height, 'think', pointsLeft)
  const across = (x: number) => (pointsLeft ? x : width - x)
  return (
    `<g><path d="${path}" stroke="${shadow}" stroke-width="4" fill="${shadow}"/>` +
    `<path d="${path}" stroke="none" fill="white"/>` +
    `${thoughtDot(across(25.25), height + 7.25, 2.25)}${thoughtDot(across(17.5), height + 9.5, 1.5)}</g>`
  )
}

const subtitleBox = (width: number, height: number): string =>
  `<path d="${outline(width, height, 'none', true)}" stroke="none" fill="black" fill-opacity="0.7"/>`

function svgDocument(content: string, width = 0, height = 0): string {
  const fullWidth = width + 2 * margin
  const fullHeight = height + 2 * margin + tailHeight
  const size =
    width && height
      ? ` viewBox="${-margin} ${-margin} ${fullWidth} ${fullHeight}" width="${fullWidth}" height="${fullHeight}"`
      : ''
  return `<svg xmlns="${svgNamespace}" version="1.1"${size}> ${content} </svg>`
}

/** Puts the top-left corner of the text's box at a point inside the outline. */
const placeText = (fragment: string, { x, y }: Box, padding: number): string =>
  `<g transform="translate(${padding - x}, ${padding - y})">${fragment}</g>`

/** Writes the pictures of say and think bubbles and of subtitle boxes. */
export class BubbleSvgBuilder {
  readonly #textSizeCache = new Map<string, Box>()
  #bubbleWrapper?: TextWrapper
  #subtitleWrapper?: TextWrapper
  readonly #measureText: (svg: string) => Box

  constructor(measureText = measureSvg) {
    this.#measureText = measureText
  }

  makeSvgTextElement(): SVGTextElement {
    return makeText('21', '#575E75')
  }

  makeSubtitleSvgTextElement(): SVGTextElement {
    return makeText('27', '#ffffff')
  }

  #measure(fragment: string): Box {
    const text = svgDocument(fragment)
    const known = this.#textSizeCache.get(text)
    if (known) return known
    const box = this.#measureText(text)
    // A program that says another number in each step must not fill the memory.
    if (this.#textSizeCache.size >= mostSizes) this.#textSizeCache.clear()
    // In a frame that is not displayed nothing has a size yet.
    if (box.width && box.height) this.#textSizeCache.set(text, box)
    return box
  }

  /** A say bubble for the type "say", else a think bubble. */
  buildString(type: string, text: string, pointsLeft: boolean): string {
    this.#bubbleWrapper ??= new TextWrapper(() => this.makeSvgTextElement())
    const fragment = new XMLSerializer().serializeToString(this.#bubbleWrapper.wrap(text, bubbleWidth))
    const box = this.#measure(fragment)
    const width = Math.max(leastBubbleWidth, box.width) + 2 * bubblePadding
    const height = box.height + 2 * bubblePadding
    const bubble = (type === 'say' ? sayBubble : thinkBubble)(width, height, pointsLeft)
    return svgDocument(bubble + placeText(fragment, box, bubblePadding), width, height)
  }

  /** A dark box with white text, at most `widest` wide. */
  buildSubtitleString(text: string, widest: number): string {
    this.#subtitleWrapper ??= new TextWrapper(() => this.makeSubtitleSvgTextElement())
    const wrapped = this.#subtitleWrapper.wrap(text, widest - 2 * subtitlePadding)
    const fragment = new XMLSerializer().serializeToString(wrapped)
    const box = this.#measure(fragment)
    const width = Math.min(box.width + 2 * subtitlePadding, widest)
    const height = box.height + 2 * subtitlePadding
    return svgDocument(subtitleBox(width, height) + placeText(fragment, box, subtitlePadding), width, height)
  }
}
