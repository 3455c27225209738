import type { SyntheticEvent } from 'react'

const stop = (event: SyntheticEvent) => event.stopPropagation()

/**
 * Properties of what is drawn over the page: to React it still lies inside the component that opened it, which must
 * not take a press on a dialog for one on itself.
 */
export const keepInside = {
  onClick: stop,
  onMouseDown: stop,
  onPointerDown: stop,
  onTouchStart: stop,
  onContextMenu: stop,
}
