/*
 * Replaces parts of an SVG with raster images where their computed style has a filter, a marker or
 * a mask that is more than a plain cut. The parts are handled one after another in document order,
 * and the tree is changed in place. The SVG has to be in the page, because styles, lengths and
 * matrices are read from its live layout.
 */
import { getHitBounds } from './bitmap/hit-bounds'
import { createCanvas } from './board-layers'
import { loadImage } from './load-image'

const references = ['filter', 'mask', 'marker-start', 'marker-mid', 'marker-end']
const hidden = 'mask, marker, pattern, clipPath'

/** A mask that shows all within its shapes, and nothing of the rest, is a plain cut. */
function isCut(element: Element, root: Element): boolean {
  const id = /^url\("?#([^")]+)/.exec(getComputedStyle(element).mask)?.[1]
  const mask = id && root.querySelector(`mask[id="${CSS.escape(id)}"]`)
  if (!mask) return false
  const { maskType } = getComputedStyle(mask)
  return [...mask.querySelectorAll('*')].every(shape => {
    const { fill, fillOpacity, opacity, stroke } = getComputedStyle(shape)
    const isWhole = stroke === 'none' && Number(opacity) * Number(fillOpacity) === 1
    // An alpha mask needs only opaque fills, which computed styles write as rgb( and not rgba(; a
    // mask by brightness lets everything through only where it is white.
    return isWhole && (maskType === 'alpha' ? /^rgb\(/.test(fill) : fill === 'rgb(255, 255, 255)')
  })
}

/** Soft shadows, masks in shades and arrow heads: the drawing library leaves them out. */
function needsPicture(element: Element, root: Element): boolean {
  const style = getComputedStyle(element)
  return references.some(name => {
    const value = style.getPropertyValue(name)
    // A bracket tells a reference or function, such as url("#a") or blur(2px), from none.
    return value.includes('(') && !(name === 'mask' && isCut(element, root))
  })
}

/** Draws one part alone, and puts the picture in its place. */
async function takePicture(root: SVGSVGElement, part: SVGGraphicsElement): Promise<void> {
  const [width, height] = [root.width.baseVal.value, root.height.baseVal.value]
  // Twice the size for sharpness, but at most 2048 pixels on the longer side: 480 by 360 is
  // doubled, 4096 by 1000 is halved.
  const scale = Math.min(2, 2048 / Math.max(width, height))
  // The mark is copied along with the tree, so the same part can be found in the copy; the
  // original loses it right away.
  part.dataset.pictured = ''
  const copy = root.cloneNode(true) as SVGSVGElement
  part.removeAttribute('data-pictured')
  const drawn = copy.querySelector<SVGGraphicsElement>('[data-pictured]')!
  // A child can be visible within a hidden parent, so the rest keeps its place but is not painted.
  // Masks, patterns and the like are shown again, as the part may refer to them.
  copy.style.visibility = 'hidden'
  for (const shown of [drawn, ...copy.querySelectorAll<SVGElement>(hidden)])
    shown.style.visibility = 'visible'
  // What the groups around it do is still to come.
  for (let group = drawn.parentElement; group && group !== (copy as Element); group = group.parentElement)
    Object.assign(group.style, { opacity: '1', filter: 'none', mask: 'none', clipPath: 'none' })
  copy.setAttribute('width', String(width * scale))
  copy.setAttribute('height', String(height * scale))
  const text = new XMLSerializer().serializeToString(copy)
  const image = await loadImage(`data:image/svg+xml;charset=utf-8,${encodeURIComponent(text)}`)
  const sheet = createCanvas(Math.ceil(width * scale), Math.ceil(height * scale))
  const context = sheet.getContext('2d')!
  context.drawImage(image, 0, 0)
  const painted = getHitBounds(context.getImageData(0, 0, sheet.width, sheet.height))
  // A part that paints nothing leaves no picture behind.
  if (!painted.width) return part.remove()
  const cut = createCanvas(painted.width, painted.height)
  cut.getContext('2d')!.drawImage(sheet, -painted.x, -painted.y)
  const picture = document.createElementNS(root.namespaceURI, 'image') as SVGImageElement
  // Back from pixels of the sheet to units of the root: at a scale of 2, an x of 100 becomes 50.
  for (const name of ['x', 'y', 'width', 'height'] as const)
    picture.setAttribute(name, String(painted[name] / scale))
  picture.setAttribute('href', cut.toDataURL())
  // The picture was measured with all outer transforms applied, and its parent would apply them
  // once more; the inverse matrix cancels that.
  const { a, b, c, d, e, f } = (part.parentElement as unknown as SVGGraphicsElement).getCTM()!.inverse()
  picture.setAttribute('transform', `matrix(${[a, b, c, d, e, f].join(' ')})`)
  part.replaceWith(picture)
}

/** Parts of an SVG in the page that the drawing library cannot draw become pictures. */
export async function pictureParts(root: SVGSVGElement): Promise<void> {
  const drawn = 'g, path, rect, circle, ellipse, line, polyline, polygon, text, image, use, svg'
  // The list is made before the first replacement, so it still holds the members of groups that
  // have become pictures; isConnected skips those.
  for (const part of root.querySelectorAll<SVGGraphicsElement>(drawn))
    if (part.isConnected && !part.closest(`defs, symbol, ${hidden}`) && needsPicture(part, root))
      await takePicture(root, part)
}
