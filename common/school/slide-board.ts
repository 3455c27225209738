/** What is drawn on the slides of the second live classroom. Spelled so by the class server and the teacher's client. */

export interface Point {
  x: number
  y: number
}

/** A piece of a free line. Readers take the points in this order, whatever their names. */
export interface Curve {
  begin_point: Point
  controlPoint: Point
  endPoint: Point
}

/** What each kind of drawing consists of, in pixels of the board. */
export interface BoardShapes {
  drawLine: Curve[]
  /** An ellipse: centre, radii, rotation, first and last angle. */
  mergeRound: {
    left: number
    top: number
    h_radius: number
    v_radius: number
    sAngle: number
    eAngle: number
    angle: number
  }
  mergeRect: { left: number; top: number; w: number; h: number }
  /** Tip, the ends of both barbs, and tail. */
  mergeArrow: {
    x: number
    y: number
    x1: number
    y1: number
    x2: number
    y2: number
    x3: number
    y3: number
  }
  /** The text begins at this point and stands above it. */
  fillText: { val: string; x: number; y: number }
}
export type ShapeMethod = keyof BoardShapes

/** One deed on the board. Somebody's drawing on a slide is a list of them. */
export type BoardEntry =
  | {
      [Method in ShapeMethod]: { method: Method; color: string; size: number; params: BoardShapes[Method] }
    }[ShapeMethod]
  /** Takes away everything before it. */
  | { method: 'clear'; color: null; size: null; params: null }

export const clearEntry: BoardEntry = { method: 'clear', color: null, size: null, params: null }

export const PptStrokeType = {
  LINE: 1,
  ROUND: 2,
  RECT: 3,
  ARROW: 4,
  TEXT: 5,
  LASER: 6,
  UNDO: 7,
  HISTORY: 8,
} as const

/** What the teacher does on the board, told at once. */
export interface PptStroke {
  type: (typeof PptStrokeType)[keyof typeof PptStrokeType]
  /** JSON text of the drawing, without anything when it needs nothing. */
  info?: string
  /** JSON text of the slide's whole list. */
  history?: string
}

/** Everything that the teacher has drawn. */
export interface TeacherHistory {
  /** Whom the answer is for. */
  id: string
  /** JSON text of a `TeacherCache`; no text when there is nothing. */
  cache: unknown
}
export interface TeacherCache {
  /** Which slide is open. */
  current: number
  /** JSON text of each slide's list, or "null". */
  history: string[]
}

/** Everything that the helpers have drawn. */
export interface HelpersHistory {
  id: string
  role: string
  page: number
  /** JSON text of each helper's lists, as JSON texts by slide. */
  cache: { id: string; cache?: string }[]
}

/** A slide that the teacher has added during the lesson. */
export interface AddedSlide {
  /** Whom it is for; everybody without one. */
  id?: string
  /** Its picture. */
  src?: string
  /** Its place among the added ones; behind them all without one. */
  index?: number
}
