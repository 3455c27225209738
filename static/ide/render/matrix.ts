/** Flat transforms as WebGL takes them: three columns of three numbers. */
export type Matrix = Float32Array

/** Carries (x, y) to (a x + c y + e, b x + d y + f). */
export function setAffine(
  matrix: Matrix,
  a: number,
  b: number,
  c: number,
  d: number,
  e: number,
  f: number,
): Matrix {
  matrix[0] = a
  matrix[1] = b
  matrix[3] = c
  matrix[4] = d
  matrix[6] = e
  matrix[7] = f
  matrix[8] = 1
  return matrix
}

export const affine = (a: number, b: number, c: number, d: number, e: number, f: number): Matrix =>
  setAffine(new Float32Array(9), a, b, c, d, e, f)

/** Carries the box between these edges to the whole viewport; edges may be given in either order. */
export const orthographic = (left: number, right: number, bottom: number, top: number): Matrix =>
  affine(
    2 / (right - left),
    0,
    0,
    2 / (top - bottom),
    -(right + left) / (right - left),
    -(top + bottom) / (top - bottom),
  )
