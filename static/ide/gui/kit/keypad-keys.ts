export const keypadKeys = ['7', '8', '9', '4', '5', '6', '1', '2', '3', '-', '0', 'Delete'] as const
export type KeypadKey = (typeof keypadKeys)[number]

/** The typed text after one more key. A first 0 makes way for the next digit. */
export function pressKey(text: string, key: KeypadKey): string {
  if (key === 'Delete') return text.slice(0, -1)
  if (key === '-') return text || '-'
  return text.replace(/^(-?)0$/, '$1') + key
}

export function numberIn(text: string): number | undefined {
  // "-0" is on the way to another number.
  return text === '' || text === '-' ? undefined : Number.parseInt(text, 10) || 0
}
