import paper from 'paper/dist/paper-core'
import { ART_BOARD_HEIGHT, ART_BOARD_WIDTH, boardCenter } from './board-view'
import { flattenSvg, readViewBox, seenBox } from './flatten-svg'

/** A group that only holds its members together, and changes nothing about how they look. */
const isPlainGroup = (item: paper.Item): boolean =>
  item instanceof paper.Group && !item.clipped && item.opacity === 1 && item.blendMode === 'normal'

const isEmptyGroup = (item: paper.Item): boolean => item instanceof paper.Group && !item.children.length

/** The drawing's own items, without the groups that files put around all of them. */
function unpack(item: paper.Item): paper.Item[] {
  if (!isPlainGroup(item)) return [item]
  const members = item.children.filter(member => !isEmptyGroup(member))
  const [only] = members
  if (members.length !== 1 || !only) return members
  // A layer was written here, and holds just what the child has drawn.
  return only instanceof paper.Layer ? [...only.children] : unpack(only)
}

/**
 * The pictures within a file are loaded once their items are there: where the library reads the file, the browser may
 * not load any.
 */
function setPicturesAside(root: Element): void {
  for (const image of root.querySelectorAll('image')) {
    const address = image.getAttribute('href') ?? image.getAttribute('xlink:href')
    if (!address) image.remove()
    image.removeAttribute('href')
    image.removeAttribute('xlink:href')
    // The library's own notes would come before the address.
    image.removeAttribute('data-paper-data')
    image.setAttribute('data-address', address ?? '')
  }
}

/** Before they are loaded, pictures have neither size nor place. */
async function loadPictures(item: paper.Item): Promise<void> {
  const pictures = item.getItems({ class: paper.Raster }) as paper.Raster[]
  await Promise.all(
    pictures.map(picture => {
      const loaded = new Promise<unknown>(done => picture.on({ load: done, error: done }))
      picture.smoothing = 'off'
      picture.source = picture.data.address
      picture.data = {}
      return loaded
    }),
  )
}

/** The library leaves out spaces at the ends. */
function writeTexts(item: paper.Item): void {
  for (const text of item.getItems({ class: paper.PointText }) as paper.PointText[]) {
    text.content = text.data.content
    text.data = {}
  }
}

/** What lies outside the file's frame is not seen on the stage, and does not turn up on the board either. */
function cutToFrame(items: paper.Item[], frame: paper.Rectangle): paper.Item[] {
  const wider = frame.expand(1)
  return items
    .filter(item => item.strokeBounds.intersects(frame))
    .map(item => {
      if (item instanceof paper.TextItem || wider.contains(item.strokeBounds)) return item
      const mask = new paper.Path.Rectangle({ rectangle: frame, clipMask: true, insert: false })
      return new paper.Group({ children: [mask, item], insert: false })
    })
}

/**
 * The drawing library knows elements by their plain names. Each keeps its namespace: in the one that the file's text sets
 * for plain names, a harmless element could be a frame of the page.
 */
function dropPrefixes(picture: XMLDocument): void {
  for (const element of picture.querySelectorAll('*')) {
    if (!element.prefix) continue
    const plain = picture.createElementNS(element.namespaceURI, element.localName)
    for (const attribute of element.attributes) plain.setAttributeNode(attribute.cloneNode() as Attr)
    plain.append(...element.childNodes)
    element.replaceWith(plain)
  }
}

/**
 * The items of an SVG picture, not yet on the board. The rotation centre comes to lie on the board's centre; without
 * one, the lower right corner does.
 */
export async function readSvg(svg: string, rotationCenter?: paper.Point): Promise<paper.Item[]> {
  const picture = new DOMParser().parseFromString(svg, 'image/svg+xml')
  dropPrefixes(picture)
  const root = picture.documentElement as unknown as SVGSVGElement
  await flattenSvg(root)
  setPicturesAside(root)
  const viewBox = readViewBox(root)
  const size = ['width', 'height'].map(name => Number(root.getAttribute(name))) as [number, number]
  // An emptied drawing has no size.
  if (viewBox.length && size.every(Boolean)) root.setAttribute('viewBox', seenBox(root, ...size).join(' '))
  else root.removeAttribute('viewBox')
  const drawing = paper.project.importSVG(root, { expandShapes: true, insert: false })
  if (!drawing) throw new Error('SVG import failed')
  await loadPictures(drawing)
  const { width, height } = drawing.bounds
  writeTexts(drawing)
  // The mask that cuts the drawing to the file's view box.
  const mask = drawing.children?.find(child => child.clipMask)
  mask?.remove()
  const way = rotationCenter
    ? boardCenter().subtract(rotationCenter.subtract([viewBox[0] ?? 0, viewBox[1] ?? 0]))
    : new paper.Point(ART_BOARD_WIDTH / 2 - width, ART_BOARD_HEIGHT / 2 - height)
  drawing.translate(way)
  const items = unpack(drawing)
  return mask ? cutToFrame(items, new paper.Rectangle(way, size)) : items
}
