/** The outer window that the layout is made for. */
const width = 1296
const height = 859
/** What the frame of such a window adds to its page. */
const frame = [16, 39] as const

/** The layout shrinks with a smaller window and never grows. */
export function zoomFactor(outerWidth: number, outerHeight: number): number {
  return Math.min(1, outerWidth / width, outerHeight / height)
}

/** The browser's own steps. */
const steps = [0.25, 1 / 3, 0.5, 2 / 3, 0.75, 0.8, 0.9, 1, 1.1, 1.25, 1.5, 1.75, 2, 2.5, 3, 4, 5]

/** How much the browser enlarges the page, told from the two widths of its window: at most a narrow frame lies between them. */
export function browserZoom(outerWidth: number, innerWidth: number): number {
  const found = steps.filter(step => {
    const left = outerWidth - innerWidth * step
    return left > -1 && left < frame[0] + step
  })
  return found.includes(1) ? 1 : (found[0] ?? 1)
}

/**
 * Fits the page into its window. The window's real frame differs from system to system, so the page's size counts. A page
 * that the browser enlarges keeps its layout, and scrolls.
 */
export function checkResolving(): void {
  const enlarged = browserZoom(outerWidth, innerWidth)
  const [width, height] = [innerWidth * enlarged, innerHeight * enlarged]
  const factor = zoomFactor(width + frame[0], height + frame[1])
  const { style } = document.documentElement
  style.zoom = String(factor)
  style.setProperty('--window-scale', String(factor))
  style.setProperty('--window-width', `${innerWidth / factor}px`)
  style.setProperty('--window-height', `${innerHeight / factor}px`)
  const scrolls = enlarged > 1
  style.width = scrolls ? `${width / factor}px` : ''
  style.height = scrolls ? `${height / factor}px` : ''
  // Otherwise the body's "hidden" would hold for the window.
  style.overflow = scrolls ? 'auto' : ''
}
