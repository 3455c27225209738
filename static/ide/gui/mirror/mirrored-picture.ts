import { dataURItoBlob } from '#common/data-address'
import type { CostumeImage } from '#ide/paint/costume-on-board'
import { makeCanvas } from '#ide/render/textures'
import { decodePicture } from '#ide/vm/picture'

/** A costume's picture as another IDE takes it. */
export function mirroredPicture(index: number, { image, ...centre }: CostumeImage<string | ImageData>) {
  const isVector = typeof image === 'string'
  return { isVector, index, image: isVector ? image : addressOf(image), ...centre }
}

function addressOf(pixels: ImageData): string {
  const [canvas, context] = makeCanvas(pixels.width, pixels.height)
  context.putImageData(pixels, 0, 0)
  return canvas.toDataURL()
}

/** The pixels of a picture that came as a data address. */
export async function pixelsOf(address: string): Promise<ImageData> {
  const picture = await decodePicture(new Uint8Array(await dataURItoBlob(address).arrayBuffer()))
  const [canvas, context] = makeCanvas(picture.naturalWidth, picture.naturalHeight)
  context.drawImage(picture, 0, 0)
  return context.getImageData(0, 0, canvas.width, canvas.height)
}
