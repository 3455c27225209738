const side = 64

/** A painted picture, cut into squares: pictures that differ in few places share the others. */
export type Squares = ImageData[]

function* corners({ width, height }: HTMLCanvasElement): Generator<[x: number, y: number]> {
  for (let y = 0; y < height; y += side) for (let x = 0; x < width; x += side) yield [x, y]
}

/** @param before an earlier state of the picture, to share with */
export function readSquares(picture: CanvasRenderingContext2D, before: Squares = []): Squares {
  const squares: Squares = []
  for (const [x, y] of corners(picture.canvas)) {
    const square = picture.getImageData(x, y, side, side)
    // Where much is of one colour, its neighbour looks the same.
    const like = [before[squares.length], squares.at(-1)].find(known => known && isSame(known, square))
    squares.push(like ?? square)
  }
  return squares
}

function isSame(one: ImageData, other: ImageData): boolean {
  const [pixels, others] = [new Uint32Array(one.data.buffer), new Uint32Array(other.data.buffer)]
  for (let index = 0; index < pixels.length; index++) if (pixels[index] !== others[index]) return false
  return true
}

export function writeSquares(picture: CanvasRenderingContext2D, squares: Squares): void {
  for (const [index, corner] of [...corners(picture.canvas)].entries())
    picture.putImageData(squares[index]!, ...corner)
}
