/** By so many elements may the parts that a picture shows again make it larger. */
const mostRepeated = 10_000
/** So many more, drawn for masks and the like, take a tenth of a second. Large drawings have a clip path for each part. */
const mostReferred = 100_000

/** What draws its content again for each element that refers to it. */
const drawers = 'mask, clipPath, marker, pattern'
/** Not drawn where it stands. */
const hidden = `${drawers}, defs, symbol`

/** What is drawn for an element, and so may be masked, filled with a pattern or have a marker at each point. */
interface Drawn {
  elements: number
  shapes: number
  points: number
}

const shapes = /^(path|line|polyline|polygon|rect|circle|ellipse|text)$/

function pointsOf(element: Element): number {
  const line = element.getAttribute('d') ?? element.getAttribute('points')
  return line ? (line.match(/\d*\.?\d+/g)?.length ?? 0) / 2 : 2
}

const linksIn = (text: string) =>
  [...text.matchAll(/url\(\s*['"]?\s*(#[^'")]*)/gi)].map(match => match[1]!.trim())

/** By element: what style sheets make it refer to. */
function styledLinks(root: Element): Map<Element, Set<string>> {
  const found = new Map<Element, Set<string>>()
  let uses = 0
  const visit = (rules: CSSRuleList) => {
    for (const rule of rules) {
      const { selectorText, style, cssRules } = rule as Partial<CSSStyleRule>
      const links = style ? linksIn(style.cssText) : []
      if (selectorText && links.length)
        // Only the sheet knows its prefixes.
        for (const element of root.querySelectorAll(selectorText.replace(/[\w-]+\|(?!=)/g, '*|'))) {
          const known = found.get(element) ?? new Set()
          for (const link of links) known.add(link)
          found.set(element, known)
          if (++uses > mostReferred) throw new RangeError('Too many elements refer to others')
        }
      if (cssRules) visit(cssRules)
    }
  }
  for (const { textContent } of root.querySelectorAll('style')) {
    if (!textContent?.includes('#')) continue
    const sheet = new CSSStyleSheet()
    sheet.replaceSync(textContent)
    visit(sheet.cssRules)
  }
  return found
}

/** Parts that repeat parts that repeat others soon are millions, and hold the page up for minutes: they are left out. */
export function dropEndlessRepeats(root: Element): void {
  // Of several parts with one name the first is shown.
  const parts = new Map([...root.querySelectorAll('[id]')].reverse().map(part => [`#${part.id}`, part]))
  const linked = (element: Element) => {
    const link = element.getAttribute('href') ?? element.getAttribute('xlink:href')
    return parts.get(link?.trim() ?? '')
  }
  const usedBy = (element: Element) => (element.localName === 'use' ? linked(element) : undefined)
  const uses = [...root.querySelectorAll('use')]
  if (uses.length && orTooDeep(() => isEndless(root, usedBy))) for (const use of uses) use.remove()
  const drawing = [...root.querySelectorAll(drawers)]
  // A pattern can have the content of another one.
  const drawnBy = (element: Element) => (element.localName === 'pattern' ? linked(element) : usedBy(element))
  if (drawing.length && orTooDeep(() => drawsTooMuch(root, parts, drawnBy)))
    for (const part of drawing) part.remove()
}

/** Thousands that lead from one to the next are more than the browser itself can follow, and so are too many at once. */
function orTooDeep(look: () => boolean): boolean {
  try {
    return look()
  } catch (error) {
    if (error instanceof RangeError) return true
    throw error
  }
}

type UsedBy = (element: Element) => Element | undefined

function isEndless(root: Element, usedBy: UsedBy): boolean {
  const sizes = new Map<Element, number>()
  const drawnSize = (element: Element): number => {
    const known = sizes.get(element)
    if (known !== undefined) return known
    // Until it is known: who asks meanwhile lies inside.
    sizes.set(element, Number.POSITIVE_INFINITY)
    const repeated = usedBy(element)
    const inner = repeated ? [...element.children, repeated] : [...element.children]
    const size = inner.reduce((sum, child) => sum + drawnSize(child), 1)
    sizes.set(element, size)
    return size
  }
  return drawnSize(root) > root.querySelectorAll('*').length + mostRepeated
}

function drawsTooMuch(root: Element, parts: Map<string, Element>, drawnBy: UsedBy): boolean {
  const styled = styledLinks(root)
  const all = new Map<Element, Drawn>()
  const draw = (element: Element): Drawn => {
    const known = all.get(element)
    if (known) return known
    const isShape = shapes.test(element.localName)
    const drawn: Drawn = { elements: 1, shapes: isShape ? 1 : 0, points: isShape ? pointsOf(element) : 0 }
    // The browser doesn't draw what lies within itself.
    all.set(element, { elements: 0, shapes: 0, points: 0 })
    const used = drawnBy(element)
    const shown = [...element.children].filter(child => !child.matches(hidden))
    for (const child of used ? [...shown, used] : shown) {
      const inner = draw(child)
      drawn.elements += inner.elements
      drawn.shapes += inner.shapes
      drawn.points += inner.points
    }
    const links = [...element.attributes].flatMap(({ value }) => (value.includes('#') ? linksIn(value) : []))
    for (const link of [...links, ...(styled.get(element) ?? [])]) {
      const part = parts.get(link)
      if (!part?.matches(drawers)) continue
      // A group hands its markers and patterns on to the shapes in it.
      const times = { marker: drawn.points, pattern: drawn.shapes }[part.localName] ?? 1
      drawn.elements += times * draw(part).elements
    }
    all.set(element, drawn)
    return drawn
  }
  return draw(root).elements > root.querySelectorAll('*').length + mostReferred
}
