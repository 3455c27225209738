/** A text of so many random decimal digits. */
export function randomNum(count: number): string {
  return Array.from({ length: count }, () => Math.floor(Math.random() * 10)).join('')
}
