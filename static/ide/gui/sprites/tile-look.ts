import styles from './tile.module.css'

/** How a tile is drawn; each is a style of its own. */
export interface TileLook {
  /** It is the edited target. */
  selected?: boolean
  /** It sends or receives the message that the student asked about. */
  marked?: boolean
  /** What is being dragged can be dropped on it. */
  raised?: boolean
  /** Dropped blocks have just arrived. */
  received?: boolean
  /** It keeps the room of the tile that is being dragged. */
  placeholder?: boolean
}

const looks = ['selected', 'marked', 'raised', 'received', 'placeholder'] as const

export function tileClass(tile: TileLook): string {
  return [styles.tile, ...looks.filter(look => tile[look]).map(look => styles[look])].join(' ')
}
