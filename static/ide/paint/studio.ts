/** What the controls are set to. A colour is null for "none", a size counts in board units. */
export interface PaintSettings {
  fillColor: string | null
  strokeColor: string | null
  strokeWidth: number
  brushSize: number
  eraserSize: number
  /** Of circles and rectangles in a bitmap, which are either an area or an outline. */
  isFilled: boolean
}

/** What draws in no colour takes this one, and is seen. */
export const inkColor = '#3a3f5c'

/** What the tools read of the editor, and report to it. */
export interface Studio {
  readonly settings: PaintSettings
  /** An edit is finished, and can be taken back from now on. */
  onUpdateImage(): void
  /** Other items are selected, or they look different. */
  setSelectedItems(): void
}

/** A press, move or release of the pointer on the board. */
export interface BoardPointer {
  point: paper.Point
  shiftKey: boolean
}

/** One tool while it is in the hand. */
export interface PaintTool {
  /** How the pointer looks over the board. */
  cursor?: string
  /** Draws along the whole way of the hand. The others only need to know where it is. */
  drawsFreely?: true
  down?(pointer: BoardPointer): void
  drag?(pointer: BoardPointer): void
  up?(pointer: BoardPointer): void
  /** The pointer moves without being pressed. */
  hover?(pointer: BoardPointer): void
  /** Draws the tool's marks anew: the selection or the zoom has changed. */
  redraw?(): void
  /** Something else in the editor is pressed: typing ends. */
  finish?(): void
  /** The tool is laid down; what it has begun is finished. */
  end?(): void
}
