/** The wanted name when nobody has it, else the same name with the next free number. */
export function freeName(wanted: string, taken: Iterable<string>): string {
  const names = new Set(taken)
  if (!names.has(wanted)) return wanted
  const stem = wanted.replace(/\d+$/, '')
  let number = 2
  while (names.has(`${stem}${number}`)) number++
  return `${stem}${number}`
}
