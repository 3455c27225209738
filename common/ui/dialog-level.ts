let last = 1999

/** Stacking level for a dialog that opens: the one opened last lies on top. */
export function nextDialogLevel(): number {
  last += 1
  return last
}
