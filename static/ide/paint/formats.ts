/** The last two switch the editor to the other tools without converting the drawing. */
export type PaintFormat = 'BITMAP' | 'VECTOR' | 'BITMAP_SKIP_CONVERT' | 'VECTOR_SKIP_CONVERT'

export const isBitmap = (format: PaintFormat | null): boolean =>
  format === 'BITMAP' || format === 'BITMAP_SKIP_CONVERT'
