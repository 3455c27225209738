/**
 * Resolves once the picture is decoded and can be drawn at once; rejects when decoding fails.
 */
export async function loadImage(address: string): Promise<HTMLImageElement> {
  const image = new Image()
  image.src = address
  await image.decode()
  return image
}
