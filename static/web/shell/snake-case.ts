type Fields = Record<string, unknown>

const snake = (text: string) => text.replace(/[A-Z]/g, '_$&').toLowerCase()

/** The record with its keys, or with its text values, in snake case, all the way down. Lists become records. */
export function toUnderline(record: unknown, mode: 'value' | 'key' = 'value'): Fields {
  if (!record || typeof record !== 'object') return {}
  return Object.fromEntries(
    Object.entries(record).map(([key, value]) => {
      const inner = value && typeof value === 'object' ? toUnderline(value, mode) : value
      if (mode === 'key') return [snake(key), inner]
      return [key, typeof inner === 'string' ? snake(inner) : inner]
    }),
  )
}
