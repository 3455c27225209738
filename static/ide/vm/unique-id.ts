/** Letters, digits and punctuation, without what would have to be escaped in XML. */
const alphabet = '!#%()*+,-./:;=?@[]^_`{|}~ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789'

export function uniqueId(): string {
  const random = crypto.getRandomValues(new Uint32Array(20))
  return Array.from(random, number => alphabet[number % alphabet.length]).join('')
}

/** Ids with a common start: two IDEs that make the same things in the same order give them the same ones. */
export function numberedIds(start: string): () => string {
  let count = 0
  return () => `${start}.${++count}`
}
