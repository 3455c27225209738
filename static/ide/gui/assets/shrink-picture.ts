import { decodePicture, encodePicture } from '#ide/vm/picture'
import { curStageSize } from '../store/stage-dimensions'

/**
 * Brings a picture down to the stage's size, since the paint editor would cut off what lies beyond it. A smaller one
 * keeps its bytes. Fails for what is no picture.
 */
export async function shrinkPicture(
  bytes: Uint8Array<ArrayBuffer>,
  mediaType: string,
): Promise<Uint8Array<ArrayBuffer>> {
  const picture = await decodePicture(bytes, mediaType)
  const { naturalWidth: width, naturalHeight: height } = picture
  const scale = Math.min(curStageSize.width / width, curStageSize.height / height)
  if (scale >= 1) return bytes
  return encodePicture(drawScaled(picture, width * scale, height * scale), mediaType)
}

/** @param ground the colour behind transparent parts */
export function drawScaled(
  picture: HTMLImageElement,
  width: number,
  height: number,
  ground?: string,
): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.width = Math.max(1, width)
  canvas.height = Math.max(1, height)
  const context = canvas.getContext('2d')!
  if (ground) {
    context.fillStyle = ground
    context.fillRect(0, 0, canvas.width, canvas.height)
  }
  context.imageSmoothingQuality = 'high'
  context.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return canvas
}
