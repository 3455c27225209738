import { flattenTexts } from './flatten-text'
import { pictureParts } from './picture-parts'

const svgNamespace = 'http://www.w3.org/2000/svg'

/** The view box's numbers, parted by spaces or commas; none when it is of no use. */
export function readViewBox(root: Element): number[] {
  const numbers = (root.getAttribute('viewBox') ?? '')
    .trim()
    .split(/[\s,]+/)
    .map(Number)
  return numbers.length === 4 && numbers.every(Number.isFinite) ? numbers : []
}

const shares: Record<string, number> = { Min: 0, Mid: 0.5, Max: 1 }

/**
 * What is seen within a frame of another shape than its view box: more on two sides, or less. Stretched over the frame,
 * it looks as the file means it.
 */
export function seenBox(frame: Element, width: number, height: number): number[] {
  const [x, y, boxWidth, boxHeight] = readViewBox(frame) as [number, number, number, number]
  const [align, fit] = (frame.getAttribute('preserveAspectRatio') ?? 'xMidYMid').trim().split(/\s+/)
  const places = /x(M..)Y(M..)/.exec(align!)
  if (!places) return [x, y, boxWidth, boxHeight]
  const scale = Math[fit === 'slice' ? 'max' : 'min'](width / boxWidth, height / boxHeight)
  const seen = [width / scale, height / scale] as const
  return [
    x + (boxWidth - seen[0]) * shares[places[1]!]!,
    y + (boxHeight - seen[1]) * shares[places[2]!]!,
    ...seen,
  ]
}

function replaceBy(element: Element, name: string, skipped: readonly string[]): Element {
  const other = document.createElementNS(svgNamespace, name)
  for (const { name: attribute, value } of element.attributes)
    if (!skipped.includes(attribute)) other.setAttribute(attribute, value)
  element.replaceWith(other)
  return other
}

/** Where a part is shown again, a copy of it takes the place. */
function copyRepeated(root: Element): void {
  for (let use = root.querySelector('use'); use; use = root.querySelector('use')) {
    const id = (use.getAttribute('href') ?? use.getAttribute('xlink:href') ?? '').trim().slice(1)
    const part = (root.getRootNode() as ShadowRoot).getElementById(id)
    if (!part || part.contains(use)) {
      use.remove()
      continue
    }
    const copy = part.cloneNode(true) as Element
    copy.removeAttribute('id')
    const place = [use.getAttribute('x'), use.getAttribute('y')].map(at => at ?? '0')
    const [width, height] = [use.getAttribute('width'), use.getAttribute('height')]
    const group = replaceBy(use, 'g', ['href', 'xlink:href', 'x', 'y', 'width', 'height'])
    if (/^(symbol|svg)$/.test(part.localName)) {
      group.append(copy)
      const frame = copy.localName === 'svg' ? copy : replaceBy(copy, 'svg', [])
      if (frame !== copy) frame.append(...copy.childNodes)
      frame.setAttribute('x', place[0]!)
      frame.setAttribute('y', place[1]!)
      frame.setAttribute('width', width ?? '100%')
      frame.setAttribute('height', height ?? '100%')
    } else {
      group.setAttribute('transform', `${group.getAttribute('transform') ?? ''} translate(${place})`)
      group.append(copy)
    }
  }
}

const lengths = ['x', 'y', 'width', 'height', 'cx', 'cy', 'r', 'rx', 'ry', 'x1', 'y1', 'x2', 'y2'] as const
const shapes = 'svg, rect, circle, ellipse, line, image'

/** Parts of the frame around them, and units, become plain numbers. */
function writeOutLengths(root: Element): void {
  for (const shape of root.querySelectorAll(shapes))
    for (const name of lengths) {
      if (!/[%a-z]\s*$/i.test(shape.getAttribute(name) ?? '')) continue
      const length = (shape as unknown as Record<string, SVGAnimatedLength>)[name]
      if (length) shape.setAttribute(name, String(length.baseVal.value))
    }
}

/** Pictures within the picture become groups. */
function unframe(root: Element): void {
  for (const frame of root.querySelectorAll('svg')) {
    const [x, y, width, height] = (['x', 'y', 'width', 'height'] as const).map(
      name => frame[name].baseVal.value,
    )
    let transform = `translate(${x} ${y})`
    if (readViewBox(frame).length) {
      const [left, top, seenWidth, seenHeight] = seenBox(frame, width!, height!)
      transform += ` scale(${width! / seenWidth!} ${height! / seenHeight!}) translate(${-left!} ${-top!})`
    }
    const group = replaceBy(frame, 'g', ['x', 'y', 'width', 'height', 'viewBox', 'preserveAspectRatio'])
    group.setAttribute('transform', transform)
    group.append(...frame.childNodes)
  }
}

/** The colour that is meant by its name becomes one of its own. */
function writeOutColors(root: Element): void {
  for (const element of [root, ...root.querySelectorAll('*')])
    for (const name of ['fill', 'stroke'])
      if (/^\s*currentcolor\s*$/i.test(element.getAttribute(name) ?? ''))
        element.setAttribute(name, getComputedStyle(element).color)
}

/** The board has no sizes but its own: a line that the file enlarges becomes a thicker one. */
function enlargeLines(root: SVGElement): void {
  const outlined = 'path, rect, circle, ellipse, line, polyline, polygon'
  const widths = [...root.querySelectorAll<SVGGraphicsElement>(outlined)].map(shape => {
    const { stroke, strokeWidth, strokeDasharray, vectorEffect } = getComputedStyle(shape)
    const matrix = shape.getCTM()
    if (stroke === 'none' || !matrix || vectorEffect === 'non-scaling-stroke') return undefined
    const scale = Math.sqrt(Math.abs(matrix.a * matrix.d - matrix.b * matrix.c))
    const enlarged = (lengths: string) =>
      lengths.replaceAll(/[\d.]+(px)?/g, length => `${Number.parseFloat(length) * scale}px`)
    return { shape, strokeWidth: enlarged(strokeWidth), strokeDasharray: enlarged(strokeDasharray) }
  })
  for (const width of widths) {
    if (!width) continue
    const { shape, ...style } = width
    Object.assign(shape.style, style)
  }
}

/** Writes out what the drawing library reads otherwise than browsers do. */
function writeOut(root: SVGElement): void {
  copyRepeated(root)
  writeOutLengths(root)
  unframe(root)
  writeOutColors(root)
  enlargeLines(root)
  flattenTexts(root)
}

/**
 * Makes a picture one that the drawing library shows as browsers do. It must be clean: for its measures it comes into
 * the page, where its styles stay its own.
 */
export async function flattenSvg(root: SVGSVGElement): Promise<void> {
  const host = document.createElement('div')
  host.lang = ''
  host.style.cssText = 'position: absolute; width: 0; height: 0; overflow: hidden; visibility: hidden'
  host.attachShadow({ mode: 'open' }).append(root)
  document.body.append(host)
  try {
    await pictureParts(root)
    writeOut(root)
  } finally {
    root.remove()
    host.remove()
  }
}
