export interface Size {
  width: number
  height: number
}

/** The size at which a picture fits into a view: never enlarged, and in its own proportions. */
export function pictureSize(picture: Size, view: Size): Size {
  const scale = Math.min(1, view.width / picture.width, view.height / picture.height)
  return { width: picture.width * scale, height: picture.height * scale }
}
