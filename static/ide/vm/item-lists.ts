/** Lists of costumes and sounds: items have names, and their order is the student's. */

/** Moves an item; both places are kept inside the list. False when nothing moved. */
export function moveItem<Item>(list: Item[], from: number, to: number): boolean {
  const inside = (index: number) => Math.max(0, Math.min(index, list.length - 1))
  const [start, end] = [inside(from), inside(to)]
  if (start === end) return false
  list.splice(end, 0, ...list.splice(start, 1))
  return true
}

export function otherNames(list: { name: string }[], index: number): string[] {
  return list.filter((_, place) => place !== index).map(item => item.name)
}

/** A whole number brought into 0 … length - 1, going round at both ends. */
export function wrapIndex(index: number, length: number): number {
  const whole = Math.round(index)
  if (!Number.isFinite(whole) || length === 0) return 0
  return ((whole % length) + length) % length
}
