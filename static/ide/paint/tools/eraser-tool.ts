import paper from 'paper/dist/paper-core'
import { getGuideLayer, getPaintingLayer } from '../board-layers'
import { leavesOf } from '../selection'
import type { PaintTool, Studio } from '../studio'
import { strokeTool } from './stroke'

/** Cuts its way out of all paths. Texts and pictures stay whole. */
export function eraserTool(studio: Studio): PaintTool {
  const look = () => ({ color: '#fff', width: studio.settings.eraserSize })
  return strokeTool(getGuideLayer, look, way => {
    const cut = getPaintingLayer()
      .children.flatMap(leavesOf)
      .filter(item => item instanceof paper.PathItem && erase(item, way))
    if (cut.length) studio.onUpdateImage()
  })
}

const areaOf = (shape: paper.PathItem): number => Math.abs((shape as paper.Path | paper.CompoundPath).area)

/** Answers whether the way touches the path. */
function erase(path: paper.PathItem, way: paper.PathItem): boolean {
  if (!path.strokeBounds.intersects(way.bounds)) return false
  // Of a path without a filling only the outline is seen, so that is what is cut.
  const shape = path.fillColor || !path.strokeColor ? path : path.outline({ insert: false })
  const rest = shape.subtract(way, { insert: false })
  if (Math.abs(areaOf(rest) - areaOf(shape)) < 0.01) return false
  if (rest.isEmpty()) path.remove()
  else path.replaceWith(rest)
  return true
}
