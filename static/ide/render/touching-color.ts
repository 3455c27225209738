import { showPixels } from './debug-picture'
import { pointEffects } from './effects'
import { boundsOf, type Candidate, findCandidates } from './queries'
import type { Rectangle } from './rectangle'
import type { RenderWebGL } from './renderer'
import { readPixels } from './textures'

type Bytes = ArrayLike<number>

/** Point tests, times the drawables in each, that the processor does before the graphics card takes over. */
const processorBudget = 40_000
const maskTolerance = 2

/** Colours match when they are equal but for the three lowest bits of each channel. */
const matches = (color: Bytes, target: Bytes, offset = 0): boolean =>
  ((color[offset]! ^ target[0]!) | (color[offset + 1]! ^ target[1]!) | (color[offset + 2]! ^ target[2]!)) < 8

/** A sprite's colour counts as the mask's when all but the two lowest bits of each channel are equal. */
const isMaskColor = (color: Bytes, mask: Bytes): boolean =>
  color[3]! > 0 && ((color[0]! ^ mask[0]!) | (color[1]! ^ mask[1]!) | (color[2]! ^ mask[2]!)) < 4

const sampled = new Uint8ClampedArray(4)

/** What the candidates, front-most first, show at a stage point over white. */
export function sampleColor3b(
  [x, y]: ArrayLike<number> & Iterable<number>,
  candidates: readonly Candidate[],
  color = new Uint8ClampedArray(3),
): Uint8ClampedArray {
  color.fill(0)
  let weight = 1
  for (const { drawable } of candidates) {
    if (!weight) break
    drawable.sampleColor(x!, y!, sampled)
    const alpha = sampled[3]! / 255
    for (let channel = 0; channel < 3; channel++) color[channel]! += sampled[channel]! * weight * alpha
    weight *= 1 - alpha
  }
  for (let channel = 0; channel < 3; channel++) color[channel]! += 255 * weight
  return color
}

export function isTouchingColor(renderer: RenderWebGL, id: number, target: Bytes, mask?: Bytes): boolean {
  const candidates = findCandidates(renderer, id, renderer.drawList)
  if (!candidates.length || renderer.gl.isContextLost()) return false
  const bounds = boundsOf(candidates)
  const { left, right, bottom, top, width, height } = bounds
  const costOfRow = width * (candidates.length + 1)
  // Drawn before the processor begins, so that the picture is there when it is needed.
  if (height * costOfRow >= processorBudget) drawMasked(renderer, id, candidates, bounds, target, mask)

  const tested = renderer._allDrawables[id]!
  const point = [0, 0]
  const color = new Uint8ClampedArray(4)
  for (let y = bottom; y <= top; y++) {
    const rowsDone = y - bottom
    if (rowsDone * costOfRow >= processorBudget) return showsColor(renderer, width, height - rowsDone, target)
    for (let x = left; x <= right; x++) {
      if (mask) {
        tested.sampleColor(x, y, color)
        if (!isMaskColor(color, mask)) continue
      } else if (!tested.isOpaqueAt(x, y)) continue
      point[0] = x
      point[1] = y
      if (matches(sampleColor3b(point, candidates, color), target)) return true
    }
  }
  return false
}

/** Draws into the query buffer what the candidates show where the tested drawable, or its mask colour, lies. */
function drawMasked(
  renderer: RenderWebGL,
  id: number,
  candidates: readonly Candidate[],
  bounds: Rectangle,
  target: Bytes,
  mask: Bytes | undefined,
): void {
  const { gl } = renderer
  // What stays empty must not look like a bright target.
  const isBright = target[0]! > 196 && target[1]! > 196 && target[2]! > 196
  const projection = renderer.enterQuery(bounds, isBright ? [0, 0, 0, 1] : renderer.backgroundColor)
  try {
    gl.enable(gl.STENCIL_TEST)
    gl.stencilFunc(gl.ALWAYS, 1, 1)
    gl.stencilOp(gl.KEEP, gl.KEEP, gl.REPLACE)
    gl.colorMask(false, false, false, false)
    if (mask)
      renderer._drawThese([id], 'colorMask', projection, {
        isAsked: true,
        ignoreVisibility: true,
        extraUniforms: {
          u_colorMask: new Float32Array([mask[0]! / 255, mask[1]! / 255, mask[2]! / 255]),
          u_colorMaskTolerance: maskTolerance / 255,
        },
      })
    else
      renderer._drawThese([id], 'silhouette', projection, {
        isAsked: true,
        ignoreVisibility: true,
        effectMask: pointEffects,
      })
    gl.stencilFunc(gl.EQUAL, 1, 1)
    gl.stencilOp(gl.KEEP, gl.KEEP, gl.KEEP)
    gl.colorMask(true, true, true, true)
    renderer._drawThese(candidates.map(candidate => candidate.id).reverse(), 'default', projection, {
      isAsked: true,
    })
  } finally {
    gl.colorMask(true, true, true, true)
    gl.disable(gl.STENCIL_TEST)
  }
}

/** Whether the colour is in the first rows of the query buffer. */
function showsColor(renderer: RenderWebGL, width: number, rows: number, target: Bytes): boolean {
  const pixels = readPixels(renderer.gl, width, rows)
  showPixels(renderer, pixels, width, rows)
  for (let index = 0; index < pixels.length; index += 4) if (matches(pixels, target, index)) return true
  return false
}
