/*
 * Runs the text tool with an ending for bitmaps: the text is turned into a picture, drawn at that
 * picture's corner, and removed as an item.
 */
import { getRaster, paintOn, pictureOf } from '../board-layers'
import type { PaintTool, Studio } from '../studio'
import { textTool } from './text-tool'

/** What was typed becomes pixels. */
export const bitTextTool = (studio: Studio, box: HTMLTextAreaElement): PaintTool =>
  textTool(studio, box, text => {
    const picture = pictureOf(text)
    const { x, y } = picture.bounds
    paintOn(getRaster()).drawImage(picture.canvas, x, y)
    text.remove()
  })
