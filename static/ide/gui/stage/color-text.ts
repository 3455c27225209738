/** "#0a64ff" for red 10, green 100 and blue 255. */
export function colorText({ r, g, b }: { r: number; g: number; b: number }): string {
  return `#${[r, g, b].map(part => part.toString(16).padStart(2, '0')).join('')}`
}
