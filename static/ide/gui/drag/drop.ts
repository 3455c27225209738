export type DragType = 'SPRITE' | 'COSTUME' | 'SOUND'

/** A tile that was let go. */
export interface Drop {
  dragType: DragType
  /** The tile's place in its own list. */
  index: number
  /** The place in the list that reports the drop. */
  newIndex: number
  /** The tile's record. */
  payload: unknown
}
