import paper from 'paper/dist/paper-core'
import { getPaintingLayer } from '../board-layers'
import { itemAt, shapeOf } from '../selection'
import type { PaintTool, Studio } from '../studio'

const areaOf = (item: paper.Item): number =>
  item instanceof paper.PathItem ? Math.abs((item as paper.Path).area) : Number.POSITIVE_INFINITY

/**
 * The innermost outline around a point that its shape does not cover: of a shape without a filling, or of a hole, such
 * as the inside of a ring that was drawn by hand.
 */
function outlineAround(point: paper.Point, covering: paper.Item | undefined): paper.Path | undefined {
  const isAround = (path: paper.Path) => {
    const shape = shapeOf(path)
    if (!path.closed || path.clipMask || !path.contains(point)) return false
    if (shape.hasFill() && shape.contains(point)) return false
    // What lies below is not seen, and a press on the sun does not mean the frame around the whole picture.
    return !covering || (shape.isAbove(covering) && areaOf(path) < areaOf(covering))
  }
  const outlines = getPaintingLayer().getItems({ class: paper.Path, match: isAround }) as paper.Path[]
  return outlines.sort((one, other) => areaOf(one) - areaOf(other))[0]
}

/** A hole has no colour of its own: a shape that fills it, and a little more, is laid below its rim. */
function fillHole(hole: paper.Path, rim: paper.Item, fillColor: string, more = 1): void {
  const filling = hole.offset(more, { insert: false })
  filling.style = new paper.Style({ fillColor })
  filling.insertBelow(rim)
}

/** Half of how far the ends of a ring may lie apart, in board units. */
const gap = 12

/** A ring whose ends do not quite meet is one all the same: made that much thicker, it has a hole. */
function openRingAround(point: paper.Point): { hole: paper.Path; rim: paper.Path } | undefined {
  const isAround = (path: paper.Path) => path.hasFill() && !path.clipMask && path.bounds.contains(point)
  const paths = getPaintingLayer().getItems({ class: paper.Path, match: isAround }) as paper.Path[]
  for (const rim of paths.reverse()) {
    const thicker = rim.offset(gap, { insert: false, join: 'round' })
    if (!(thicker instanceof paper.CompoundPath) || thicker.contains(point)) continue
    const holes = (thicker.children as paper.Path[]).filter(part => part.contains(point))
    const [hole] = holes.sort((one, other) => areaOf(one) - areaOf(other))
    // Outside, nothing but the whole shape could be around the point.
    if (hole) return { hole, rim }
  }
  return undefined
}

/** Gives the shape under the pointer the fill colour. A line has no area and takes it as its outline. */
export function fillTool(studio: Studio): PaintTool {
  return {
    cursor: 'crosshair',
    down({ point }) {
      const { fillColor } = studio.settings
      const covering = itemAt(point, 0)
      const outline = outlineAround(point, covering)
      const item = outline ? shapeOf(outline) : (covering ?? itemAt(point))
      const ring = item || !fillColor ? undefined : openRingAround(point)
      if (ring) {
        fillHole(ring.hole, ring.rim, fillColor!, gap + 1)
        return studio.onUpdateImage()
      }
      if (!item || item instanceof paper.Raster) return
      const color = fillColor as unknown as paper.Color
      if (outline && item.hasFill()) {
        if (!fillColor) return
        fillHole(outline, item, fillColor)
      } else if (item instanceof paper.Path && !item.closed && !item.fillColor) item.strokeColor = color
      else item.fillColor = color
      studio.onUpdateImage()
    },
  }
}
