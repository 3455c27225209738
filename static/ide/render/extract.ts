/*
 * Redraws part of the stage for a question and reads the pixels back, either one drawable with the
 * pointer's place in it or the surroundings of a point with the colour at their middle. Both
 * functions turn canvas coordinates into stage units, have the renderer draw into a box, copy the
 * result out and show it on the debug canvas. Each changes the renderer's drawing state on the
 * way.
 */
import { showPixels } from './debug-picture'
import { allEffects, ghostEffect } from './effects'
import { Rectangle } from './rectangle'
import type { RenderWebGL } from './renderer'
import type { Point } from './skin'
import { deleteFramebuffer, makeFramebuffer, readPixels } from './textures'

/** RGBA bytes, top row first. */
interface Pixels {
  data: Uint8ClampedArray
  width: number
  height: number
}

export interface ExtractedDrawable extends Pixels {
  /** From the sprite to the pointer: right of the pointer, and below it. */
  scratchOffset: Point
  /** The pointer in the picture. */
  x: number
  y: number
}

export interface ExtractedColor extends Pixels {
  color: { r: number; g: number; b: number; a: number }
}

const longestSide = 2048

/** A point of the canvas's box in stage units from the stage's middle, y downwards. */
function fromMiddle(renderer: RenderWebGL, x: number, y: number): Point {
  // On a stage 480 wide shown 960 wide, x = 720 gives 480 * (0.75 - 0.5) = 120, right of the
  // middle.
  const [width, height] = renderer.getNativeSize()
  const { clientWidth, clientHeight } = renderer.canvas
  return [width * (x / clientWidth - 0.5), height * (y / clientHeight - 0.5)]
}

export function extractDrawable(
  renderer: RenderWebGL,
  id: number,
  x: number,
  y: number,
): ExtractedDrawable | null {
  const { gl } = renderer
  const drawable = renderer._allDrawables[id]
  if (!drawable) return null
  // A pen layer brings its pending pictures in now: that needs the blending that is switched off below.
  drawable.skin?.getTexture()
  const [pointerX, pointerY] = fromMiddle(renderer, x, y)
  const bounds = drawable.getFastBounds().snapOutwards()
  const { width, height, left, top } = bounds
  const limit = Math.min(longestSide, renderer.largestTexture)
  const own = makeFramebuffer(gl, Math.min(width, limit), Math.min(height, limit), true)
  // The status is that of the framebuffer bound at this moment, so nothing may bind another
  // between making `own` and asking.
  const isComplete = gl.checkFramebufferStatus(gl.FRAMEBUFFER) === gl.FRAMEBUFFER_COMPLETE
  const projection = renderer.enterQuery(bounds, [0, 0, 0, 0], isComplete ? own : undefined)
  // Without blending the drawable's pixels replace what is there, alpha included, instead of being
  // mixed with it. It must be on again before anything else is drawn.
  gl.disable(gl.BLEND)
  renderer._drawThese([id], 'default', projection, {
    isAsked: true,
    ignoreVisibility: true,
    effectMask: allEffects & ~ghostEffect,
  })
  gl.enable(gl.BLEND)
  // This reads from the framebuffer just drawn to, so it has to come before the target is switched
  // and `own` deleted.
  const data = readPixels(gl, width, height)
  renderer.drawInto()
  deleteFramebuffer(gl, own)
  // Pointer y runs downwards but stage y upwards, hence the changed signs: with `top` at 50 and
  // the pointer 20 above the middle, `pointerY` is -20 and the row is 30.
  const extracted = {
    data,
    width,
    height,
    scratchOffset: [drawable.position[0] - pointerX, -pointerY - drawable.position[1]] as Point,
    x: pointerX - left,
    y: pointerY + top,
  }
  showPixels(renderer, data, width, height, context => {
    context.beginPath()
    context.arc(extracted.x, extracted.y, 3, 0, 2 * Math.PI)
    context.fillStyle = 'white'
    context.fill()
    context.lineWidth = 1
    context.strokeStyle = 'black'
    context.stroke()
  })
  return extracted
}

export function extractColor(renderer: RenderWebGL, x: number, y: number, radius: number): ExtractedColor {
  const [right, down] = fromMiddle(renderer, x, y)
  const stageX = Math.round(right)
  const stageY = Math.round(-down)
  const bounds = new Rectangle(stageX - radius, stageX + radius, stageY - radius, stageY + radius)
  const { width, height } = bounds
  const projection = renderer.enterQuery(bounds, renderer.backgroundColor)
  renderer._drawThese(renderer.drawList, 'default', projection, { isAsked: true })
  const data = readPixels(renderer.gl, width, height)
  // The asked point lies `radius` rows down and `radius` columns in, at four bytes a pixel: radius
  // 2 and width 4 give 4 * (2 * 4 + 2) = 40.
  const index = Math.floor(4 * (radius * width + radius))
  const [r = 0, g = 0, b = 0, a = 0] = data.subarray(index, index + 4)
  showPixels(renderer, data, width, height, context => {
    context.fillStyle = `rgba(${r}, ${g}, ${b}, ${a})`
    context.strokeStyle = 'black'
    context.fillRect(radius - 4, radius - 4, 8, 8)
    context.strokeRect(radius - 4, radius - 4, 8, 8)
  })
  return { data, width, height, color: { r, g, b, a } }
}
