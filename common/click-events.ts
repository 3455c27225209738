interface CountingPage {
  TDAPP?: { onEvent(id: string, label: string): void }
}

/**
 * Counts a click or an event by its id and a text that names it. The page decides where it goes, if anywhere; the counts
 * until now stand under these ids, so they keep their spelling.
 */
export function onEvent(id: string, label: string): void {
  ;(globalThis as CountingPage).TDAPP?.onEvent(id, label)
}
