import type { PaintTool, Studio } from '../studio'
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
} satisfies Record<string, TakeTool>

export type ToolMode = keyof typeof tools
