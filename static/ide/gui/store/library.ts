/** The categories of the material library. */
export function library(state: unknown[] = []): unknown[] {
  return state
}
