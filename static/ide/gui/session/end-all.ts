/** Ends together what began together. */
export function endAll(ends: readonly ((() => void) | undefined)[]): () => void {
  return () => {
    for (const end of ends) end?.()
  }
}
