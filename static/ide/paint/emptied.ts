import paper from 'paper/dist/paper-core'
import { getHitBounds } from './bitmap/painted-area'
import { createCanvas, getPaintingLayer } from './board-layers'

let witness: CanvasRenderingContext2D | undefined

/** Paints a pixel that stays: when the browser loses the graphics, it empties all canvases, and tells that only later. */
export function watchPixels(): void {
  witness = createCanvas(1, 1).getContext('2d')!
  witness.fillRect(0, 0, 1, 1)
}

/** Whether what was painted on the board has been taken away since. */
export const isEmptied = (): boolean => witness?.getImageData(0, 0, 1, 1).data[3] === 0

/** Whether a picture in the drawing has no pixel. Those that a file has brought keep theirs. */
export const hasEmptyPicture = (): boolean =>
  getPaintingLayer()
    .getItems({ class: paper.Raster })
    .some(item => {
      const picture = item as paper.Raster
      return !picture.image && !getHitBounds(picture.getImageData()).width
    })
