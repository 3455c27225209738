import paper from 'paper/dist/paper-core'
import { withoutForbidden } from '#common/xml-text'
import { getPaintingLayer, withoutGuideLayers } from './board-layers'
import { leavesOf } from './selection'

const xmlNamespace = 'http://www.w3.org/XML/1998/namespace'

/** What is drawn of an item. Letters reach out of the lines that the library counts for them. */
function seenBounds(item: paper.Item): paper.Rectangle {
  return item instanceof paper.TextItem
    ? item.bounds.expand(0.6 * Number(item.fontSize) * item.matrix.scaling.length)
    : item.strokeBounds
}

/** The part of the board that the drawing takes, up to whole units: the stage then shows its pixels as they are. */
export function seenArea(): paper.Rectangle {
  const layer = getPaintingLayer()
  const all = leavesOf(layer)
    .filter(item => item instanceof paper.TextItem)
    .map(seenBounds)
    .reduce((area, bounds) => area.unite(bounds), layer.strokeBounds)
  const corner = all.topLeft.floor()
  return new paper.Rectangle(corner, all.bottomRight.ceil())
}

/** A part of the drawing as an SVG whose coordinates begin at a point of the board. */
export function exportDrawing(area: paper.Rectangle, origin: paper.Point): SVGElement {
  const matrix = new paper.Matrix().translate(origin.negate())
  const bounds = new paper.Rectangle(area.topLeft.subtract(origin), area.size)
  const svg = withoutGuideLayers(() => paper.project.exportSVG({ bounds, matrix })) as SVGElement
  for (const text of svg.querySelectorAll('text')) text.setAttributeNS(xmlNamespace, 'xml:space', 'preserve')
  return svg
}

/** An exported drawing as a file. What was pasted into its texts may hold characters that no SVG may. */
export const writeSvg = (svg: SVGElement): string =>
  withoutForbidden(new XMLSerializer().serializeToString(svg))
