interface CountingPage {
  TDAPP?: { onEvent(id: string, label: string): void }
}

/** Counts a click or an event by its id and a text that names it. The page decides where it goes, if anywhere. */
export function onEvent(id: string, label: string): void {
  ;(globalThis as CountingPage).TDAPP?.onEvent(id, label)
}
