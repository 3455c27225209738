export interface Area {
  x: number
  y: number
  width: number
  height: number
}

/** The smallest area that holds every pixel that is not fully transparent; without any, one of no size. */
export function getHitBounds({ data, width, height }: ImageData): Area {
  const isPainted = (x: number, y: number) => data[4 * (y * width + x) + 3]! > 0
  let [left, top, right, bottom] = [width, height, 0, 0]
  for (let y = 0; y < height; y++) {
    let first = 0
    while (first < width && !isPainted(first, y)) first++
    if (first === width) continue
    let end = width
    while (!isPainted(end - 1, y)) end--
    left = Math.min(left, first)
    right = Math.max(right, end)
    top = Math.min(top, y)
    bottom = y + 1
  }
  return right
    ? { x: left, y: top, width: right - left, height: bottom - top }
    : { x: 0, y: 0, width: 0, height: 0 }
}
