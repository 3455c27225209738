export const buttonBar = { width: 170, height: 50 }

/** Where the buttons of a cut-out stand: below it, above it, or inside when neither has room. */
export function placeButtons(
  cut: { right: number; top: number; bottom: number },
  pageHeight: number,
): { left: number; top: number } {
  const { width, height } = buttonBar
  const above = cut.top - height
  const inside = cut.bottom - height
  const top = cut.bottom + height < pageHeight ? cut.bottom : above > 0 ? above : inside
  return { left: Math.max(0, cut.right - width), top }
}
