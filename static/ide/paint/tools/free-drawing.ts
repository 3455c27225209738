import paper from 'paper/dist/paper-core'
import type { BoardPointer, PaintTool } from '../studio'

/** A tool that draws freely. What it hands over is the area that its way covers. */
export function strokeTool(
  layer: () => paper.Layer,
  look: () => { color: string | null; width: number },
  finish: (shape: paper.PathItem) => void,
): PaintTool {
  let way: paper.Path | undefined
  let isDot = true
  const follow = ({ point }: BoardPointer) => {
    if (!way || point.isClose(way.lastSegment.point, 0.1)) return
    if (isDot) way.lastSegment.remove()
    isDot = false
    way.add(point)
  }

  return {
    cursor: 'crosshair',
    drawsFreely: true,
    down(pointer) {
      const { color, width } = look()
      if (!color) return
      way = new paper.Path({
        strokeColor: color,
        strokeWidth: width,
        strokeCap: 'round',
        strokeJoin: 'round',
        insert: false,
      })
      layer().addChild(way)
      // A press alone leaves a dot, which takes a second point to be seen.
      isDot = true
      way.add(pointer.point, pointer.point.add([0.01, 0]))
    },
    drag: follow,
    up(pointer) {
      if (!way) return
      follow(pointer)
      const { firstSegment, strokeWidth } = way
      if (!isDot) way.simplify(0.5 / paper.view.zoom)
      const shape = isDot
        ? new paper.Path.Circle({ center: firstSegment.point, radius: strokeWidth / 2, insert: false })
        : way.outline({ insert: false })
      shape.fillColor = way.strokeColor
      way.remove()
      way = undefined
      finish(shape)
    },
    end() {
      way?.remove()
      way = undefined
    },
  }
}
