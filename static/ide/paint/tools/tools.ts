import type { PaintFormat } from '../formats'
import type { PaintTool, Studio } from '../studio'
import { bitBrushTool } from './bit-brush-tool'
import { bitEraserTool } from './bit-eraser-tool'
import { bitFillTool } from './bit-fill-tool'
import { bitLineTool } from './bit-line-tool'
import { bitOvalTool } from './bit-oval-tool'
import { bitRectTool } from './bit-rect-tool'
import { bitSelectTool } from './bit-select-tool'
import { bitTextTool } from './bit-text-tool'
import { brushTool } from './brush-tool'
import { eraserTool } from './eraser-tool'
import { fillTool } from './fill-tool'
import { lineTool } from './line-tool'
import { ovalTool } from './oval-tool'
import { rectTool } from './rect-tool'
import { reshapeTool } from './reshape-tool'
import { selectTool } from './select-tool'
import { textTool } from './text-tool'

/** Takes a tool in the hand. `box` is where texts are typed. */
type TakeTool = (studio: Studio, box: HTMLTextAreaElement) => PaintTool

export const tools = {
  SELECT: selectTool,
  RESHAPE: reshapeTool,
  BRUSH: brushTool,
  ERASER: eraserTool,
  FILL: fillTool,
  TEXT: textTool,
  LINE: lineTool,
  OVAL: ovalTool,
  RECT: rectTool,
  BIT_BRUSH: bitBrushTool,
  BIT_LINE: bitLineTool,
  BIT_OVAL: bitOvalTool,
  BIT_RECT: bitRectTool,
  BIT_TEXT: bitTextTool,
  BIT_FILL: bitFillTool,
  BIT_ERASER: bitEraserTool,
  BIT_SELECT: bitSelectTool,
} satisfies Record<string, TakeTool>

export type ToolMode = keyof typeof tools

/** These work on what is selected. Who takes another one begins something new, and lets go of it. */
export const selectingModes: readonly ToolMode[] = ['SELECT', 'RESHAPE', 'BIT_SELECT']

/** The tool that does the same in a drawing of this format. */
export function counterpart(mode: ToolMode, format: PaintFormat): ToolMode {
  const plain = mode.replace('BIT_', '')
  if (format === 'VECTOR') return plain as ToolMode
  return plain === 'RESHAPE' ? 'BIT_SELECT' : (`BIT_${plain}` as ToolMode)
}
