import { toBase64 } from '#common/base64'
import { dataURItoBlob } from '#common/data-address'
import { crc32 } from './crc32'

const viewOf = (bytes: Uint8Array) => new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)

function isPng(view: DataView): boolean {
  return view.byteLength >= 8 && view.getUint32(0) === 0x89504e47 && view.getUint32(4) === 0x0d0a1a0a
}

/** As the beginning of its file says: no pixel is made for it. */
export async function countPixels(bytes: Uint8Array<ArrayBuffer>): Promise<number> {
  const view = viewOf(bytes)
  if (isPng(view)) return view.getUint32(16) * view.getUint32(20)
  const address = URL.createObjectURL(new Blob([bytes]))
  try {
    const { naturalWidth, naturalHeight } = await loadPicture(address)
    return naturalWidth * naturalHeight
  } finally {
    URL.revokeObjectURL(address)
  }
}

/** Its pixels are made when it is first drawn. */
function loadPicture(address: string): Promise<HTMLImageElement> {
  const picture = new Image()
  return new Promise((done, fail) => {
    picture.onload = () => done(picture)
    picture.onerror = () => fail(new Error('Image load failed'))
    picture.src = address
  })
}

/** Whether a PNG file is complete, and every part of it as it was written. */
export function isWholePng(bytes: Uint8Array): boolean {
  const view = viewOf(bytes)
  if (!isPng(view)) return false
  // A part: the length of its content, its name, the content and the sum of both.
  for (let at = 8; at + 12 <= bytes.length; ) {
    const end = at + 8 + view.getUint32(at)
    if (end + 4 > bytes.length) return false
    if (crc32(bytes, at + 4, end) !== view.getUint32(end)) return false
    if (view.getUint32(at + 4) === 0x49454e44) return true
    at = end + 4
  }
  return false
}

/** A picture whose pixels are made when it is first drawn. A damaged one is refused at once all the same. */
export async function openPicture(bytes: Uint8Array<ArrayBuffer>): Promise<HTMLImageElement> {
  if (!isWholePng(bytes)) return decodePicture(bytes)
  // Every object's address has to be asked of the browser's main process.
  return loadPicture(`data:image/png;base64,${toBase64(bytes)}`)
}

/** Decodes a bitmap by its content, whatever its file name says. A vector needs its media type. */
export async function decodePicture(content: BlobPart, mediaType = ''): Promise<HTMLImageElement> {
  const address = URL.createObjectURL(new Blob([content], { type: mediaType }))
  const picture = new Image()
  picture.src = address
  try {
    await picture.decode()
    return picture
  } catch {
    throw new Error('Image load failed')
  } finally {
    URL.revokeObjectURL(address)
  }
}

export async function encodePicture(
  canvas: HTMLCanvasElement,
  mediaType: string,
): Promise<Uint8Array<ArrayBuffer>> {
  return new Uint8Array(await (await pictureFile(canvas, mediaType)).arrayBuffer())
}

/** What the canvas shows now. The file is made while the page goes on. */
export async function pictureFile(canvas: HTMLCanvasElement, mediaType: string): Promise<Blob> {
  // In a page that nobody sees, the browser would wait a second before it begins.
  if (document.hidden) return dataURItoBlob(canvas.toDataURL(mediaType))
  const blob = await new Promise<Blob | null>(done => canvas.toBlob(done, mediaType))
  if (!blob) throw new Error('The picture could not be encoded')
  return blob
}
