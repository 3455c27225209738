/** Decodes a picture by its content, whatever its file name says. */
export async function decodePicture(bytes: Uint8Array<ArrayBuffer>): Promise<HTMLImageElement> {
  const address = URL.createObjectURL(new Blob([bytes]))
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
