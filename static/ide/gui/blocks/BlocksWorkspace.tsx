/** The place of the blocks area. */
export function BlocksWorkspace() {
  return null
}
