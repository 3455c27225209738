import type { CanvasRoleEnum, CanvasStatusEnum, Point } from '#common/school/drawing-board'
import { SyncCanvas } from '#web/classroom/whiteboard/sync-canvas'

/** What somebody does: draws with a tool, undoes or clears, or turns to a slide. */
export interface Deed {
  by: string
  press?: string
  path?: Point[]
  /** What the board hears at the end: the system may take the finger away, or the release. */
  end?: 'pointerup' | 'pointercancel' | 'pointermove'
  slide?: string
}

/** The boards of a test page, by their roles. */
export interface BoardsPage {
  open(role: string): SyncCanvas
  do(deed: Deed): void
  boards: Record<string, SyncCanvas>
}

const boards: Record<string, SyncCanvas> = {}

function point(board: SyncCanvas, type: string, { x, y }: Point, buttons = 1): void {
  const { left, top } = board.drawCanvas.getBoundingClientRect()
  const place = { clientX: left + x / 2, clientY: top + y / 2 }
  board.drawCanvas.dispatchEvent(new PointerEvent(type, { isPrimary: true, buttons, ...place }))
}

const page: BoardsPage = {
  boards,
  open(role) {
    const place = document.createElement('div')
    const canvas = document.createElement('canvas')
    canvas.id = role
    place.append(canvas)
    document.body.append(place)
    const board = new SyncCanvas(role, `u-${role}`, role as CanvasRoleEnum)
    board.setCanvasStatus('all' as CanvasStatusEnum)
    boards[role] = board
    return board
  },
  do({ by, press, path, end = 'pointerup', slide }) {
    const board = boards[by]!
    if (slide !== undefined) board.nextBackground(slide)
    if (press) board.setGraphics(press)
    if (!path) return
    point(board, 'pointerdown', path[0]!)
    for (const place of path.slice(1)) point(board, 'pointermove', place)
    point(board, end, end === 'pointerup' ? path.at(-1)! : { x: -500, y: -500 }, 0)
    if (press) board.setGraphics(press)
  },
}
Object.assign(globalThis, { page })
