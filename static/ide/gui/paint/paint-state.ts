import { useSelector } from 'react-redux'
import type { PaintFormat } from '#ide/paint/formats'
import type { PaintSettings } from '#ide/paint/studio'
import type { ToolMode } from '#ide/paint/tools/tools'
import { action } from '../store/action'
import { mergingReducer } from '../store/merging-reducer'
import type { IdeState, IdeStore } from '../store/store'

/** What the paint editor remembers. Tool and settings outlive the dialog. */
export interface PaintState {
  settings: PaintSettings
  mode: ToolMode
  format: PaintFormat
  /** How many undo steps there are, and which of them the board shows: -1 until the costume is there. */
  undoState: { count: number; pointer: number }
  selection: {
    count: number
    /** It holds a group. */
    isGroup: boolean
    /** The controls show its colours instead of those for what is drawn next. */
    colors: Partial<PaintSettings>
  }
  /** The part of the board that is seen, in board units. */
  viewBounds: { x: number; y: number; width: number; height: number }
  /** Set while a colour is taken from the picture. */
  changeColorToEyeDropper: ((color: string) => void) | null
}

export const nothingSelected: PaintState['selection'] = { count: 0, isGroup: false, colors: {} }

const start: PaintState = {
  settings: {
    fillColor: '#4c7dff',
    strokeColor: '#3a3f5c',
    strokeWidth: 4,
    brushSize: 10,
    eraserSize: 40,
    isFilled: true,
  },
  mode: 'SELECT',
  format: 'VECTOR',
  undoState: { count: 0, pointer: -1 },
  selection: nothingSelected,
  viewBounds: { x: 0, y: 0, width: 1, height: 1 },
  changeColorToEyeDropper: null,
}

/** The first step is the drawing as it was opened. */
export const shouldShowUndo = ({ undoState }: PaintState): boolean => undoState.pointer > 0
export const shouldShowRedo = ({ undoState }: PaintState): boolean => undoState.pointer < undoState.count - 1

export const updatePaint = action('scratch-paint/UPDATE', (fields: Partial<PaintState>) => fields)

const sliceName = 'scratchPaint'

export const addPaintState = (store: IdeStore): void =>
  store.injectReducer(sliceName, mergingReducer(start, [updatePaint]))

type WithPaint = IdeState & { [sliceName]: PaintState }

export const paintStateOf = (store: IdeStore): PaintState => (store.getState() as WithPaint)[sliceName]

/** Reads the paint editor's state in a component: `usePaint(paint => paint.mode)`. */
export function usePaint<Value>(select: (paint: PaintState) => Value): Value {
  return useSelector((state: WithPaint) => select(state[sliceName]))
}
