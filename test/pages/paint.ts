/*
 * Sets up paper on the page's canvas and hands the painting functions, two brush tools and the
 * snapshot function to a test as one global object. All of them work on the same board, so what
 * one call paints is still there for the next until `clearBoard` runs.
 */
import paper from 'paper/dist/paper-core'
import { brushStamp } from '#ide/paint/bitmap/brush-mark'
import { commitSelectionToBitmap } from '#ide/paint/bitmap/commit-selection'
import { drawEllipse } from '#ide/paint/bitmap/ellipse'
import { floodFill, floodFillAll } from '#ide/paint/bitmap/flood-fill'
import { getHitBounds } from '#ide/paint/bitmap/hit-bounds'
import { fillRect, outlineRect } from '#ide/paint/bitmap/transformed-rect'
import {
  createCanvas,
  createRaster,
  getPaintingLayer,
  getRaster,
  paintOn,
  setupLayers,
} from '#ide/paint/board-layers'
import { bitmapImage, clearBoard } from '#ide/paint/costume'
import { bitBrushTool } from '#ide/paint/tools/bit-brush-tool'
import { brushTool } from '#ide/paint/tools/brush-tool'
import { performSnapshot } from '#ide/paint/undo'

paper.setup(document.querySelector('canvas')!)
// Comes after `paper.setup`, because layers need a paper project to belong to.
setupLayers()

/** What paints pixels, on a board without the editor around it. */
const paint = {
  paper,
  createCanvas,
  createRaster,
  getPaintingLayer,
  getRaster,
  paintOn,
  clearBoard,
  brushStamp,
  commitSelectionToBitmap,
  drawEllipse,
  floodFill,
  floodFillAll,
  getHitBounds,
  fillRect,
  outlineRect,
  bitmapImage,
  bitBrushTool,
  brushTool,
  performSnapshot,
}
export type PaintPage = typeof paint
Object.assign(globalThis, { paint })
