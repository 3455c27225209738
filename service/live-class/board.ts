import {
  type CanvasInfo,
  CanvasRoleEnum,
  CanvasStatusEnum,
  changeDrawing,
  type Drawing,
  emptyDrawing,
  readCommand,
  StatusEnum,
} from '#common/school/drawing-board'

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
  const open = draws ? CanvasStatusEnum.ALL : CanvasStatusEnum.SYNCSNAPSHOT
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

/** An assistant's command as the other boards get it, in the assistant's own name; undefined: not allowed. */
export function assistantCommand(board: Board, student: number, json: string): string | undefined {
  const command = readCommand(json)
  if (!command || !board.isOpen || !board.assistants.includes(student)) return undefined
  return JSON.stringify({ ...command, userId: `u-${student}`, isTeacher: false })
}
