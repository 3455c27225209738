import { withoutForbidden } from '#common/xml-text'
import type { Point } from './skin'
import { dropEndlessRepeats } from './svg-repeats'

export const svgNamespace = 'http://www.w3.org/2000/svg'

/** Prefixes that drawing programs use and copies of single elements forget to declare. */
const knownNamespaces: Record<string, string> = {
  xlink: 'http://www.w3.org/1999/xlink',
  svg: svgNamespace,
}

/** Declares on the root element what the text uses without declaring it. */
function declareNamespaces(text: string): string {
  const root = /<(?:[\w-]+:)?svg(?=[\s/>])[^>]*/.exec(text)
  if (!root) return text
  const used = new Set(
    [...text.matchAll(/[<\s/]([A-Za-z_][\w.-]*):[A-Za-z_][\w.-]*(?=[\s=/>])/g)].map(match => match[1]!),
  )
  const missing = [...used].filter(
    prefix => !/^xml(ns)?$/.test(prefix) && !root[0].includes(`xmlns:${prefix}=`),
  )
  let declarations = missing
    .map(prefix => ` xmlns:${prefix}="${knownNamespaces[prefix] ?? `urn:undeclared:${prefix}`}"`)
    .join('')
  if (!/\sxmlns\s*=/.test(root[0])) declarations += ` xmlns="${svgNamespace}"`
  const end = root.index + root[0].search(/[\s/]|$/)
  return text.slice(0, end) + declarations + text.slice(end)
}

/** What CSS text would fetch from outside the document is taken out of it. */
function cleanStyle(css: string): string {
  const clean = withoutFetches(css)
  // What is taken out of the middle of a word can leave another one that fetches.
  return withoutFetches(clean) === clean ? clean : ''
}

function withoutFetches(css: string): string {
  if (!/[(@]/.test(css)) return css
  // An escape can hide a word from the tests below.
  if (css.includes('\\')) return ''
  return (
    css
      .replace(/\/\*.*?\*\//gs, '')
      // Nobody would see who refers to what they name.
      .replace(/--[^:;{}]*:[^;{}]*url\([^;{}]*/gi, '')
      .replace(/@import[^;]*;?/gi, '')
      .replace(/(?:-webkit-)?image-set\(/gi, 'none(')
      // The last bracket may be missing.
      .replace(/url\(\s*(?!['"]?\s*(?:#|data:(?!image\/svg)[\w./+-]*\s*[;,]))[^)]*\)?/gi, 'none')
  )
}

const forbiddenElements = new Set(['script', 'foreignobject', 'handler', 'listener'])

/** A part of the picture or a bitmap. Nobody would see what an SVG picture within it repeats. */
const harmlessLink = /^\s*(#|data:image\/(?!svg)[\w.+-]+\s*[;,])/i

function cleanElement(element: Element): void {
  for (const child of [...element.children]) {
    const name = child.localName.toLowerCase()
    const animatesLink = /href\s*$/i.test(child.getAttribute('attributeName') ?? '')
    if (child.namespaceURI !== svgNamespace || forbiddenElements.has(name) || animatesLink) {
      child.remove()
      continue
    }
    if (name === 'style') child.textContent = cleanStyle(child.textContent ?? '')
    cleanElement(child)
  }
  for (const attribute of [...element.attributes]) {
    const { localName, value } = attribute
    if (/^on/i.test(localName)) element.removeAttributeNode(attribute)
    else if (!/^(href|src)$/i.test(localName)) {
      const clean = localName.startsWith('data-') ? value : cleanStyle(value)
      if (clean !== value) attribute.value = clean
    } else if (!harmlessLink.test(value)) element.removeAttributeNode(attribute)
  }
}

/** The picture as a document that runs nothing and fetches nothing; an empty one when the text is no SVG. */
function parseClean(text: string): SVGSVGElement {
  const parser = new DOMParser()
  const source = declareNamespaces(withoutForbidden(text).trim())
  let root = parser.parseFromString(source, 'image/svg+xml').documentElement
  // A fault further on leaves what stands before it, which is better than no picture.
  if (root.querySelector('parsererror')) console.warn('A picture is not well-formed SVG')
  if (root.localName !== 'svg')
    root = parser.parseFromString(`<svg xmlns="${svgNamespace}"/>`, 'image/svg+xml').documentElement
  cleanElement(root)
  dropEndlessRepeats(root)
  return root as unknown as SVGSVGElement
}

/** A copy without scripts, event attributes, foreign objects and links to anything outside the document. */
export function cleanSvg(text: string): string {
  return new XMLSerializer().serializeToString(parseClean(text))
}

export interface Box {
  x: number
  y: number
  width: number
  height: number
}

/** The box around what a clean picture draws. It must be in the page for that, where its styles stay its own. */
function measureElement(element: SVGSVGElement): Box {
  const host = document.createElement('div')
  // As an image it has no page around it, whose language would choose other letters.
  host.lang = ''
  host.style.cssText =
    'position: absolute; left: 0; top: 0; width: 0; height: 0; overflow: hidden; visibility: hidden'
  const copy = document.importNode(element, true)
  host.attachShadow({ mode: 'closed' }).append(copy)
  document.body.append(host)
  const { x, y, width, height } = copy.getBBox()
  host.remove()
  return { x, y, width, height }
}

export const measureSvg = (text: string): Box => measureElement(parseClean(text))

const plainLength = (value: string | null): number => {
  const match = /^\s*\+?(\d*\.?\d+(?:e[+-]?\d+)?)(?:px)?\s*$/i.exec(value ?? '')
  const length = match ? Number(match[1]) : 0
  return Number.isFinite(length) ? length : 0
}

/** How large a picture is on the stage, and where its own coordinates begin there. */
interface Frame {
  size: Point
  viewOffset: Point
}

/**
 * Units of paper and type say nothing about the stage: such a picture is as large as its view box, or as what it draws.
 * The root element then has the frame in plain numbers.
 */
function takeFrame(root: SVGSVGElement): Frame {
  const box = (root.getAttribute('viewBox') ?? '')
    .trim()
    .split(/[\s,]+/)
    .map(Number)
  const hasBox = box.length === 4 && box.every(Number.isFinite) && box[2]! > 0 && box[3]! > 0
  let size: Point = [plainLength(root.getAttribute('width')), plainLength(root.getAttribute('height'))]
  let viewOffset: Point = hasBox ? [box[0]!, box[1]!] : [0, 0]
  if (!size[0] || !size[1]) {
    if (hasBox) size = [box[2]!, box[3]!]
    else {
      const { x, y, width, height } = measureElement(root)
      size = [width, height]
      viewOffset = [x, y]
    }
  }
  root.setAttribute('viewBox', (hasBox ? box : [...viewOffset, ...size]).join(' '))
  root.setAttribute('width', String(size[0]))
  root.setAttribute('height', String(size[1]))
  return { size, viewOffset }
}

/** The picture as a clean document that says in plain numbers how large it is on the stage. */
export function parseFramed(text: string): Frame & { root: SVGSVGElement } {
  const root = parseClean(text)
  return { root, ...takeFrame(root) }
}

export const framedSvg = (text: string): string =>
  new XMLSerializer().serializeToString(parseFramed(text).root)
