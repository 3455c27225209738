import type { Runtime } from '../runtime'

/** A turn of the wheel counts as a press of an arrow key. */
export class MouseWheel {
  constructor(readonly runtime: Runtime) {}

  postData({ deltaY }: { deltaX?: number; deltaY: number }): void {
    if (!deltaY) return
    this.runtime.startHats('event_whenkeypressed', { KEY_OPTION: deltaY < 0 ? 'up arrow' : 'down arrow' })
    this.runtime.startHats('event_whenkeypressed', { KEY_OPTION: 'any' })
  }
}
