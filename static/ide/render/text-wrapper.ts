import { withoutForbidden } from '#common/xml-text'
import { svgNamespace } from './svg'
import { makeCanvas } from './textures'

/** Chinese characters and their punctuation: a line may end after each, but not before what closes a phrase. */
const wide = '\\p{Script=Han}\\p{Script=Hiragana}\\p{Script=Katakana}\\u3000-\\u303f\\uff00-\\uffef'
const closing = '，。、！？；：）》」』】”’…'
const piece = new RegExp(`[${wide}][${closing}]*|\\s+|[^\\s${wide}]+[${closing}]*`, 'gu')

/** Made when first needed: the browser has to read its tables for it. */
let segmenter: Intl.Segmenter | undefined
function charactersOf(text: string) {
  segmenter ??= new Intl.Segmenter('zh', { granularity: 'grapheme' })
  return segmenter.segment(text)
}

type Measure = (text: string) => number

/** Breaks one line of text into lines no wider than the width, where the text allows it. */
function wrapLine(text: string, width: number, measure: Measure): string[] {
  const lines: string[] = []
  let line = ''
  const add = (next: string) => {
    if (line && measure((line + next).trimEnd()) > width) {
      lines.push(line.trimEnd())
      line = next.trimStart()
    } else line += next
  }
  for (const [next] of text.matchAll(piece)) {
    if (measure(next.trim()) <= width) add(next)
    else for (const { segment } of charactersOf(next)) add(segment)
  }
  return [...lines, line.trimEnd()]
}

export function wrapText(text: string, width: number, measure: Measure): string[] {
  return withoutForbidden(text)
    .split(/\r\n?|\n/)
    .flatMap(line => wrapLine(line, width, measure))
}

/** Puts a text into SVG `text` elements, one `tspan` a line. */
export class TextWrapper {
  readonly #makeElement: () => SVGTextElement
  readonly #measure: Measure

  constructor(makeElement: () => SVGTextElement) {
    this.#makeElement = makeElement
    const style = makeElement()
    const context = makeCanvas(1, 1)[1]
    context.font = `${style.getAttribute('font-size')}px ${style.getAttribute('font-family')}`
    this.#measure = text => context.measureText(text).width
  }

  wrap(text: string, width: number): SVGTextElement {
    const element = this.#makeElement()
    wrapText(text, width, this.#measure).forEach((line, index) => {
      const span = document.createElementNS(svgNamespace, 'tspan')
      span.setAttribute('x', '0')
      span.setAttribute('y', `${Math.round(index * 12) / 10}em`)
      // Plain spaces would collapse, and a line without any character has no height.
      span.textContent = line.replaceAll(' ', '\u00a0') || '\u00a0'
      element.append(span)
    })
    return element
  }
}
