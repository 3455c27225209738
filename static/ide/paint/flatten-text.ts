/** Where one line of the drawing library's texts stands below the other, in font sizes. */
const lineHeight = 1.2

const keepsSpaces = (element: Element): boolean => getComputedStyle(element).whiteSpace.startsWith('pre')

const plain = (text: string, keeps: boolean): string =>
  text.replaceAll(/[\t\n\r]/g, ' ').replaceAll(/ +/g, spaces => (keeps ? spaces : ' '))

/** A text that shall be as long as the file says has more room between its letters, or less. */
function spaceOut(text: SVGTextElement): void {
  if (!text.hasAttribute('textLength')) return
  const wanted = text.textLength.baseVal.value
  text.removeAttribute('textLength')
  text.style.letterSpacing = `${(wanted - text.getComputedTextLength()) / text.getNumberOfChars()}px`
}

/** A text that shall stand around its line, or hang from it, is moved there. */
function settle(text: SVGTextElement): void {
  if (/^(auto|alphabetic)?$/.test(getComputedStyle(text).dominantBaseline ?? '')) return
  if (!text.getNumberOfChars()) return
  const { y } = text.getExtentOfChar(0)
  text.style.dominantBaseline = 'auto'
  const way = y - text.getExtentOfChar(0).y
  text.setAttribute('transform', `${text.getAttribute('transform') ?? ''} translate(0 ${way})`)
}

/** The lines of a text that one item of the board can show; nothing when its parts differ from each other. */
function linesOf(text: SVGTextElement): string[] | undefined {
  if (['dx', 'dy', 'rotate'].some(name => text.hasAttribute(name))) return undefined
  const keeps = keepsSpaces(text)
  const lineOf = (element: Element) => {
    const line = plain(element.textContent!, keeps)
    return keeps ? line : line.trim()
  }
  const spans = [...text.children]
  if (!spans.length) return [lineOf(text)]
  const size = Number.parseFloat(getComputedStyle(text).fontSize)
  const [x, y] = ['x', 'y'].map(name => Number(text.getAttribute(name)))
  const isLine = (span: Element, index: number) =>
    span.localName === 'tspan' &&
    !span.children.length &&
    [...span.attributes].every(({ name }) => name === 'x' || name === 'y') &&
    Number(span.getAttribute('x')) === x &&
    Math.abs(Number(span.getAttribute('y')) - y! - index * lineHeight * size) < 0.01 * size
  const hasOthers = [...text.childNodes].some(node => node instanceof Text && node.data.trim())
  return spans.every(isLine) && !hasOthers ? spans.map(lineOf) : undefined
}

const inherited = [
  'fill',
  'fillOpacity',
  'stroke',
  'strokeWidth',
  'fontFamily',
  'fontSize',
  'fontWeight',
  'fontStyle',
  'letterSpacing',
] as const

/** Every stretch of letters becomes a text of its own, where the browser has put it. */
function split(text: SVGTextElement): SVGTextElement[] {
  const pieces: SVGTextElement[] = []
  const walker = document.createTreeWalker(text, NodeFilter.SHOW_TEXT)
  const nodes: Text[] = []
  while (walker.nextNode()) nodes.push(walker.currentNode as Text)
  // Of spaces that follow each other only the first is seen.
  let afterSpace = true
  for (const node of nodes) {
    const parent = node.parentElement!
    const keeps = keepsSpaces(parent)
    let letters = plain(node.data, keeps)
    if (!keeps && afterSpace) letters = letters.trimStart()
    if (!letters) continue
    afterSpace = letters.endsWith(' ')
    const span = document.createElementNS(text.namespaceURI, 'tspan') as SVGTSpanElement
    node.replaceWith(span)
    span.append(node)
    if (!letters.trim() || !span.getNumberOfChars()) continue
    const { x, y } = span.getStartPositionOfChar(0)
    const style = getComputedStyle(parent)
    const piece = document.createElementNS(text.namespaceURI, 'text') as SVGTextElement
    piece.setAttribute('x', String(x))
    piece.setAttribute('y', String(y))
    for (const name of inherited) piece.style[name] = style[name]
    piece.style.textAnchor = 'start'
    piece.dataset.content = letters
    piece.textContent = letters
    pieces.push(piece)
  }
  return pieces
}

/** Texts of several parts become several texts. What each says stands in its data, since the library trims it. */
export function flattenTexts(root: Element): void {
  for (const text of root.querySelectorAll('text')) {
    spaceOut(text)
    settle(text)
    const lines = linesOf(text)
    if (lines) {
      text.dataset.content = lines.join('\n')
      continue
    }
    const group = document.createElementNS(text.namespaceURI, 'g') as SVGGElement
    const transform = text.getAttribute('transform')
    if (transform) group.setAttribute('transform', transform)
    group.style.opacity = getComputedStyle(text).opacity
    group.append(...split(text))
    text.replaceWith(group)
  }
}
