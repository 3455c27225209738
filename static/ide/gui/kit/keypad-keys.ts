export const keypadKeys = ['7', '8', '9', '4', '5', '6', '1', '2', '3', '-', '0', 'Delete'] as const
export type KeypadKey = (typeof keypadKeys)[number]

/** The typed text after one more key. */
export function pressKey(text: string, key: KeypadKey): string {
  if (key === 'Delete') return text.slice(0, -1)
  if (key === '-') return text || '-'
  if (key === '0' && (text === '' || text === '-')) return text
  return text + key
}

export function numberIn(text: string): number | undefined {
  return text === '' || text === '-' ? undefined : Number.parseInt(text, 10)
}
