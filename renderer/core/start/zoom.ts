/** The outer window that the layout is made for. */
const width = 1296
const height = 859
/** What the frame of such a window adds to its page. */
const frame = [16, 39] as const

/** The layout shrinks with a smaller window and never grows. */
export function zoomFactor(outerWidth: number, outerHeight: number): number {
  return Math.min(1, outerWidth / width, outerHeight / height)
}

/** Fits the page into its window. The window's real frame differs from system to system, so the page's size counts. */
export function checkResolving(): void {
  const factor = zoomFactor(innerWidth + frame[0], innerHeight + frame[1])
  document.documentElement.style.zoom = String(factor)
}
