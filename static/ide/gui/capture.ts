/** One change of the project or of the screen's state, as a host mirrors it. */
export interface CaptureEvent {
  eventType: string
  data: unknown
}

/**
 * Reports a change to a host that mirrors this page. `workspace` is needed for changes of blocks alone; `throttled`
 * changes come so fast that some may be left out.
 */
export function captureEvent(
  _vm: unknown,
  _workspace: unknown,
  _event: CaptureEvent,
  _throttled = false,
): void {}

/** Whether a host mirrors this page now. */
export function isCaptureing(): boolean {
  return false
}
