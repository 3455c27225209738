import type { Drawable } from './drawable'
import { orthographic } from './matrix'
import type { RenderWebGL } from './renderer'
import { deleteFramebuffer, makeCanvas, makeFramebuffer, readPixels } from './textures'

/** A kept picture becomes a work's cover, and is published: the child in front of the camera is no part of it. */
export const isKept = ({ group }: Drawable): boolean => group !== 'grid' && group !== 'video'

/**
 * Draws the stage as it is now, without grid and camera, beside the canvas: without a graphics card, the page would have to
 * copy a canvas that has changed. Whoever fetches the picture makes the page wait, and can do it a little later, once.
 */
export function keepStill(renderer: RenderWebGL): (() => HTMLCanvasElement | undefined) | undefined {
  const { gl, stageEdges, drawList } = renderer
  if (gl.isContextLost()) return undefined
  const [width, height] = renderer.size
  const buffer = makeFramebuffer(gl, width, height, false)
  renderer.drawInto(buffer, width, height)
  gl.clearColor(...renderer.backgroundColor)
  gl.clear(gl.COLOR_BUFFER_BIT)
  const { left, right, bottom, top } = stageEdges
  const shown = drawList.filter(id => isKept(renderer._allDrawables[id]!))
  // The top row comes first.
  renderer._drawThese(shown, 'default', orthographic(left, right, top, bottom))
  renderer.drawInto()
  return () => {
    if (gl.isContextLost()) return undefined
    // A pen may be in the middle of its lines.
    renderer.leaveDrawRegion()
    gl.bindFramebuffer(gl.FRAMEBUFFER, buffer.handle)
    const pixels = readPixels(gl, width, height) as Uint8ClampedArray<ArrayBuffer>
    deleteFramebuffer(gl, buffer)
    renderer.bindTarget()
    const [canvas, context] = makeCanvas(width, height)
    context.putImageData(new ImageData(pixels, width, height), 0, 0)
    return canvas
  }
}
