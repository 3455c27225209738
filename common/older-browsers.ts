/** What Chromium 109, the last one for Windows 7 and 8, lacks of what our pages and their packages use. */
const copying = {
  toReversed(this: unknown[]) {
    return Array.from(this).reverse()
  },
  toSorted(this: unknown[], compare?: (one: unknown, other: unknown) => number) {
    return Array.from(this).sort(compare)
  },
  toSpliced(this: unknown[], ...change: [start: number, deleteCount: number, ...added: unknown[]]) {
    const copy = Array.from(this)
    copy.splice(...change)
    return copy
  },
  with(this: unknown[], index: number, value: unknown) {
    const place = index < 0 ? this.length + index : index
    if (!(place >= 0 && place < this.length)) throw new RangeError(`No place ${index} in the list`)
    const copy = Array.from(this)
    copy[place] = value
    return copy
  },
}

// Not to be met by a loop over a list's keys.
for (const [name, value] of Object.entries(copying))
  if (!(name in Array.prototype))
    Object.defineProperty(Array.prototype, name, { value, writable: true, configurable: true })

export {}
