import {
  type CanvasInfo,
  CanvasRoleEnum,
  CanvasStatusEnum,
  changeDrawing,
  type Drawing,
  emptyDrawing,
  OperationEnum,
  type Point,
  readCommand,
  StatusEnum,
} from '#common/school/drawing-board'
import { isNumber, isText, listOf, perhaps, recordOf } from '#common/shape'

/** The whiteboard of a room: the teacher's slides, and what was drawn on them. */
export interface Board {
  isOpen: boolean
  drawing: Drawing
  /** Students who draw along. */
  assistants: number[]
}

export const newBoard = (): Board => ({ isOpen: false, drawing: emptyDrawing, assistants: [] })

/** The board as this student has it. */
export function boardFor({ isOpen, drawing, assistants }: Board, student: number) {
  const draws = assistants.includes(student)
  const open = draws ? CanvasStatusEnum.ALL : CanvasStatusEnum.SYNC_SNAPSHOT
  return {
    status: isOpen ? open : CanvasStatusEnum.DEFAULT,
    role: draws ? CanvasRoleEnum.ASSISTANT : CanvasRoleEnum.STUDENT,
    canvasData: drawing,
  } satisfies Partial<CanvasInfo>
}

/** Keeps a change in the room's drawing. */
export function record(board: Board, json: string): void {
  const command = readCommand(json)
  if (command?.status === StatusEnum.RECORD)
    board.drawing = changeDrawing(board.drawing, command, command.key)
}

/** The slides are the teacher's, and so is the light on them. */
const assistantTypes: readonly unknown[] = [
  OperationEnum.PEN,
  OperationEnum.RECT,
  OperationEnum.CIRCLE,
  OperationEnum.ARROW,
  OperationEnum.TEXT,
  OperationEnum.UNDO,
  OperationEnum.CLEAR,
  OperationEnum.COLOR,
  OperationEnum.SIZE,
]
const number = perhaps(isNumber)
const text = perhaps(isText)
const isAssistants = recordOf({
  type: (type): type is string => assistantTypes.includes(type),
  ...{ x: number, y: number, w: number, h: number, ox: number, oy: number, size: number, index: number },
  ...{ text, color: text, key: text },
  linePath: perhaps(listOf(recordOf<Point>({ x: isNumber, y: isNumber }))),
})

/** What a student has begun to draw, and which ends of it are still to come. */
export interface BegunStroke {
  type: string
  ends: Set<StatusEnum>
}

/**
 * An assistant's command as the other boards get it, in the assistant's own name; undefined: not allowed.
 * @param pen keeps what this student has begun. The other boards wait for its end, also when the teacher has closed the
 * slides or taken the pen away meanwhile
 */
export function assistantCommand(
  board: Board,
  student: number,
  json: string,
  pen: { stroke?: BegunStroke },
): string | undefined {
  const command = readCommand(json)
  if (!isAssistants(command)) return undefined
  const { status, type } = command
  const finishes = pen.stroke?.type === type && pen.stroke.ends.delete(status)
  if (!finishes && !(board.isOpen && board.assistants.includes(student))) return undefined
  if (status === StatusEnum.BEGIN)
    pen.stroke = { type, ends: new Set([StatusEnum.COMPLETE, StatusEnum.RECORD]) }
  const userId = `u-${student}`
  const owner = command.type === OperationEnum.UNDO ? userId : undefined
  return JSON.stringify({ ...command, owner, userId, isTeacher: false })
}
