import type { Point } from './skin'
import { parseFramed, svgNamespace } from './svg'
import { loadSvg, type PlacedSvg, type SvgSource } from './svg-sheets'
import { makeCanvas } from './textures'

/** What an outermost element may say that others beside it would feel, or that only counts there. */
const ofRootAlone = ['style', 'transform', 'filter', 'display', 'clip-path', 'mask']
const ofDocumentAlone = 'style, animate, animateMotion, animateTransform, set'

/** These count from the outermost element, too. */
const ofDocumentSize = /[\d.](rem|v[wh]|vmin|vmax)["'\s;)]/
/** The browser can't place what lies millions of pixels away, and some forty are side by side. */
const longestBeside = 100_000

let namedPictures = 0

/** Gives the parts names that no other picture in the same document has or refers to. */
function nameApart(root: Element): void {
  const prefix = `p${++namedPictures}-`
  for (const element of [root, ...root.querySelectorAll('*')])
    for (const attribute of element.attributes) {
      const { localName, value } = attribute
      if (localName === 'id') attribute.value = prefix + value
      else if (localName === 'href') attribute.value = value.replace(/^\s*#/, `#${prefix}`)
      else if (value.includes('#')) attribute.value = value.replace(/(url\(\s*['"]?\s*#)/gi, `$1${prefix}`)
    }
}

/** An SVG picture: its size is known at once; once it has loaded, its pixels are there when they are asked for. */
export class SvgPicture {
  readonly size: Readonly<Point>
  /** Origin of the picture's view box. */
  readonly viewOffset: Readonly<Point>
  /** Until it loads: a work can have thousands. */
  #source?: SvgSource
  #placed?: PlacedSvg

  constructor(text: string) {
    const { root, size, viewOffset } = parseFramed(text)
    this.size = size
    this.viewOffset = viewOffset
    const standsAlone =
      Math.max(...size) > longestBeside ||
      ofRootAlone.some(name => root.hasAttribute(name)) ||
      root.querySelector(ofDocumentAlone) !== null ||
      ofDocumentSize.test(text)
    if (!standsAlone) {
      // Of an outermost element they mean nothing.
      for (const name of ['x', 'y', 'overflow']) root.removeAttribute(name)
      nameApart(root)
    }
    this.#source = { text: new XMLSerializer().serializeToString(root), size, standsAlone }
  }

  get isEmpty(): boolean {
    return !this.size[0] || !this.size[1]
  }

  async load(): Promise<void> {
    if (this.#source && !this.isEmpty) this.#placed = await loadSvg(this.#source)
    this.#source = undefined
  }

  /** Nobody will see it: if it still waits, others need not wait for it. */
  forget(): void {
    if (this.#source) this.#source.text = `<svg xmlns="${svgNamespace}"/>`
  }

  /** Width and height in pixels at a scale. */
  rasterSize(scale: number): Point {
    return this.size.map(side => Math.max(1, Math.ceil(side * scale - 1e-6))) as Point
  }

  /** A canvas of the picture's size times the scale, filled by it. It must have loaded. */
  draw(scale: number): HTMLCanvasElement {
    const { image, left } = this.#placed!
    const [canvas, context] = makeCanvas(...this.rasterSize(scale))
    context.drawImage(image, left, 0, ...this.size, 0, 0, canvas.width, canvas.height)
    return canvas
  }
}
