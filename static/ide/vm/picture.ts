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
  const blob = await new Promise<Blob | null>(done => canvas.toBlob(done, mediaType))
  if (!blob) throw new Error('The picture could not be encoded')
  return new Uint8Array(await blob.arrayBuffer())
}
