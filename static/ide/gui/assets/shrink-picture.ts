import { decodePicture, encodePicture } from '#ide/vm/picture'
import { curStageSize } from '../store/stage-dimensions'

/**
 * Brings a picture down to the stage's size, since the paint editor would cut off what lies beyond it. A backdrop covers
 * the stage, and keeps as many pixels as that takes. A smaller picture keeps its bytes. Fails for what is no picture.
 */
export async function shrinkPicture(
  bytes: Uint8Array<ArrayBuffer>,
  mediaType: string,
  isBackdrop = false,
): Promise<Uint8Array<ArrayBuffer>> {
  const picture = await decodePicture(bytes, mediaType)
  const { naturalWidth: width, naturalHeight: height } = picture
  const chosen = isBackdrop ? Math.max : Math.min
  const scale = chosen(curStageSize.width / width, curStageSize.height / height)
  if (scale >= 1) return bytes
  const canvas = drawScaled(picture, width * scale, height * scale)
  // Whatever it is called: a JPEG would be black there.
  return encodePicture(canvas, isTransparent(canvas) ? 'image/png' : mediaType)
}

/** To the inch, as browsers have it. */
const pixels = 96
const paperUnits: Record<string, number> = {
  mm: pixels / 25.4,
  cm: pixels / 2.54,
  in: pixels,
  pt: pixels / 72,
  pc: pixels / 6,
}

function paperLength(value: string | null): number {
  const [, number, unit] = /^\s*\+?(\d*\.?\d+)(mm|cm|in|pt|pc)\s*$/.exec(value ?? '') ?? []
  return unit ? Number(number) * paperUnits[unit]! : 0
}

/**
 * Drawing programs measure in units of paper, beside a view box of any size, which the stage would go by: such a vector
 * gets its size in pixels, and no more than the stage has. Others keep their bytes.
 */
export function sizeVector(bytes: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> {
  const text = new TextDecoder().decode(bytes)
  const root = new DOMParser().parseFromString(text, 'image/svg+xml').documentElement
  const [width, height] = ['width', 'height'].map(side => paperLength(root.getAttribute(side))) as [
    number,
    number,
  ]
  if (!width || !height || !root.hasAttribute('viewBox') || root.querySelector('parsererror')) return bytes
  const scale = Math.min(1, curStageSize.width / width, curStageSize.height / height)
  root.setAttribute('width', String(width * scale))
  root.setAttribute('height', String(height * scale))
  return new TextEncoder().encode(new XMLSerializer().serializeToString(root))
}

export function drawScaled(picture: HTMLImageElement, width: number, height: number): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.width = Math.max(1, width)
  canvas.height = Math.max(1, height)
  const context = canvas.getContext('2d')!
  context.imageSmoothingQuality = 'high'
  context.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return canvas
}

export function isTransparent(canvas: HTMLCanvasElement): boolean {
  const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height)
  for (let alpha = 3; alpha < data.length; alpha += 4) if (data[alpha]! < 255) return true
  return false
}
