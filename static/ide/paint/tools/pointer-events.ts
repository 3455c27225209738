import paper from 'paper/dist/paper-core'
import type { BoardPointer, PaintTool } from '../studio'

interface Listening {
  /** Ends a press that goes on, as if the pointer had been let go where it was last. */
  letGo(): void
  stop(): void
}

/** Where the pointer has been since the last event: while the page was busy, the hand has gone on. */
function placesOf(event: PointerEvent): PointerEvent[] {
  // Older tablets and pages without https lack them, and events that a script has made have none.
  const places = event.getCoalescedEvents?.() ?? []
  return places.length ? places : [event]
}

/** Brings presses and moves of mouse, pen and finger to the tool in the hand. */
export function listenToPointer(canvas: HTMLCanvasElement, tool: () => PaintTool | undefined): Listening {
  let pressed: number | undefined
  let last: BoardPointer
  const pointerOf = (event: PointerEvent): BoardPointer => {
    const { left, top } = canvas.getBoundingClientRect()
    const point = paper.view.viewToProject(new paper.Point(event.clientX - left, event.clientY - top))
    last = { point, shiftKey: event.shiftKey }
    return last
  }
  const down = (event: PointerEvent) => {
    if (pressed !== undefined || event.button) return
    pressed = event.pointerId
    canvas.setPointerCapture(pressed)
    tool()?.down?.(pointerOf(event))
  }
  const move = (event: PointerEvent) => {
    // The release went elsewhere, such as to a dialog of the system.
    if (pressed === event.pointerId && !event.buttons) letGo()
    if (pressed === undefined) return tool()?.hover?.(pointerOf(event))
    if (pressed !== event.pointerId) return
    for (const place of tool()?.drawsFreely ? placesOf(event) : [event]) tool()?.drag?.(pointerOf(place))
  }
  const up = (event: PointerEvent) => {
    if (pressed !== event.pointerId) return
    pressed = undefined
    tool()?.up?.(pointerOf(event))
  }
  const letGo = () => {
    if (pressed === undefined) return
    pressed = undefined
    tool()?.up?.(last)
  }
  /** The system takes the finger for itself, and does not say where it was. */
  const cancel = ({ pointerId }: PointerEvent) => {
    if (pressed === pointerId) letGo()
  }
  canvas.addEventListener('pointerdown', down)
  canvas.addEventListener('pointermove', move)
  canvas.addEventListener('pointerup', up)
  canvas.addEventListener('pointercancel', cancel)
  return {
    letGo,
    stop() {
      canvas.removeEventListener('pointerdown', down)
      canvas.removeEventListener('pointermove', move)
      canvas.removeEventListener('pointerup', up)
      canvas.removeEventListener('pointercancel', cancel)
    },
  }
}
