/*
 * Turns the browser's pointer events into calls of the current tool, with points in the drawing's
 * coordinates. One pointer at a time holds the press; without a press, moves are hovering. The
 * returned function takes the listeners off again.
 */
import paper from 'paper/dist/paper-core'
import type { BoardPointer, PaintTool } from '../studio'

/** Brings presses and moves of mouse, pen and finger to the tool in the hand. */
export function listenToPointer(canvas: HTMLCanvasElement, tool: () => PaintTool | undefined): () => void {
  let pressed: number | undefined
  const pointerOf = (event: PointerEvent): BoardPointer => {
    const { left, top } = canvas.getBoundingClientRect()
    const point = paper.view.viewToProject(new paper.Point(event.clientX - left, event.clientY - top))
    return { point, shiftKey: event.shiftKey }
  }
  const down = (event: PointerEvent) => {
    // A second finger is ignored while one is down, and so is every button but the main one, whose
    // number is 0.
    if (pressed !== undefined || event.button) return
    pressed = event.pointerId
    // Moves and the release still arrive when the pointer leaves the canvas.
    canvas.setPointerCapture(pressed)
    tool()?.down?.(pointerOf(event))
  }
  const move = (event: PointerEvent) => {
    if (pressed === undefined) tool()?.hover?.(pointerOf(event))
    else if (pressed === event.pointerId) tool()?.drag?.(pointerOf(event))
  }
  const up = (event: PointerEvent) => {
    if (pressed !== event.pointerId) return
    // Cleared first, so that the next press is accepted even if the tool throws.
    pressed = undefined
    tool()?.up?.(pointerOf(event))
  }
  canvas.addEventListener('pointerdown', down)
  canvas.addEventListener('pointermove', move)
  canvas.addEventListener('pointerup', up)
  canvas.addEventListener('pointercancel', up)
  return () => {
    canvas.removeEventListener('pointerdown', down)
    canvas.removeEventListener('pointermove', move)
    canvas.removeEventListener('pointerup', up)
    canvas.removeEventListener('pointercancel', up)
  }
}
