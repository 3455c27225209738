import paper from 'paper/dist/paper-core'
import { clearRaster, getPaintingLayer, getRaster } from '../board-layers'
import { ART_BOARD_HEIGHT, ART_BOARD_WIDTH } from '../board-view'
import { exportDrawing, writeSvg } from '../export-svg'
import { loadImage } from '../load-image'
import { cutOut } from './cut-out'
import { getHitBounds } from './painted-area'

/** Answers what turns the vector drawing into pixels of the board: by then another one may lie there. */
export async function convertToBitmap(): Promise<() => void> {
  // The whole board, so that every pixel lands where it was seen.
  const board = new paper.Rectangle(0, 0, ART_BOARD_WIDTH, ART_BOARD_HEIGHT)
  const svg = exportDrawing(board, board.topLeft)
  svg.setAttribute('shape-rendering', 'crispEdges')
  const text = writeSvg(svg)
  const picture = await loadImage(`data:image/svg+xml;charset=utf-8,${encodeURIComponent(text)}`)
  return () => {
    getPaintingLayer().removeChildren()
    getRaster().drawImage(picture, [0, 0])
  }
}

/** Turns the painted pixels into one picture of a vector drawing. */
export function convertToVector(): void {
  const painted = getHitBounds(getRaster().getImageData())
  if (painted.width) cutOut(painted)
  clearRaster()
}
