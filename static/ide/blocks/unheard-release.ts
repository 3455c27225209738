import type * as Blockly from 'blockly/core'

/** The release of a press may go elsewhere, such as to a dialog of the system. The next move ends it then. */
export function endUnheardPresses(workspace: Blockly.WorkspaceSvg) {
  const follow = ({ pointerId }: PointerEvent) => {
    const released = new AbortController()
    // Before the library, which keeps the moves to itself.
    const options = { capture: true, signal: released.signal }
    const own = (listener: (event: PointerEvent) => void) => (event: PointerEvent) => {
      if (event.pointerId === pointerId) listener(event)
    }
    const end = own(() => released.abort())
    const move = own(event => {
      if (event.buttons) return
      released.abort()
      if (workspace.isDragging()) document.dispatchEvent(new PointerEvent('pointerup', event))
      else workspace.cancelCurrentGesture()
    })
    addEventListener('pointermove', move, options)
    addEventListener('pointerup', end, options)
    addEventListener('pointercancel', end, options)
  }
  workspace.getInjectionDiv().addEventListener('pointerdown', follow, true)
}
