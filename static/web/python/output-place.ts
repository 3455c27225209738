/** Where the output panel lies: below the code, at its side, or folded to a strip at its side. */
export type PanelPlace = 'below' | 'side' | 'folded'

export const sideWidth = 369
export const foldedWidth = 41
export const belowHeight = 300
/** Width of a window that has no room for a panel at the side. */
const narrow = 1000

export function switchPlace(place: PanelPlace): PanelPlace {
  return place === 'below' ? 'side' : 'below'
}

export function foldPlace(place: PanelPlace): PanelPlace {
  return place === 'side' ? 'folded' : 'side'
}

export function placeInWindow(place: PanelPlace, width: number): PanelPlace {
  if (place === 'below') return place
  return width < narrow ? 'folded' : 'side'
}

/** Where a program's output can be seen. */
export function placeOfRun(place: PanelPlace): PanelPlace {
  return place === 'folded' ? 'side' : place
}

/** The panel's size while its edge is dragged: its width at the side, its height below. */
export function draggedSize(
  place: PanelPlace,
  start: number,
  moved: number,
  page: { width: number; height: number },
): number {
  const [least, most] = place === 'side' ? [sideWidth, page.width / 2] : [belowHeight, page.height * 0.8]
  return Math.max(least, Math.min(most, start + moved))
}
