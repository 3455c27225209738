import paper from 'paper/dist/paper-core'
import { selectedLeaves } from './selection'
import type { PaintSettings } from './studio'

type Colors = Pick<PaintSettings, 'fillColor' | 'strokeColor' | 'strokeWidth'>

function css(color: paper.Color | null): string | null {
  if (!color?.alpha) return null
  return (color.gradient ? color.gradient.stops[0]!.color : color).toCSS(true)
}

/** The colours of the first selected shape; of a text or a picture only what it has. */
export function selectionColors(): Partial<Colors> {
  const item = selectedLeaves().find(leaf => !(leaf instanceof paper.Raster))
  if (!item) return {}
  const fillColor = css(item.fillColor)
  if (item instanceof paper.TextItem) return { fillColor }
  return { fillColor, strokeColor: css(item.strokeColor), strokeWidth: item.strokeWidth }
}

/** Gives the selected shapes other colours. Texts have no outline. */
export function colorSelection({ fillColor, strokeColor, strokeWidth }: Partial<Colors>): void {
  for (const item of selectedLeaves()) {
    if (item instanceof paper.Raster) continue
    if (fillColor !== undefined) item.fillColor = fillColor as unknown as paper.Color
    if (item instanceof paper.TextItem) continue
    if (strokeColor !== undefined) item.strokeColor = strokeColor as unknown as paper.Color
    if (strokeWidth !== undefined) item.strokeWidth = strokeWidth
  }
}
