/** So many clones may be there at once. */
export const MAX_CLONES = 300
