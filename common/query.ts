/** Values of an address's query by name. The first of equal names counts, and "+" is a plus. */
export function parseQuery(query: string): Record<string, string> {
  const values: Record<string, string> = Object.create(null)
  for (const pair of query.replace(/^\?/, '').split('&').filter(Boolean)) {
    const [name = '', ...value] = pair.split('=')
    values[decodeText(name)] ??= decodeText(value.join('='))
  }
  return values
}

export function stringifyQuery(values: Record<string, unknown>): string {
  return Object.entries(values)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`)
    .join('&')
}

/** Some callers put texts into addresses as they are: a "%" that encodes nothing stays. */
export function decodeText(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}
