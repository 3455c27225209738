/** A drawing of shapes, or one of pixels. Each has tools of its own. */
export type PaintFormat = 'BITMAP' | 'VECTOR'
