/** "normal": the whole box stays inside; "limit": a part of it does. */
export type DragMode = 'normal' | 'limit' | 'free'

const rest = 100

/** Where a box may stand that is wanted at this place, in one direction. */
export function within(mode: DragMode, wanted: number, size: number, room: number): number {
  if (mode === 'limit') return Math.max(rest - size, Math.min(wanted, room - rest))
  if (mode === 'normal') return Math.max(0, Math.min(wanted, room - size))
  return wanted
}
