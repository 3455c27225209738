/**
 * The whiteboard of a live class: what boards and class server tell each other, and what a change does. Spelled so by
 * the class server and the teacher's client.
 */

export enum OperationEnum {
  PEN = '1',
  RECT = '2',
  CIRCLE = '3',
  LASER = '4',
  ARROW = '5',
  TEXT = '6',
  SIZE = '7',
  COLOR = '8',
  UNDO = '9',
  CLEAR = '10',
  NEXT = '11',
  LAST = '12',
}

export enum StatusEnum {
  BEGIN = '1',
  KEEP = '2',
  /** A finished change, for the other boards. */
  COMPLETE = '3',
  /** The same change, for the stored drawing. */
  RECORD = '4',
}

/** What a board exchanges. */
export enum CanvasStatusEnum {
  DEFAULT = 'default',
  /** It only sends. */
  SNAPSHOT = 'snapshot',
  /** It only receives. */
  SYNC_SNAPSHOT = 'synsnapshot',
  ALL = 'all',
}

export enum CanvasRoleEnum {
  STUDENT = 'student',
  ASSISTANT = 'assistant',
  TEACHER = 'teacher',
}

/** All boards have this many pixels inside, whatever their size on the screen. */
export const boardSize = { width: 1280, height: 720 }

export interface Point {
  x: number
  y: number
}

/** What stands where; each kind of item has some of it. */
export interface Figure extends Point {
  w: number
  h: number
  /** Where an arrow starts; its tip is at `x` and `y`. */
  ox: number
  oy: number
  text: string
  linePath: Point[]
}

export interface DrawnItem extends Partial<Figure> {
  type: string
  color: string
  size: number
  userId: string
}

export interface Drawing {
  /** Items of each slide, by its address, in the order in which they were drawn. */
  list: Record<string, DrawnItem[]>
  size: number
  color: string
  /** Address of the open slide. */
  background: string
}

export interface CanvasCommand extends Partial<Figure> {
  status: StatusEnum
  type: string
  userId?: string
  color?: string
  size?: number
  /** A text's own line on the canvas. */
  canvasY?: number
  /** Position of the item that an undo takes away, and who has drawn it. */
  index?: number
  owner?: string
  isTeacher?: boolean
  /** The new slide. */
  url?: string
  /** The slide that a record belongs to. */
  key?: string
}

/** A whiteboard as the class server tells it to a student. */
export interface CanvasInfo {
  canvasData: Partial<Drawing>
  version: number
  status: CanvasStatusEnum
  fps: number
  role: CanvasRoleEnum.STUDENT | CanvasRoleEnum.ASSISTANT
}

export const emptyDrawing: Readonly<Drawing> = { list: {}, size: 2, color: 'black', background: '' }

/** The command in a text, or null if there is none. */
export function readCommand(json: string): CanvasCommand | null {
  try {
    const command: unknown = JSON.parse(json)
    return command && typeof command === 'object' ? (command as CanvasCommand) : null
  } catch {
    return null
  }
}

const figures: readonly string[] = [
  OperationEnum.PEN,
  OperationEnum.RECT,
  OperationEnum.CIRCLE,
  OperationEnum.ARROW,
  OperationEnum.TEXT,
]

const isFrom = (user: string | undefined) => (item: DrawnItem) => item.userId === user

/** The drawing after a finished change to one of its slides. What is no change leaves it as it is. */
export function changeDrawing(drawing: Drawing, command: CanvasCommand, slide = drawing.background): Drawing {
  const { type, userId = '' } = command
  const items = drawing.list[slide] ?? []
  const withItems = (changed: DrawnItem[]) => ({ ...drawing, list: { ...drawing.list, [slide]: changed } })
  if (figures.includes(type)) {
    const { x, y, w, h, ox, oy, text, linePath, color = drawing.color } = command
    // Every change of the size is told, so all boards have the sender's.
    const item = { type, color, size: drawing.size, userId, x, y, w, h, ox, oy, text, linePath }
    return withItems([...items, item])
  }
  switch (type) {
    case OperationEnum.UNDO: {
      const { index, owner = items[index ?? -1]?.userId } = command
      // Of two who draw at the same moment, each has the own item first.
      const place = items[index ?? -1]?.userId === owner ? index : items.findLastIndex(isFrom(owner))
      return withItems(items.filter((_, other) => other !== place))
    }
    case OperationEnum.CLEAR:
      return withItems(command.isTeacher || !userId ? [] : items.filter(item => item.userId !== userId))
    case OperationEnum.COLOR:
      return { ...drawing, color: command.color ?? drawing.color }
    case OperationEnum.SIZE:
      return { ...drawing, size: command.size ?? drawing.size }
    case OperationEnum.NEXT:
    case OperationEnum.LAST:
      return { ...drawing, background: command.url ?? drawing.background }
    default:
      return drawing
  }
}

/** Which item an undo takes away; -1: none. */
export function undoIndex(items: readonly DrawnItem[], role: CanvasRoleEnum, userId: string): number {
  if (role === CanvasRoleEnum.TEACHER) return items.length - 1
  return role === CanvasRoleEnum.ASSISTANT ? items.findLastIndex(isFrom(userId)) : -1
}
