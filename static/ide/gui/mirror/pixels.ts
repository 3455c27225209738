import { dataURItoBlob } from '#common/data-address'
import { decodePicture } from '#ide/vm/picture'

/** The pixels of a picture that came as a data address. */
export async function pixelsOf(address: string): Promise<ImageData> {
  const picture = await decodePicture(new Uint8Array(await dataURItoBlob(address).arrayBuffer()))
  const canvas = document.createElement('canvas')
  canvas.width = picture.naturalWidth
  canvas.height = picture.naturalHeight
  const context = canvas.getContext('2d')!
  context.drawImage(picture, 0, 0)
  return context.getImageData(0, 0, canvas.width, canvas.height)
}
