/** A text of so many random digits. */
export function randomNum(digits: number): string {
  return Array.from({ length: digits }, () => Math.floor(Math.random() * 10)).join('')
}
