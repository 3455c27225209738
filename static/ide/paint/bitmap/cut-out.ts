import paper from 'paper/dist/paper-core'
import { createCanvas, getPaintingLayer, getRaster, paintOn } from '../board-layers'
import type { Area } from './hit-bounds'

/** Cuts a part out of the board as a picture of its own, which lies where the part was. */
export function cutOut({ x, y, width, height }: Area): paper.Raster {
  const board = getRaster()
  const canvas = createCanvas(width, height)
  canvas.getContext('2d')!.putImageData(board.getImageData(new paper.Rectangle(x, y, width, height)), 0, 0)
  paintOn(board).clearRect(x, y, width, height)
  const picture = new paper.Raster(canvas)
  picture.smoothing = 'off'
  picture.position = new paper.Point(x + width / 2, y + height / 2)
  getPaintingLayer().addChild(picture)
  return picture
}
