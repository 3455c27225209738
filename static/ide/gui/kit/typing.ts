/** Whether what is typed there stays there. */
export const takesText = (element: HTMLElement): boolean =>
  element.matches('textarea, input:not([type=range])') || element.isContentEditable

/** Ctrl+A belongs to fields: beside them it would mark the names of the whole page. */
export const markNoPage = (event: KeyboardEvent): void => {
  if ((event.ctrlKey || event.metaKey) && event.code === 'KeyA' && !takesText(event.target as HTMLElement))
    event.preventDefault()
}

/** Whether the student types into the page around the IDE's frame, such as a class's chat. */
export function typesOutside(): boolean {
  const focused = frameElement?.ownerDocument.activeElement as HTMLElement | null | undefined
  return !!focused && takesText(focused)
}
